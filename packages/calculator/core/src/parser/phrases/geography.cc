// Where places are, and how far from each other: "location of Paris", "distance from Paris to
// Rome".
#include "parser/phrases/sentence.h"
#include "places/distance.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

// Coordinates

/// "51.5, 7.2" in place of a name.
std::optional<GpsCoordinates> parse_coordinates(ParserContext& context) {
  const auto* latitude = context.peek_as<token::Number>();
  const auto* longitude = context.peek_as<token::Number>(2);
  // All three tokens are checked before the position moves, so that after a failure the same words
  // can still be read as a place name.
  if (!latitude || !longitude || !context.peek_is(Symbol::Comma, 1)) return std::nullopt;
  context.position += 3;
  return GpsCoordinates{latitude->value, longitude->value};
}

Result<GpsCoordinates> locate_place(ParserContext& context) {
  const std::optional<ZoneReference> place = parse_time_zone_name(context, true);
  if (!place) return error_unrecognized("location");
  const GeoPoint point = TRY(location_of(*place));
  return GpsCoordinates{TRY(decimal_from_f64(point.latitude)),
                        TRY(decimal_from_f64(point.longitude))};
}

// The member pointer picks latitude or longitude, which lets both sentences share this code.
// Written coordinates are tried first; if there are none, the words must name a place, or the
// error of locate_place is returned.
CalcResult parse_coordinate(ParserContext& context, Decimal GpsCoordinates::*coordinate) {
  ++context.operation_count;
  std::optional<GpsCoordinates> point = parse_coordinates(context);
  if (!point) point = TRY(locate_place(context));
  return Quantity{*point.*coordinate, {"degrees"_unit}};
}

// Distances

struct LengthUnit {
  UnitRow unit;
  std::uint32_t places;  // shown after the point
};

/// The units of the country, without a started foot or metre.
struct LengthUnits {
  LengthUnit far;
  LengthUnit near;
};
// Three places of a kilometre are a metre, and four of a mile are about half a foot, so the far
// units are shown about as finely as the near ones.
constexpr LengthUnits kMetric = {{"kilometers"_unit, 3}, {"meters"_unit, 0}};
constexpr LengthUnits kImperial = {{"miles"_unit, 4}, {"feet"_unit, 0}};

Result<Quantity> distance_between_places(const ParserContext& context, const ZoneReference& first,
                                         const ZoneReference& second) {
  const GeoPoint from = TRY(location_of(first)), to = TRY(location_of(second));
  const Decimal meters = TRY(decimal_from_f64(geodesic_distance(from, to)));
  // Every system other than the metric one gets miles and feet.
  const auto& [far, near] =
      context.measurement_system() == MeasurementSystem::Metric ? kMetric : kImperial;
  // The far unit starts above one of itself. Exactly 1000 m stays in metres and 1500 m becomes 1.5
  // km; with miles, 1500 m is still below 1609.344 and is given in feet.
  const UnitRow unit = (meters > unit_at(far.unit).base_value ? far : near).unit;
  return Quantity{TRY(checked_divide(meters, unit_at(unit).base_value)), {unit}};
}

/// Only a distance that is shown in another unit keeps all its places.
CalcResult round_distance(const CalcValue& distance) {
  const auto* quantity = std::get_if<Quantity>(&distance);
  if (quantity == nullptr) return distance;
  // Goes by the unit the value has now and not by the measurement system, so a metric distance
  // converted to miles is rounded to 4 places as well. A unit outside the four falls through
  // unrounded.
  for (const LengthUnit& length : {kMetric.far, kMetric.near, kImperial.far, kImperial.near}) {
    if (quantity->unit.row != length.unit) continue;
    return round_to_decimal_places(distance, length.places, RoundingMode::Nearest);
  }
  return distance;
}

/// The answer, once both places and the word "distance" are read. It ends the line.
CalcResult answer_distance(ParserContext& context, const ZoneReference& first,
                           const ZoneReference& second) {
  context.note_function();
  CalcValue distance = TRY(distance_between_places(context, first, second));
  // Conversions are read here, ahead of the rounding, so that they work on the exact distance. A
  // failed one is an error, unlike in apply_trailing_conversions, which would stop and keep the
  // value.
  while (is_conversion_word(context.token_source_text())) {
    distance = TRY(convert_by_word(context, distance));
  }
  if (!context.at_end()) return error_unrecognized("trailing distance tokens");
  return round_distance(distance);
}

RuleOutcome parse_location(ParserContext& context) {
  ++context.operation_count;
  return locate_place(context);
}

RuleOutcome parse_latitude(ParserContext& context) {
  return parse_coordinate(context, &GpsCoordinates::latitude);
}

RuleOutcome parse_longitude(ParserContext& context) {
  return parse_coordinate(context, &GpsCoordinates::longitude);
}

RuleOutcome parse_distance(ParserContext& context) {
  // "distance to Central Park" names one place, "distance London Paris" two.
  const bool needs_separator = context.eat_any_word({"to", "of"});
  if (!needs_separator) context.eat_any_word({"from", "between"});
  ++context.operation_count;
  const std::optional<ZoneReference> first = parse_time_zone_name(context, true);
  if (!first) return error_unrecognized("distance");
  const bool separated = context.eat_any_word({"to", "and", "from"});
  if (needs_separator && !separated) return error_unrecognized("distance");
  const std::optional<ZoneReference> second = parse_time_zone_name(context, true);
  if (!second) return error_unrecognized("distance");
  return answer_distance(context, *first, *second);
}

/// "Paris to Rome distance".
Reading<CalcValue> parse_distance_before_word(ParserContext& context) {
  // This form has no opening word to match, so the search for "distance" spares other sentences
  // two place lookups.
  if (!word_ahead(context, "distance")) return not_mine;
  Attempt attempt(context);
  const std::optional<ZoneReference> first = parse_time_zone_name(context, true);
  if (!first || !context.eat_word("to")) return not_mine;
  const std::optional<ZoneReference> second = parse_time_zone_name(context, true);
  if (!second || !context.eat_word("distance")) return not_mine;
  // Both places and the closing word are read, so the sentence is claimed; what goes wrong in the
  // answer is an error and no refusal.
  attempt.keep();
  ++context.operation_count;
  return answer_distance(context, *first, *second);
}

constexpr Sentence kSentences[] = {
    {"location of", parse_location},       {"latitude of", parse_latitude},
    {"longitude of", parse_longitude},     {"coordinate of", parse_location},
    {"coordinates of", parse_location},    {"gps of", parse_location},
    {"gps coordinate of", parse_location}, {"gps coordinates of", parse_location},
    {"distance", parse_distance},
};

}  // namespace

RuleOutcome rule_geography(ParserContext& context, LookAhead words) {
  // Sentences with a known opening go first. The form that ends in "distance" is tried only if
  // none of them gives an outcome or an error.
  if (auto outcome = TRY(read_sentence(kSentences, context, words))) return outcome;
  return parse_distance_before_word(context);
}

}  // namespace calculator
