/*
 * Checks distances to the millimetre, the first being one degree of the equator, 6378137 * π /
 * 180, and exactly zero for equal points.
 */
#include "places/distance.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

TEST(GeodesicDistance, FollowsTheEllipsoid) {
  EXPECT_NEAR(geodesic_distance({0, 0}, {0, 1}), 111319.490793226, 0.001);
  EXPECT_NEAR(geodesic_distance({48.8566, 2.3522}, {52.52, 13.405}), 879699.316128566, 0.001);
  EXPECT_EQ(geodesic_distance({48.8566, 2.3522}, {48.8566, 2.3522}), 0);
}

}  // namespace
}  // namespace calculator
