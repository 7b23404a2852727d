// Where places lie, and how far apart.
#pragma once

#include "calendar/sky.h"
#include "places/place.h"

namespace calculator {

/// No value for places without coordinates and for a zone alone, such as UTC.
Result<GeoPoint> location_of(const ZoneReference& place);

/// Metres along the earth's ellipsoid.
double geodesic_distance(GeoPoint a, GeoPoint b);

}  // namespace calculator
