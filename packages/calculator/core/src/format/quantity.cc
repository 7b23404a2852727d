/*
 * Writes a number together with its unit. format_quantity takes the digits from format_number and
 * adds a word in singular or plural, or else the catalog's symbol. The two-unit form splits a
 * value into whole first units and a remainder in the second, and writes the parts through
 * format_quantity. unit_power_label makes a label alone, for a unit raised to a power.
 */
#include "format/quantity.h"

#include <algorithm>
#include <iterator>

#include <fmt/format.h>

#include "format/number.h"
#include "units/conversion.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

struct UnitWord {
  UnitRow unit;
  std::string_view one;
  std::string_view many;
};
constexpr UnitWord kWords[] = {
    {"feet"_unit, "foot", "feet"},
    {"inches"_unit, "inch", "inches"},
    {"hours"_unit, "hour", "hours"},
    {"days"_unit, "day", "days"},
    {"weeks"_unit, "week", "weeks"},
    {"fortnights"_unit, "fortnight", "fortnights"},
    {"months"_unit, "month", "months"},
    {"years"_unit, "year", "years"},
    {"decades"_unit, "decade", "decades"},
    {"centuries"_unit, "century", "centuries"},
    {"millennia"_unit, "millennium", "millennia"},
    {"weekdays"_unit, "workday", "workdays"},
    {"workhours"_unit, "workhour", "workhours"},
};

/// Written without a space after the number.
constexpr UnitRow kGluedUnits[] = {"em"_unit,      "rem"_unit,        "pixel"_unit,
                                   "degrees"_unit, "arcMinutes"_unit, "arcSeconds"_unit};

std::string superscript(int value) {
  static constexpr std::string_view kDigits[] = {"⁰", "¹", "²", "³", "⁴", "⁵", "⁶", "⁷", "⁸", "⁹"};
  std::string text;
  // A superscript takes several bytes in UTF-8, hence strings rather than characters.
  for (const char c : std::to_string(value)) text += c == '-' ? "⁻" : kDigits[c - '0'];
  return text;
}

}  // namespace

std::string format_quantity(const Decimal& value, UnitRow unit, const LocaleProfile& locale) {
  std::string text = format_number(value, locale);
  if (std::ranges::find(kGluedUnits, unit) == std::end(kGluedUnits)) text += ' ';
  if (unit == "feet"_unit && locale.language == "de") return text += "Fuß";
  const auto* word = std::ranges::find(kWords, unit, &UnitWord::unit);
  if (word == std::end(kWords)) return text += unit_at(unit).symbol;
  // 1 and -1 take the singular; 0 and 0.5 take the plural.
  return text += value.abs() == 1 ? word->one : word->many;
}

std::string format_quantity_in_two_units(const Decimal& value, UnitRow first, UnitRow second,
                                         const LocaleProfile& locale) {
  // The magnitude is split, so that -5.5 feet gives 5 and 6 and the minus returns once, on the
  // first part written: "-5 feet 6 inches".
  const Decimal magnitude = value.abs();
  const auto with_sign = [&](const Decimal& part) { return value.is_negative() ? -part : part; };
  const auto rest = convert_between_units(magnitude.fraction(), first, second);
  // How many second units make one first unit: 12 for feet and inches.
  const auto second_in_first = convert_between_units(1, first, second);
  if (!rest || !second_in_first) return format_quantity(value, first, locale);

  Decimal whole = magnitude.truncated();
  Decimal small = rest->round(kMaxFractionDigits);
  // Rounding can fill up a whole first unit. For 5.99999999999999 feet the rest rounds to 12
  // inches, so the result is "6 feet" and not "5 feet 12 inches".
  if (small >= *second_in_first) {
    whole = *checked_add(whole, 1);
    small = 0;
  }
  if (small.is_zero()) return format_quantity(with_sign(whole), first, locale);
  if (whole.is_zero()) return format_quantity(with_sign(small), second, locale);
  return fmt::format("{} {}", format_quantity(with_sign(whole), first, locale),
                     format_quantity(small, second, locale));
}

std::string unit_power_label(UnitRow unit, int exponent) {
  std::string symbol(unit_at(unit).symbol);
  if (exponent == 1) return symbol;
  for (const auto& [power, sign] : {std::pair{2, std::string_view("²")}, {3, "³"}}) {
    // A power already in the symbol is multiplied: "m²" to the power 2 gives "m⁴", and to the
    // power -1 "m⁻²".
    const int total = exponent * power;
    if (symbol.size() > sign.size() && symbol.ends_with(sign) && total >= -128 && total <= 127) {
      symbol.resize(symbol.size() - sign.size());
      return symbol + superscript(total);
    }
  }
  return symbol + superscript(exponent);
}

}  // namespace calculator
