/*
 * Checks that a refused zone name leaves the earlier choice in force; that choice lasts for the
 * whole process.
 */
#include "time/clock.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

TEST(Clock, KeepsTheHostsZoneWhenANameIsUnknown) {
  ASSERT_TRUE(set_system_time_zone("Asia/Kolkata"));
  EXPECT_EQ(set_system_time_zone("Mars/Olympus"), error_unrecognized("timezone"));
  EXPECT_EQ(system_clock().system_zone().name(), "Asia/Kolkata");
}

}  // namespace
}  // namespace calculator
