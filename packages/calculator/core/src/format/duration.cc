/*
 * Writes a length of time as text and as JSON, from seconds or from a count of calendar months.
 * Both outputs round the seconds first and then split them greedily from weeks down, so text and
 * JSON agree on the counts. The two-unit functions share another split, which rounds the smaller
 * unit to a whole number and carries into the larger. Months are kept apart from seconds, and the
 * parts are joined only in the output.
 */
#include "format/duration.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <limits>

#include "format/number.h"
#include "format/quantity.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

struct DurationUnit {
  std::int64_t seconds;
  const char* json_key;
  std::string_view one;
  std::string_view many;
};
// Must run from long to short and end with seconds: the split hands each remainder to the next
// row, and format_duration takes the last count as seconds.
constexpr DurationUnit kUnits[] = {
    {kSecondsPerWeek, "weekOfYear", "week", "weeks"},
    {kSecondsPerDay, "day", "day", "days"},
    {kSecondsPerHour, "hour", "hour", "hours"},
    {60, "minute", "min", "min"},
    {1, "second", "s", "s"},
};

/// Short durations keep their digits, long ones milliseconds.
Decimal round_for_display(const Decimal& seconds) {
  constexpr int kSignificantDigits = 10;
  // Rounding comes before splitting, so 59.9996 becomes 60 and shows as 1 min, not as 60 s.
  if (seconds.abs() >= 1) return seconds.round(3, Rounding::HalfAwayFromZero);
  // Places are counted from the first digit that is not zero. 0.000123456789012 has scale 15 and
  // 12 digits, so it is rounded to 15 - 12 + 10 = 13 places.
  return seconds.round(seconds.scale() - seconds.digit_count() + kSignificantDigits);
}

/// How many there are of each unit. Units longer than the largest one flow into the smaller ones.
std::array<int128, std::size(kUnits)> split_seconds(int128 seconds, std::int64_t largest_unit) {
  std::array<int128, std::size(kUnits)> counts{};
  for (std::size_t i = 0; i < counts.size(); ++i) {
    // The floor of 1 keeps the seconds row in use whatever limit is given, so no whole seconds are
    // lost.
    if (kUnits[i].seconds > std::max<std::int64_t>(largest_unit, 1)) continue;
    // Division truncates toward zero, so -90 gives -1 minute and -30 seconds.
    counts[i] = seconds / kUnits[i].seconds;
    seconds %= kUnits[i].seconds;
  }
  return counts;
}

Json integer_json(int128 value) {
  using Limits = std::numeric_limits<std::int64_t>;
  // A count too big for 64 bits loses digits as a double but keeps its size.
  if (value < Limits::min() || value > Limits::max()) return static_cast<double>(value);
  return static_cast<std::int64_t>(value);
}

struct UnitKey {
  UnitRow unit;
  const char* key;
};
constexpr UnitKey kUnitKeys[] = {
    {"years"_unit, "year"},     {"months"_unit, "month"}, {"weeks"_unit, "weekOfYear"},
    {"days"_unit, "day"},       {"hours"_unit, "hour"},   {"minutes"_unit, "minute"},
    {"seconds"_unit, "second"},
};

/// Whole counts of two units; both have the sign of the duration.
struct TwoUnitSplit {
  Decimal first;
  Decimal second;
};
Result<TwoUnitSplit> split_by_units(const Decimal& seconds, UnitRow first, UnitRow second) {
  const Decimal& first_size = unit_at(first).base_value;
  const Decimal& second_size = unit_at(second).base_value;
  Decimal count = TRY(checked_divide(seconds.abs(), first_size)).truncated();
  const Decimal rest =
      TRY(checked_subtract(seconds.abs(), TRY(checked_multiply(count, first_size))));
  Decimal small = TRY(checked_divide(rest, second_size)).round(0, Rounding::HalfAwayFromZero);
  // Rounding can fill a whole larger unit. 7199.7 seconds in hours and minutes give 1 hour and
  // 59.995 minutes, rounded to 60; this turns them into 2 hours and 0 minutes.
  if (TRY(checked_multiply(small, second_size)) >= first_size) {
    count = TRY(checked_add(count, 1));
    small = 0;
  }
  if (seconds.is_negative()) return TwoUnitSplit{-count, -small};
  return TwoUnitSplit{count, small};
}

}  // namespace

std::string format_duration(const Decimal& seconds, const LocaleProfile& locale,
                            std::int64_t largest_unit) {
  const Decimal rounded = round_for_display(seconds);
  const auto counts = split_seconds(rounded.abs().to_int128(), largest_unit);
  std::string text;
  const auto append = [&](const Decimal& count, std::string_view unit) {
    if (!text.empty()) text += ' ';
    text += apply_decimal_separator(count.normalized().to_string(), locale);
    text += ' ';
    text += unit;
  };
  for (std::size_t i = 0; i + 1 < counts.size(); ++i) {
    if (counts[i] == 0) continue;
    append(*Decimal::from_int128(counts[i]), counts[i] == 1 ? kUnits[i].one : kUnits[i].many);
  }
  const Decimal small =
      *checked_add(*Decimal::from_int128(counts.back()), rounded.abs().fraction());
  // Zero seconds are left out unless nothing else was written, so a duration of 0 reads as 0 s.
  if (!small.is_zero() || text.empty()) append(small, "s");
  // The sign is added once, in front of the whole text, since the counts were made from the
  // absolute value.
  return localize_number_text(locale, rounded.is_negative() ? "-" + text : text);
}

Json duration_json(const Decimal& seconds, bool seconds_only, std::int64_t largest_unit) {
  const Decimal rounded = round_for_display(seconds);
  // What is smaller than a nanosecond is cut off: 0.000123456789 seconds give 123456.
  const std::int64_t nanoseconds =
      checked_multiply(rounded.fraction(), 1'000'000'000)->to_int64().value_or(0);
  Json result;
  if (seconds_only) {
    result["second"] = integer_json(rounded.to_int128());
    if (nanoseconds != 0) result["nanosecond"] = nanoseconds;
    return result;
  }
  const auto counts = split_seconds(rounded.to_int128(), largest_unit);
  for (std::size_t i = 0; i < counts.size(); ++i) {
    result[kUnits[i].json_key] = integer_json(counts[i]);
  }
  result["nanosecond"] = nanoseconds;
  return result;
}

std::string format_duration_in_two_units(const Decimal& seconds, UnitRow first, UnitRow second,
                                         const LocaleProfile& locale) {
  const auto split = split_by_units(seconds, first, second);
  if (!split) return format_duration(seconds, locale);
  // -60 seconds in hours and minutes have no hours, so the minutes carry the sign and read -1 min.
  if (split->first.is_zero()) return format_quantity(split->second, second, locale);
  std::string text = format_quantity(split->first, first, locale);
  if (split->second.is_zero()) return text;
  return text + " " + format_quantity(split->second.abs(), second, locale);
}

std::optional<Json> two_unit_duration_json(const Decimal& seconds, UnitRow first, UnitRow second) {
  const auto split = split_by_units(seconds, first, second);
  if (!split) return std::nullopt;
  Json result;
  for (const auto& [unit, count] : {std::pair{first, split->first}, {second, split->second}}) {
    const auto* row = std::ranges::find(kUnitKeys, unit, &UnitKey::unit);
    const auto integer = count.to_int64();
    // A unit without a key, such as milliseconds, or a count beyond 64 bits gives up the whole
    // object.
    if (row == std::end(kUnitKeys) || !integer) return std::nullopt;
    result[row->key] = *integer;
  }
  return result;
}

DurationPresentation format_years_and_months(std::int64_t months, const LocaleProfile& locale) {
  DurationPresentation result{Json::object(), {}};
  const auto add = [&](std::int64_t count, const char* key, UnitRow unit) {
    if (count == 0) return;
    result.value[key] = count;
    if (!result.text.empty()) result.text += ' ';
    result.text += format_quantity(count, unit, locale);
  };
  // Quotient and remainder both take the sign of the months: -14 gives -1 year -2 months, with the
  // sign written twice.
  add(months / 12, "year", "years"_unit);
  add(months % 12, "month", "months"_unit);
  return result;
}

DurationPresentation format_months_and_duration(std::int64_t months, const Decimal& seconds,
                                                const LocaleProfile& locale) {
  DurationPresentation result = format_years_and_months(months, locale);
  if (seconds.is_zero()) return result;
  // The keys of the two objects differ, so merging overwrites nothing.
  result.value.update(duration_json(seconds));
  if (!result.text.empty()) result.text += ' ';
  result.text += format_duration(seconds, locale);
  return result;
}

}  // namespace calculator
