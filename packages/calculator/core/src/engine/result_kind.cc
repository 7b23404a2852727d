/*
 * Turns a line's value and the notes left by its parsing into a JSON object whose "type" names the
 * kind of question. build_result_kind looks for an expression note first, then for a noted
 * function, and lets the value itself decide only when neither is there. Dates reach
 * single_datestamp by both the noted and the unnoted path. The builders here return no errors: a
 * case that they rule out becomes {"type":"other"}.
 */
#include "engine/result_kind.h"

#include "engine/descriptions.h"

namespace calculator {
namespace {

JsonText other() { return JsonText::constant(R"({"type":"other"})"); }

/// A date as one instant, with the zone that the line named for it.
JsonText single_datestamp(const CalcValue& value, const JsonText& zone, const Clock& clock) {
  const auto* date = std::get_if<Date>(&value);
  if (date == nullptr) return other();
  // A date that cannot be turned into an instant gives "other", because this function has no way
  // to pass the error on.
  const Result<std::int64_t> millis = date_value_in_system_zone(date->date, clock);
  if (!millis) return other();
  return {{"timeZone", zone}, {"type", "singleDatestamp"}, {"value", *millis}};
}

JsonText kind_without_note(const CalcValue& value, const Clock& clock) {
  const auto* date = std::get_if<Date>(&value);
  if (date == nullptr) return other();
  // A date without a zone of its own hands on a default JsonText in place of a described zone.
  return single_datestamp(
      value, date->date.zone ? describe_zone(date->date.zone, clock) : JsonText(), clock);
}

/// Counts only when the conversion was all that the line asked for.
JsonText conversion(const note::Conversion& conversion, const ParserContext& parsed) {
  // Both the note's count and the parser's final count must be 1, so a line for which a second
  // operation was counted is "other" even though it holds a conversion.
  if (conversion.operation_count != 1 || parsed.operation_count != 1) return other();
  const CurrencyRates& rates = parsed.config().currency_rates;
  const std::optional<ConversionTargetNote>& minor = parsed.notes().conversion_target;
  const auto* code = std::get_if<std::string>(&conversion.to);
  // The note on a minor unit applies only if its currency is the very code converted to. If it
  // names another currency, or if the target is not held as a string and `code` is null, the
  // target is described like any other unit.
  JsonText to = code != nullptr && minor && minor->currency == *code
                    ? describe_minor_currency(minor->unit, *code, rates)
                    : describe_conversion_unit(conversion.to, rates);
  return {{"fromUnit", describe_conversion_unit(conversion.from, rates)},
          {"quantity", describe_number(conversion.quantity)},
          {"toUnit", std::move(to)},
          {"type", "conversion"}};
}

}  // namespace

JsonText build_result_kind(const CalcValue& value, const ParserContext& parsed) {
  const Clock& clock = parsed.clock();
  const std::optional<ExpressionNote>& note = parsed.notes().expression;
  // function_noted holds a count of operations, not a flag. If the final count differs from it,
  // the call was not the whole of the line, and the answer is "other".
  if (!note && parsed.function_noted) {
    if (parsed.operation_count != *parsed.function_noted) return other();
    return JsonText::constant(R"({"type":"customFunction"})");
  }
  if (!note) return kind_without_note(value, clock);
  return std::visit(
      Overloaded{
          [&](const note::Plain&) { return other(); },
          [&](const note::DateSeeking& seeking) -> JsonText {
            // The timespan has a single member whose key is the unit itself, so readers must look
            // at the key to learn the unit.
            return {{"direction", seeking.backward ? "backward" : "forward"},
                    {"startDate", seeking.start_ms},
                    {"timespan", {{seeking.unit, describe_number(seeking.amount)}}},
                    {"type", "dateSeeking"}};
          },
          [&](const note::UnitUntilDate& until) -> JsonText {
            return {{"toDate", until.target_ms},
                    {"type", "unitUntilDateSeeking"},
                    {"unit", describe_unit(until.unit.row)}};
          },
          [&](const note::IntervalBetweenDates& interval) -> JsonText {
            // The unit is optional in this note; without one, a default JsonText takes its place.
            return {{"endDate", interval.end_ms},
                    {"startDate", interval.start_ms},
                    {"type", "intervalBetweenDatesSeeking"},
                    {"unit", interval.unit ? describe_unit(interval.unit->row) : JsonText()}};
          },
          [&](const note::DateInSystemZone& date) {
            // The zone comes from the place in the note, not from the date in the value. The
            // instant still comes from the value, so a value that is not a Date ends as "other"
            // here too.
            return single_datestamp(value, describe_place_zone(date.place, clock), clock);
          },
          [&](const note::TimeAtPlace& time) -> JsonText {
            return {{"place", describe_place(time.place, clock)}, {"type", "timeAtPlaceSeeking"}};
          },
          [&](const note::TimeDifferenceBetweenPlaces& difference) -> JsonText {
            // This is the moment of the call, read from the clock, so the same line gives another
            // date when it is evaluated again.
            return {{"date", clock.now_in_system_zone().unix_millis()},
                    {"firstPlace", describe_place(difference.first, clock)},
                    {"secondPlace", describe_place(difference.second, clock)},
                    {"type", "timeDifferenceBetweenPlacesSeeking"}};
          },
          [&](const note::TimeConversionToPlace& conversion) -> JsonText {
            return {{"fromDate", conversion.source_ms},
                    {"toPlace", describe_place(conversion.place, clock)},
                    {"type", "timeConversionToPlace"}};
          },
          [&](const note::Conversion& note) { return conversion(note, parsed); },
      },
      *note);
}

}  // namespace calculator
