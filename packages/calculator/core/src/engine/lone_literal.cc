/*
 * Gives a value that stands alone on its line a more useful reading. read_lone_literal picks the
 * path by the kind held: quantities may become an angle, a date, a timespan or a counterpart unit,
 * money changes currency, and a clock time becomes a moment today. Kinds without a path come back
 * unchanged. The parser context supplies the configuration and the notes of the parse, and the
 * quantity path may add a note that the presentation reads later. Failed arithmetic or conversion
 * is passed to the caller by TRY.
 */
#include "engine/lone_literal.h"

#include <array>
#include <optional>
#include <string>

#include "calendar/date_arithmetic.h"
#include "parser/parser.h"
#include "units/conversion.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

struct Counterpart {
  UnitRow from;
  UnitRow to;
};
// Searched by the first unit, and each pair works in one direction only. Pixels lead to rem
// although em also leads to pixels, and hours lead to minutes without a way back. One step is
// taken, so nanoseconds stop at milliseconds.
constexpr std::array kCounterparts = std::to_array<Counterpart>({
    {"em"_unit, "pixel"_unit},
    {"rem"_unit, "pixel"_unit},
    {"pixel"_unit, "rem"_unit},
    {"feet"_unit, "meters"_unit},
    {"yards"_unit, "meters"_unit},
    {"meters"_unit, "feet"_unit},
    {"inches"_unit, "centimeters"_unit},
    {"centimeters"_unit, "inches"_unit},
    {"miles"_unit, "kilometers"_unit},
    {"kilometers"_unit, "miles"_unit},
    {"days"_unit, "weeks"_unit},
    {"weeks"_unit, "days"_unit},
    {"hours"_unit, "minutes"_unit},
    {"nanoseconds"_unit, "milliseconds"_unit},
    {"milliseconds"_unit, "seconds"_unit},
    {"bars"_unit, "pascals"_unit},
    {"pascals"_unit, "bars"_unit},
    {"kilograms"_unit, "pounds"_unit},
    {"shortTons"_unit, "metricTons"_unit},
    {"metricTons"_unit, "shortTons"_unit},
    {"grams"_unit, "ounces"_unit},
    {"ounces"_unit, "grams"_unit},
    {"liters"_unit, "gallons"_unit},
    {"gallons"_unit, "liters"_unit},
    {"imperialGallons"_unit, "liters"_unit},
    {"celsius"_unit, "fahrenheit"_unit},
    {"fahrenheit"_unit, "celsius"_unit},
    {"degrees"_unit, "radians"_unit},
    {"radians"_unit, "degrees"_unit},
    {"calories"_unit, "joules"_unit},
    {"joules"_unit, "calories"_unit},
    {"kilojoules"_unit, "kilocalories"_unit},
    {"kilocalories"_unit, "kilojoules"_unit},
    {"pounds"_unit, "kilograms"_unit},
});

/// The unit in which a person would like to see the quantity too; nothing where it stays.
std::optional<UnitRow> counterpart_of(UnitRow unit, const ParserContext& parsed) {
  // Has to come before the table, which would send liters to gallons.
  if (unit == "liters"_unit && parsed.measurement_system() == MeasurementSystem::UkSystem) {
    return "imperialGallons"_unit;
  }
  for (const Counterpart& pair : kCounterparts) {
    if (pair.from == unit) return pair.to;
  }
  // A unit outside the table falls back to its base unit, but only if the parse counted an
  // implicit unit.
  if (parsed.implicit_unit_count == 0) return std::nullopt;
  return unit_index_by_identifier(unit_at(unit).base_identifier);
}

/// The typed angle, if the quantity is still that angle.
Reading<CalcValue> read_angle(const Quantity& quantity, const ParserContext& parsed) {
  const std::optional<Decimal>& typed = parsed.notes().dms_total;
  if (!typed || quantity.unit.row != "degrees"_unit) return not_mine;
  // The typed total is in seconds, so the degrees are scaled to match: 10.5 degrees give 37800,
  // the same as a typed 10° 30′.
  const Decimal seconds = TRY(checked_multiply(quantity.value, 3600));
  const Decimal difference = TRY(checked_subtract(seconds.abs(), typed->abs()));
  // Degrees can be a repeating fraction, as 20′ is a third of a degree, so equality is tested with
  // a tolerance. The split then uses the typed total, which keeps that rounding out of the
  // seconds; the sign comes from the quantity.
  if (difference.abs() >= 0.000000001_dec) return not_mine;
  return TRY(
      split_into_sixtieths(quantity.value.is_negative() ? -typed->abs() : typed->abs(), false));
}

CalcResult read_quantity(const Quantity& quantity, ParserContext& parsed) {
  if (!parsed.unit_named && parsed.implicit_unit_count == 0) return quantity;
  // Must precede the counterparts, or a typed angle would be turned into radians.
  if (std::optional<CalcValue> angle = TRY(read_angle(quantity, parsed))) return *angle;

  const UnitRow unit = quantity.unit.row;
  const CalculatorConfig& config = parsed.config();
  // Also ahead of the counterparts: in the date picker "3 days" is a date counted from now, not a
  // fraction of a week.
  if (config.input_mode == InputMode::DatePicker && unit_at(unit).type == UnitType::Duration) {
    return Date{TRY(date_after_duration(quantity.value, unit, parsed.clock().now_in_system_zone(),
                                        config.locale.calendar, parsed.clock()))};
  }
  if (unit == "seconds"_unit || unit == "minutes"_unit) {
    // 90 minutes become 90 × 60 = 5400 seconds.
    return Timespan{.seconds = TRY(checked_multiply(quantity.value, unit_at(unit).base_value))};
  }
  const std::optional<UnitRow> target = counterpart_of(unit, parsed);
  // The fallback to the base unit can end at the unit itself, which needs no conversion.
  if (!target || *target == unit) return quantity;
  // Meters are converted to feet below; this note makes the presentation show inches as the second
  // unit.
  if (unit == "meters"_unit) parsed.edit_notes().output_unit = UnitRef{"inches"_unit};
  // Liters are the one unit the table sends to gallons, so the factor takes the value to be in
  // liters: 10 become 2.64172.
  if (*target == "gallons"_unit) {
    return Quantity{TRY(checked_multiply(quantity.value, 0.264172_dec)), UnitRef{*target}};
  }
  return Quantity{TRY(convert_units_with_em(quantity.value, unit, *target, config.rem_to_px_rate)),
                  UnitRef{*target}};
}

/// Foreign money in the home currency, home money in dollars.
CalcResult read_money(const TextUnitQuantity& money, const CalculatorConfig& config) {
  const std::string& home = config.locale.currency_code;
  const std::string target = money.unit == home ? "USD" : home;
  // With USD as the home currency, dollars have themselves as target and return here without
  // needing a rate.
  if (money.unit == target) return money;
  return TextUnitQuantity{
      TRY(convert_currency(money.value, money.unit, target, config.currency_rates)), target};
}

CalcResult read_timespan(const Timespan& span, ParserContext& parsed) {
  if (span.months != 0) return span;
  if (span.clock) {
    const std::optional<std::int64_t> seconds = span.seconds.to_int64();
    // Only whole seconds within one day name a time of day. "9:30" is 34200 and passes, while 25
    // hours are 90000, beyond 86400, and stay a timespan.
    if (!span.seconds.is_integer() || !seconds || *seconds < 0 || *seconds >= kSecondsPerDay)
      return span;
    return Date{TRY(today_at_time_of_day(parsed, *seconds))};
  }
  if (parsed.config().input_mode != InputMode::DatePicker) return span;
  return apply_date_arithmetic(parsed, this_moment(parsed), span, false);
}

}  // namespace

CalcResult read_lone_literal(CalcValue value, ParserContext& parsed) {
  if (const auto* factor = std::get_if<Multiplier>(&value)) return Number{factor->value};
  if (const auto* quantity = std::get_if<Quantity>(&value)) return read_quantity(*quantity, parsed);
  if (const auto* money = std::get_if<TextUnitQuantity>(&value)) {
    return read_money(*money, parsed.config());
  }
  if (const auto* span = std::get_if<Timespan>(&value)) return read_timespan(*span, parsed);
  return value;
}

}  // namespace calculator
