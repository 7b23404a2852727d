/*
 * Presents values that carry units: quantities, money, rates and paces. The text uses short labels
 * and the locale, while the data describes the units separately from the number. Two notes of the
 * parse change the outcome: a second output unit for plain quantities, and a minor currency unit
 * for money. Amounts and money rates both go through present_money, which keeps their text, number
 * and unit in step; rates between two currencies do their own rounding.
 */
#include <array>
#include <cstdlib>
#include <string>
#include <utility>
#include <vector>

#include <fmt/format.h>

#include "engine/descriptions.h"
#include "engine/presentation.h"
#include "format/money.h"
#include "format/number.h"
#include "format/quantity.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

constexpr std::array<std::pair<UnitRow, std::string_view>, 7> kRateLabels = {{
    {"hours"_unit, "hour"},
    {"weeks"_unit, "week"},
    {"years"_unit, "year"},
    {"months"_unit, "month"},
    {"minutes"_unit, "min"},
    {"seconds"_unit, "s"},
    {"days"_unit, "day"},
}};

// Units without a label of their own use their symbol.
std::string_view rate_label(UnitRow per) {
  for (const auto& [unit, label] : kRateLabels) {
    if (unit == per) return label;
  }
  return unit_at(per).symbol;
}

/// The labels of the factors above the line, or of those below it.
std::vector<std::string> unit_labels(const UnitFactors& factors, bool below) {
  std::vector<std::string> labels;
  for (const auto& [unit, exponent] : factors) {
    // A factor with exponent zero has cancelled out and appears on neither side. Seconds with
    // exponent -2 are skipped above the line and listed below it with the exponent 2.
    if (exponent == 0 || (exponent < 0) != below) continue;
    labels.push_back(unit_power_label(unit.row, std::abs(exponent)));
  }
  return labels;
}

/// "kg·m/(s²·A)"
std::string product_text(const UnitFactors& factors) {
  const std::vector<std::string> above = unit_labels(factors, false);
  const std::vector<std::string> below = unit_labels(factors, true);
  // With nothing above the line a 1 stands in, so seconds to the power -1 read "1/s".
  const std::string numerator = above.empty() ? "1" : fmt::to_string(fmt::join(above, "·"));
  if (below.empty()) return numerator;
  // Brackets are needed from two factors below the line on; "m/s" does without, but in "kg/(s²·A)"
  // the A would otherwise seem to stand outside the division.
  return fmt::format(fmt::runtime(below.size() == 1 ? "{}/{}" : "{}/({})"), numerator,
                     fmt::join(below, "·"));
}

/// Money as text, as a number and with its unit: in cents where the line asked for them.
struct Money {
  std::string text;
  JsonText value;
  JsonText unit;
};
Money present_money(const Decimal& amount, const std::string& code, const ParserContext& parsed) {
  const CalculatorConfig& config = parsed.config();
  const std::optional<ConversionTargetNote>& minor = parsed.notes().conversion_target;
  // The note counts only for the currency it names; other amounts are shown in their main unit.
  if (minor && minor->currency == code) {
    // An amount of 1.5 becomes 150, and the unit described changes with it. If the product fails,
    // the amount is shown in its main unit instead of ending in an error.
    if (const Result<Decimal> cents = checked_multiply(amount, 100)) {
      return {format_amount(*cents, minor->unit.word, config.locale), describe_number(*cents),
              describe_minor_currency(minor->unit, code, config.currency_rates)};
    }
  }
  // Text and data both use the rounded amount, so the number handed out is the one that is shown.
  const CurrencyDisplay display = round_currency_amount(amount, code);
  return {format_currency_display(display, code, config.locale), describe_number(display.amount),
          describe_currency(code, config.currency_rates)};
}

}  // namespace

ResultPresentation present(const Quantity& quantity, const ParserContext& parsed) {
  const LocaleProfile& locale = parsed.config().locale;
  const UnitRow unit = quantity.unit.row;
  const std::optional<UnitRef>& second = parsed.notes().output_unit;
  // The second unit may come from the reading of a lone literal, which asks for inches when it
  // turns meters into feet. The data keeps the one unrounded value in the first unit.
  return {second ? format_quantity_in_two_units(quantity.value, unit, second->row, locale)
                 : format_quantity(quantity.value, unit, locale),
          {{"unit", describe_unit(unit)}, {"value", describe_number(quantity.value)}},
          "unitExpression"};
}

ResultPresentation present(const CompoundQuantity& quantity, const ParserContext& parsed) {
  std::vector<JsonText> units;
  // The data keeps signed exponents, where the text moves negative ones below the line.
  for (const UnitFactor& factor : quantity.factors) {
    units.push_back({{"exponent", factor.exponent}, {"unit", describe_unit(factor.unit.row)}});
  }
  return {fmt::format("{} {}", format_number(quantity.value, parsed.config().locale),
                      product_text(quantity.factors)),
          {{"unitExpression", JsonText::array(units)}, {"value", describe_number(quantity.value)}},
          "unitExpression"};
}

ResultPresentation present(const TextUnitQuantity& amount, const ParserContext& parsed) {
  Money money = present_money(amount.value, amount.unit, parsed);
  return {std::move(money.text),
          {{"unit", std::move(money.unit)}, {"value", std::move(money.value)}},
          "unitExpression"};
}

ResultPresentation present(const UnitRate& rate, const ParserContext& parsed) {
  const std::string_view label = rate_label(rate.denominator.row);
  // A rate without a value still gets a presentation: the text shows the infinity sign with the
  // label, and the data holds an empty JsonText for the value.
  return {rate.value ? fmt::format("{} {}/{}", format_number(*rate.value, parsed.config().locale),
                                   unit_at(rate.numerator.row).symbol, label)
                     : fmt::format("Error: ∞/{}", label),
          {{"of", describe_unit(rate.numerator.row)},
           {"per", describe_unit(rate.denominator.row)},
           {"value", rate.value ? describe_number(*rate.value) : JsonText()}},
          "unitRate"};
}

ResultPresentation present(const TextUnitRate& rate, const ParserContext& parsed) {
  Money money = present_money(rate.value, rate.currency, parsed);
  // The text is built first and only reads from the money; the unit and the value are moved out
  // after it. The unit below the line is its plain symbol, not one of the rate labels.
  return {fmt::format("{}/{}", money.text, unit_at(rate.per.row).symbol),
          {{"of", std::move(money.unit)},
           {"per", describe_unit(rate.per.row)},
           {"value", std::move(money.value)}},
          "unitRate"};
}

ResultPresentation present(const CurrencyPairRate& rate, const ParserContext& parsed) {
  const CalculatorConfig& config = parsed.config();
  // Rounds to the decimal places of the first currency, with halves going away from zero: at two
  // places 0.125 becomes 0.13.
  CurrencyDisplay shown{
      rate.value.round(currency_decimal_places(rate.first), Rounding::HalfAwayFromZero)};
  // A small rate can vanish in that rounding, as 0.004 does at two places, so it is rounded again
  // from the full value by the general rule for amounts.
  if (shown.amount.is_zero()) shown = round_currency_amount(rate.value, rate.first);
  return {fmt::format("{}/{}", format_currency_display(shown, rate.first, config.locale),
                      currency_sign(rate.second, config.locale)),
          {{"of", describe_currency(rate.first, config.currency_rates)},
           {"per", describe_currency(rate.second, config.currency_rates)},
           {"value", describe_number(shown.amount)}},
          "unitRate"};
}

/// "05:30/km", "0.5 s/m"
ResultPresentation present(const Pace& pace, const ParserContext& parsed) {
  // Whole seconds for the clock form: 329.6 becomes 330 and reads "05:30". A pace too large for 64
  // bits becomes 0 here, which sends it to the fraction form below, where the value itself is
  // printed.
  const std::int64_t seconds =
      pace.seconds.abs().round(0, Rounding::HalfAwayFromZero).to_int64().value_or(0);
  const std::int64_t minutes = seconds / 60;
  const LocaleProfile& locale = parsed.config().locale;
  // That example is 90 / 100 = 0.9 seconds per meter, which a clock form would round to "00:01".
  // An exact 5 keeps the clock form, and 9.7 does too, since it has been rounded to 10.
  const bool needs_fraction = seconds < 10 && pace.seconds.abs() != seconds;  // "100 m in 1:30"
  // Hours appear from 60 minutes on: 3700 seconds are 61 minutes and 40 seconds, so "01:01:40".
  const std::string time =
      needs_fraction ? format_number(pace.seconds, locale) + " s"
      : minutes < 60 ? fmt::format("{:02}:{:02}", minutes, seconds % 60)
                     : fmt::format("{:02}:{:02}:{:02}", minutes / 60, minutes % 60, seconds % 60);
  return {localize_digits(locale, fmt::format("{}/{}", time, unit_at(pace.per.row).symbol)),
          {{"of", describe_unit("seconds"_unit)},
           {"per", describe_unit(pace.per.row)},
           {"value", describe_number(pace.seconds)}},
          "pace"};
}

}  // namespace calculator
