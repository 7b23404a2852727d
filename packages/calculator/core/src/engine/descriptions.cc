#include "engine/descriptions.h"

#include <cmath>
#include <string>

#include "time/zone_abbreviation.h"

namespace calculator {
namespace {

Json zone_json(const std::optional<ZoneSpec>& zone, int offset, absl::Time instant,
               const Clock& clock) {
  return {{"abbreviation", zone_abbreviation(zone, offset, instant, clock)},
          {"identifier", zone_identifier_text(zone, clock)},
          {"offset", offset}};
}

Json coordinate(const std::optional<double>& degrees) {
  return degrees && std::isfinite(*degrees) ? Json(*degrees) : Json();
}

Json describe_gazetteer_place(const Place& place, Json time_zone) {
  Json result = {{"name", place.name}, {"timeZone", std::move(time_zone)}};
  if (!place.country_code.empty()) result["countryCode"] = place.country_code;
  switch (place.kind) {
    case PlaceKind::Country:
      result["type"] = "country";
      break;
    case PlaceKind::City:
    case PlaceKind::Airport:
      if (place.latitude && place.longitude) {
        result["gps"] = {{"latitude", coordinate(place.latitude)},
                         {"longitude", coordinate(place.longitude)}};
      }
      result["type"] = place.kind == PlaceKind::City ? "city" : "airport";
      break;
    case PlaceKind::Plain:
      break;
  }
  return result;
}

}  // namespace

Json describe_number(const Decimal& value) { return value.to_double(); }

Json describe_unit(UnitRow row) {
  const Unit& unit = unit_at(row);
  const std::optional<UnitRow> base = unit_index_by_identifier(unit.base_identifier);
  return {{"baseUnitIdentifier", unit.base_identifier},
          {"baseUnitSymbol", base ? Json(unit_at(*base).symbol) : Json()},
          {"baseUnitValue", describe_number(unit.base_value)},
          {"identifier", unit.identifier},
          {"symbol", row == "workhours"_unit ? "workhours" : unit.symbol},
          {"unitType", unit_type_name(unit.type)}};
}

Json describe_currency(std::string_view code, const CurrencyRates& rates) {
  Json dollars;
  const auto rate = rates.find(code);
  if (rate != rates.end() && !rate->second.is_zero() && rates.contains("USD")) {
    if (const Result<Decimal> worth = checked_divide(1, rate->second)) {
      dollars = describe_number(*worth);
    }
  }
  return {{"baseUnitIdentifier", "currencyUSD"},
          {"baseUnitSymbol", "USD"},
          {"baseUnitValue", std::move(dollars)},
          {"identifier", "currency" + std::string(code)},
          {"symbol", code},
          {"unitType", "currency"}};
}

Json describe_minor_currency(const MinorCurrencyUnit& unit, std::string_view code,
                             const CurrencyRates& rates) {
  Json result = describe_currency(code, rates);
  result["identifier"] = unit.identifier;
  result["symbol"] = unit.word;
  Json& worth = result["baseUnitValue"];
  if (!worth.is_null()) worth = worth.get<double>() / 100;
  return result;
}

Json describe_conversion_unit(const ConversionUnit& unit, const CurrencyRates& rates) {
  if (const auto* code = std::get_if<std::string>(&unit)) return describe_currency(*code, rates);
  return describe_unit(std::get<UnitRef>(unit).row);
}

Json describe_zone(const std::optional<ZoneSpec>& zone, const Clock& clock) {
  const Result<int> offset = utc_offset_now(zone, clock);
  return offset ? zone_json(zone, *offset, clock.now(), clock) : Json();
}

Json describe_zone_at(const std::optional<ZoneSpec>& zone, std::int64_t unix_millis,
                      const Clock& clock) {
  const Result<TimeZone> time_zone = time_zone_from_spec(zone.value_or(ZoneSpec::system()), clock);
  if (!time_zone) return {};
  const Result<ZonedTime> time = zoned_time_from_unix_millis(unix_millis, *time_zone);
  if (!time) return {};
  return zone_json(zone, time_zone->offset_at(time->instant), time->instant, clock);
}

Json describe_place_zone(const ZoneReference& place, const Clock& clock) {
  if (const auto* zone = std::get_if<ZonePlace>(&place)) return describe_zone(zone->zone, clock);
  const std::optional<std::string_view> id = canonical_time_zone_id(place);
  return id ? describe_zone(ZoneSpec::named(*id), clock) : Json();
}

Json describe_place(const ZoneReference& place, const Clock& clock) {
  Json time_zone = describe_place_zone(place, clock);
  return std::visit(
      Overloaded{
          [&](const ZonePlace& zone) -> Json {
            return {{"name", zone.name}, {"timeZone", std::move(time_zone)}, {"type", "timeZone"}};
          },
          [&](const Place* record) {
            return describe_gazetteer_place(*record, std::move(time_zone));
          },
          [&](const FetchedPlace& fetched) -> Json {
            return {{"gps",
                     {{"latitude", coordinate(fetched.latitude)},
                      {"longitude", coordinate(fetched.longitude)}}},
                    {"name", fetched.name},
                    {"timeZone", std::move(time_zone)}};
          },
      },
      place);
}

}  // namespace calculator
