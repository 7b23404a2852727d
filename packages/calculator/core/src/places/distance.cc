/*
 * Finds the coordinates of a place reference and measures the line between two points along an
 * ellipsoid. Points come in degrees, the work is done in radians, and the result is in metres. The
 * distance first moves both latitudes onto a sphere, then repeats a longitude correction until it
 * settles, and last turns the angle of the final round into a length.
 */
#include "places/distance.h"

#include <cmath>
#include <numbers>

namespace calculator {
namespace {

// WGS 84
constexpr double kFlattening = 1 / 298.257223563;
constexpr double kEquatorRadius = 6378137;
constexpr double kPoleRadius = kEquatorRadius * (1 - kFlattening);

/// The latitude on the sphere around the ellipsoid, as sine and cosine.
struct ReducedLatitude {
  // The tangent shrinks by the flattening, so 45 degrees becomes about 44.904, while the equator
  // stays at 0.
  explicit ReducedLatitude(double degrees) {
    const double angle =
        std::atan((1 - kFlattening) * std::tan(degrees * (std::numbers::pi / 180)));
    sine = std::sin(angle);
    cosine = std::cos(angle);
  }
  double sine;
  double cosine;
};

double square(double value) { return value * value; }

}  // namespace

Result<GeoPoint> location_of(const ZoneReference& place) {
  // Gazetteer records and fetched places name their coordinates alike, so one generic lambda
  // serves both. One missing coordinate is enough for no value.
  const auto point = [](const auto& record) -> Result<GeoPoint> {
    if (!record.latitude || !record.longitude) return error_no_value();
    return GeoPoint{*record.latitude, *record.longitude};
  };
  if (const auto* known = std::get_if<const Place*>(&place)) return point(**known);
  if (const auto* fetched = std::get_if<FetchedPlace>(&place)) return point(*fetched);
  return error_no_value();
}

/// Vincenty's inverse method. Letters are those of its formulas: σ is the angle between the points,
/// α the azimuth at the equator, σm the middle of the line.
double geodesic_distance(GeoPoint a, GeoPoint b) {
  const ReducedLatitude u1(a.latitude), u2(b.latitude);
  // The difference needs no wrapping, as lambda is used only through its sine and cosine: from 179
  // to -179 it is -358 degrees, which acts as 2.
  const double longitudes = (b.longitude - a.longitude) * (std::numbers::pi / 180);
  double lambda = longitudes;
  double sin_sigma = 0, cos_sigma = 0, sigma = 0, cos2_alpha = 0, cos_2sigma_m = 0;
  constexpr int kMostSteps = 200;
  for (int step = 0; step <= kMostSteps; ++step) {
    sin_sigma = std::hypot(u2.cosine * std::sin(lambda),
                           u1.cosine * u2.sine - u1.sine * u2.cosine * std::cos(lambda));
    // Equal points end here, before the division by `sin_sigma` below would be 0 / 0.
    if (sin_sigma == 0) return 0;
    cos_sigma = u1.sine * u2.sine + u1.cosine * u2.cosine * std::cos(lambda);
    sigma = std::atan2(sin_sigma, cos_sigma);
    const double sin_alpha = u1.cosine * u2.cosine * std::sin(lambda) / sin_sigma;
    cos2_alpha = 1 - square(sin_alpha);
    // On the equator `cos2_alpha` is 0 and so are both sines; the case avoids 0 / 0.
    cos_2sigma_m = cos2_alpha == 0 ? 0 : cos_sigma - 2 * u1.sine * u2.sine / cos2_alpha;
    const double c = kFlattening / 16 * cos2_alpha * (4 + kFlattening * (4 - 3 * cos2_alpha));
    const double previous = lambda;
    // Each round starts again from the true difference in longitude, so corrections replace one
    // another and do not add up. The loop ends at a change below 1e-12 radians, some micrometres
    // on the ground.
    lambda = longitudes +
             (1 - c) * kFlattening * sin_alpha *
                 (sigma +
                  c * sin_sigma * (cos_2sigma_m + c * cos_sigma * (2 * square(cos_2sigma_m) - 1)));
    if (std::abs(lambda - previous) < 1e-12) break;
  }
  // Runs from 0 for a line along the equator to about 0.00674 for one along a meridian. At 0,
  // `scale` is 1 and `correction` is 0, which leaves the pole radius times `sigma`.
  const double u =
      cos2_alpha * (square(kEquatorRadius) - square(kPoleRadius)) / square(kPoleRadius);
  const double scale = 1 + u / 16384 * (4096 + u * (-768 + u * (320 - 175 * u)));
  const double bend = u / 1024 * (256 + u * (-128 + u * (74 - 47 * u)));
  const double correction =
      bend * sin_sigma *
      (cos_2sigma_m + bend / 4 *
                          (cos_sigma * (2 * square(cos_2sigma_m) - 1) -
                           bend / 6 * cos_2sigma_m * (4 * square(sin_sigma) - 3) *
                               (4 * square(cos_2sigma_m) - 3)));
  return kPoleRadius * scale * (sigma - correction);
}

}  // namespace calculator
