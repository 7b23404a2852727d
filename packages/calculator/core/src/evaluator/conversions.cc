// Values read as another kind where a phrase wants one.
#include "evaluator/operators.h"
#include "evaluator/rules.h"
#include "units/conversion.h"
#include "units/convert_value.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// 80 km/h are 80 km every hour.
std::optional<KnownRate> as_rate(const CalcValue& value) {
  if (const auto* quantity = std::get_if<Quantity>(&value)) {
    // A unit that does not split into a quotient is no rate by itself; the value then goes on to
    // the general reading at the end.
    if (const auto units = split_per_unit(quantity->unit.row)) {
      return KnownRate{quantity->value, {units->numerator}, {units->denominator}};
    }
  }
  if (const auto* pace = std::get_if<Pace>(&value)) {
    // A pace is time per distance, so seconds are the numerator: 5:00 per km is 300 seconds per
    // km.
    return KnownRate{pace->seconds, {"seconds"_unit}, pace->per};
  }
  return KnownRate::from(value);
}

/// The unit by which a rate counts.
std::optional<UnitRow> unit_of_rate(const CalcValue& rate) {
  // Prices are asked first, as their numerator is a currency and not a unit row; only the unit
  // after "per" matters here.
  if (const auto* price = std::get_if<TextUnitRate>(&rate)) return price->per.row;
  const auto known = as_rate(rate);
  return known ? std::optional(known->denominator.row) : std::nullopt;
}

}  // namespace

Reading<Decimal> value_to_decimal(const CalcValue& value) {
  // The answer is in seconds for every kind that is accepted. Kinds without a duration give
  // not_mine, not an error, so that callers can decide what that means.
  if (const auto time = ElapsedTime::from(value)) return time->seconds;
  if (const auto* quantity = std::get_if<Quantity>(&value)) {
    const Unit& unit = unit_at(quantity->unit.row);
    if (unit.type != UnitType::Duration) return not_mine;
    // The base value of a duration unit is its length in seconds: 2 hours are 2 × 3600 = 7200.
    return checked_multiply(quantity->value, unit.base_value);
  }
  if (const auto* time = std::get_if<Frametime>(&value)) {
    // Frames without a rate have no length in time, and the division below needs one.
    if (time->frame_rate.is_zero()) return not_mine;
    return checked_divide(time->frames, time->frame_rate);
  }
  return not_mine;
}

Result<DegreesMinutesSeconds> split_into_sixtieths(const Decimal& seconds, bool as_time) {
  // The split works on the size alone; the sign is put back at the end, so truncation goes the
  // same way for both signs.
  const Decimal total = seconds.abs();
  const Decimal whole_minutes = TRY(checked_divide(total, 60)).truncated();
  const std::optional<std::int64_t> minutes = whole_minutes.to_int64();
  if (!minutes) return error_out_of_range();
  // 3725 seconds have 62 whole minutes, which gives 1, 2 and 3725 - 60 × 62 = 5. Any fraction
  // stays with the seconds.
  DegreesMinutesSeconds parts{.degrees = *minutes / 60,
                              .minutes = *minutes % 60,
                              .seconds = TRY(add_scaled(total, -60, whole_minutes)).normalized(),
                              .as_time = as_time};
  if (!seconds.is_negative()) return parts;
  // Only the first part that is not zero carries the sign: -65 seconds become 0, -1 and 5. A sign
  // on a leading zero would be lost in an integer.
  if (parts.degrees != 0) {
    parts.degrees = -parts.degrees;
  } else if (parts.minutes != 0) {
    parts.minutes = -parts.minutes;
  } else {
    parts.seconds = -parts.seconds;
  }
  return parts;
}

CalcValue pounds_to_currency(CalcValue value) {
  if (const auto* quantity = std::get_if<Quantity>(&value)) {
    // Only the unit row for pounds is reread as money, here and in the numerator of a rate; all
    // other values come back unchanged.
    if (quantity->unit.row == "pounds"_unit) return TextUnitQuantity{quantity->value, "GBP"};
  } else if (const auto rate = KnownRate::from(value)) {
    if (rate->numerator.row == "pounds"_unit) {
      return TextUnitRate{rate->value, "GBP", rate->denominator};
    }
  }
  return value;
}

CalcResult timestamp_to_date_value(const Decimal& count, bool milliseconds, const Clock& clock) {
  constexpr std::int64_t kFirstMilliseconds = 100'000'000'000;
  // Without the flag, the size decides: 1'700'000'000 is below the limit and is read as seconds,
  // while 1'700'000'000'000 is taken as milliseconds already.
  const bool seconds = !milliseconds && count.abs() < kFirstMilliseconds;
  const auto millis = TRY(checked_multiply(count, seconds ? 1000 : 1)).to_int64();
  if (!millis) return error_out_of_range();
  const DateValue date =
      TRY(date_value_from_unix_millis(*millis, DateDisplay::DateTimeSeconds, clock));
  return Date{date};
}

CalcResult work_days_at_rate(const Quantity& days, const CalcValue& rate,
                             const CalculatorConfig& config) {
  const std::optional<UnitRow> per = unit_of_rate(rate);
  // A rate that does not count by time leaves the days as they are.
  if (!per || unit_at(*per).type != UnitType::Duration) return days;
  // At $200 a day they are so many days, not those of whole weeks.
  if (per == "days"_unit) return Quantity{days.value, {*per}};
  return convert_to_unit(days, {*per}, config.conversion_settings());
}

CalcResult evaluate_at_rate(const CalcValue& quantity, const CalcValue& rate,
                            const CalculatorConfig& config) {
  const auto* money = std::get_if<TextUnitQuantity>(&quantity);
  const auto* price = std::get_if<TextUnitRate>(&rate);
  if (money != nullptr && price != nullptr) {
    // Currencies are not converted here, so both must be the same. $100 at $20 an hour then gives
    // 100 / 20 = 5 hours.
    if (money->unit != price->currency) return error_incompatible_units();
    return like_quotient(Quantity{0, price->per}, money->value, price->value);
  }
  const auto* span = std::get_if<Timespan>(&quantity);
  if (span != nullptr && span->clock && std::holds_alternative<Pace>(rate)) {
    return error_unrecognized("at");  // "45:00 at 9:00/mile" could be minutes or hours
  }
  const auto* measured = std::get_if<Quantity>(&quantity);
  const auto seconds = TRY(value_to_decimal(quantity));
  if (measured == nullptr && !seconds) return error_unrecognized("at");
  // A quantity keeps its own unit; other kinds of time are brought to seconds.
  const Quantity amount = measured ? *measured : Quantity{*seconds, {"seconds"_unit}};
  const Unit& unit = unit_at(amount.unit.row);

  const std::optional<UnitRow> per = unit_of_rate(rate);
  const auto known = as_rate(rate);
  // `counted` means that the amount is of the kind after "per" and calls for multiplying, as with
  // 2 hours at 60 km/h. `given` means that it is of the kind before it and calls for dividing, as
  // with 120 km at 60 km/h.
  const bool counted = per && unit_at(*per).type == unit.type;
  const bool given = known && unit_at(known->numerator.row).type == unit.type;
  // "40 hours at 8 hours per day" are 5 days, but "5 days at 8 hours per day" are 40 hours; "350 mg
  // at 5 mg/kg" are 70 kg, but "150 lb at 5 mg/kg" are 340 mg.
  const auto is_part = [&] {
    return unit.type == UnitType::Duration
               ? unit.base_value < unit_at(*per).base_value
               : amount.unit.row == known->numerator.row && amount.unit.row != *per;
  };
  if (given && (!counted || is_part())) {
    // The amount is first converted to the rate's numerator: 7200 seconds at 8 hours per day are 2
    // hours, and 2 / 8 is a quarter of a day.
    return like_quotient(
        Quantity{0, known->denominator},
        TRY(convert_between_units(amount.value, amount.unit.row, known->numerator.row)),
        known->value);
  }
  // The amount matches neither side of the rate, so there is nothing to divide or multiply.
  if (!counted) return error_unrecognized("at");
  return apply_binary_operator(BinaryOperator::Multiply, amount, rate, config);
}

}  // namespace calculator
