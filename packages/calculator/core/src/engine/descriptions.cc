/*
 * Assembles JSON from the unit table, the currency rates, place records and the clock. A lookup
 * that fails becomes a null in the JSON and not an error, so a result can still be described when
 * a rate or zone is unknown. Units are described once and kept, while the rest depends on rates or
 * time and is built on each call. Places get their zone from `describe_place_zone`, which ends in
 * the same `zone_json` as a zone on its own.
 */
#include "engine/descriptions.h"

#include <string>
#include <vector>

#include "time/zone_abbreviation.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

// The callers pass the offset that is in force at `instant`; the abbreviation is looked up from
// both.
JsonText zone_json(const std::optional<ZoneSpec>& zone, int offset, absl::Time instant,
                   const Clock& clock) {
  return {{"abbreviation", zone_abbreviation(zone, offset, instant, clock)},
          {"identifier", zone_identifier_text(zone, clock)},
          {"offset", offset}};
}

JsonText position(const std::optional<double>& latitude, const std::optional<double>& longitude) {
  const auto degrees = [](const std::optional<double>& value) {
    return value ? JsonText(*value) : JsonText();
  };
  return {{"latitude", degrees(latitude)}, {"longitude", degrees(longitude)}};
}

// A record leaves out what it lacks, such as an empty country code or half a position. A country
// gets no `gps` even if it has coordinates. `timeZone` is always there, null when unknown.
JsonText describe_gazetteer_place(const Place& place, JsonText time_zone) {
  static constexpr std::string_view kTypes[] = {"city", "country", "airport", ""};  // by kind
  const std::string_view type = kTypes[static_cast<std::size_t>(place.kind)];
  const bool is_point = place.kind == PlaceKind::City || place.kind == PlaceKind::Airport;
  std::vector<JsonText::Member> result;
  if (!place.country_code.empty()) result.push_back({"countryCode", place.country_code});
  if (is_point && place.latitude && place.longitude) {
    result.push_back({"gps", position(place.latitude, place.longitude)});
  }
  result.push_back({"name", place.name});
  result.push_back({"timeZone", std::move(time_zone)});
  // The last kind in the table has an empty name and so gets no `type`.
  if (!type.empty()) result.push_back({"type", type});
  return JsonText::object(result);
}

/// What one of the currency is worth; nothing where the rates don't tell.
std::optional<double> dollars_of(std::string_view code, const CurrencyRates& rates) {
  const auto rate = rates.find(code);
  // A rate is the amount of the currency that one dollar buys, so a rate of 0.8 makes it worth 1 /
  // 0.8 = 1.25 dollars. Zero can't be divided by, and rates without a dollar entry give no worth
  // in dollars.
  if (rate == rates.end() || rate->second.is_zero() || !rates.contains("USD")) return std::nullopt;
  const Result<Decimal> worth = checked_divide(1, rate->second);
  return worth ? std::optional(worth->to_double()) : std::nullopt;
}

// The base is the dollar for whatever currency is described. Its value is null, and not left out,
// when `dollars` is empty.
JsonText currency_json(std::string_view identifier, std::string_view symbol,
                       std::optional<double> dollars) {
  return {{"baseUnitIdentifier", "currencyUSD"},
          {"baseUnitSymbol", "USD"},
          {"baseUnitValue", dollars ? JsonText(*dollars) : JsonText()},
          {"identifier", identifier},
          {"symbol", symbol},
          {"unitType", "currency"}};
}

// The order of the rows must be kept, since `describe_unit` indexes the result by row.
std::vector<JsonText> describe_all_units() {
  std::vector<JsonText> descriptions;
  descriptions.reserve(units().size());
  for (UnitRow row = 0; row < units().size(); ++row) {
    const Unit& unit = unit_at(row);
    // A base that isn't in the table leaves its symbol null, while its identifier is still
    // written.
    const std::optional<UnitRow> base = unit_index_by_identifier(unit.base_identifier);
    descriptions.push_back({{"baseUnitIdentifier", unit.base_identifier},
                            {"baseUnitSymbol", base ? JsonText(unit_at(*base).symbol) : JsonText()},
                            {"baseUnitValue", describe_number(unit.base_value)},
                            {"identifier", unit.identifier},
                            {"symbol", row == "workhours"_unit ? "workhours" : unit.symbol},
                            {"unitType", unit_type_name(unit.type)}});
  }
  return descriptions;
}

}  // namespace

JsonText describe_number(const Decimal& value) {
  // A double keeps fifteen digits, so these are the ones that it would show.
  const bool keeps_digits = value.mantissa() < 1'000'000'000'000'000;
  const bool is_plain = value.scale() <= 5 || value.abs() >= 0.00001_dec;
  if (!keeps_digits || !is_plain) return value.to_double();
  std::string text = value.to_string();
  if (value.scale() == 0) return JsonText::raw(std::move(text.append(".0")));
  const std::size_t last = text.find_last_not_of('0');
  // Cuts behind the last digit that isn't zero, but leaves one zero behind the point: "2.00" has
  // its point at index 1 and is cut to 3 characters, "2.0".
  text.resize(last + (text[last] == '.' ? 2 : 1));
  return JsonText::raw(std::move(text));
}

JsonText describe_unit(UnitRow row) {
  // Built on the first call and never destroyed, so the texts stay valid until the program ends.
  static const auto& kDescriptions = *new std::vector(describe_all_units());
  return JsonText::constant(kDescriptions[row].str());
}

JsonText describe_currency(std::string_view code, const CurrencyRates& rates) {
  return currency_json("currency" + std::string(code), code, dollars_of(code, rates));
}

JsonText describe_minor_currency(const MinorCurrencyUnit& unit, std::string_view code,
                                 const CurrencyRates& rates) {
  // The minor unit counts as a hundredth: where the currency is worth 1.25 dollars, it is worth
  // 0.0125.
  const std::optional<double> dollars = dollars_of(code, rates);
  return currency_json(unit.identifier, unit.word,
                       dollars ? std::optional(*dollars / 100) : std::nullopt);
}

JsonText describe_conversion_unit(const ConversionUnit& unit, const CurrencyRates& rates) {
  // A string is a currency code; otherwise the unit is a row of the table.
  if (const auto* code = std::get_if<std::string>(&unit)) return describe_currency(*code, rates);
  return describe_unit(std::get<UnitRef>(unit).row);
}

JsonText describe_zone(const std::optional<ZoneSpec>& zone, const Clock& clock) {
  const Result<int> offset = utc_offset_now(zone, clock);
  return offset ? zone_json(zone, *offset, clock.now(), clock) : JsonText();
}

JsonText describe_zone_at(const std::optional<ZoneSpec>& zone, std::int64_t unix_millis,
                          const Clock& clock) {
  // The system's zone stands in for an absent one here, while `zone_json` still gets `zone` as it
  // came.
  const Result<TimeZone> time_zone = time_zone_from_spec(zone.value_or(ZoneSpec::system()), clock);
  if (!time_zone) return {};
  const Result<ZonedTime> time = zoned_time_from_unix_millis(unix_millis, *time_zone);
  if (!time) return {};
  // The offset belongs to the described instant and not to now, so a day in summer keeps its
  // summer offset when asked about in winter.
  return zone_json(zone, time_zone->offset_at(time->instant), time->instant, clock);
}

JsonText describe_place_zone(const ZoneReference& place, const Clock& clock) {
  if (const auto* zone = std::get_if<ZonePlace>(&place)) return describe_zone(zone->zone, clock);
  // Places of the other types are tied to a zone by its id; without an id there is nothing to
  // describe.
  const std::optional<std::string_view> id = canonical_time_zone_id(place);
  return id ? describe_zone(ZoneSpec::named(*id), clock) : JsonText();
}

JsonText describe_place(const ZoneReference& place, const Clock& clock) {
  // Made once ahead of the visit; moving it is fine in each branch, as just one of them runs.
  JsonText time_zone = describe_place_zone(place, clock);
  return std::visit(
      Overloaded{
          [&](const ZonePlace& zone) -> JsonText {
            return {{"name", zone.name}, {"timeZone", std::move(time_zone)}, {"type", "timeZone"}};
          },
          [&](const Place* record) {
            return describe_gazetteer_place(*record, std::move(time_zone));
          },
          [&](const FetchedPlace& fetched) -> JsonText {
            return {{"gps", position(fetched.latitude, fetched.longitude)},
                    {"name", fetched.name},
                    {"timeZone", std::move(time_zone)}};
          },
      },
      place);
}

}  // namespace calculator
