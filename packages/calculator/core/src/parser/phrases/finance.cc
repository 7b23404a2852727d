// Interest and growth: what rates, periods and durations do to an amount.
#include <cmath>

#include "parser/parser.h"

namespace calculator {
namespace {

struct Frequency {
  std::string_view word;
  double periods_per_year;
};
constexpr Frequency kFrequencies[] = {
    {"secondly", 31556952}, {"minutely", 525949.2}, {"hourly", 8765.82}, {"daily", 365.2425},
    {"weekly", 52.1775},    {"monthly", 12},        {"quarterly", 4},    {"semiannual", 2},
    {"semiannually", 2},    {"biannually", 2},      {"annual", 1},       {"annually", 1},
    {"yearly", 1},
};

}  // namespace

std::optional<double> compounding_frequency(std::string_view word) {
  for (const Frequency& frequency : kFrequencies) {
    if (frequency.word == word) return frequency.periods_per_year;
  }
  return std::nullopt;
}

Result<double> parse_compounding_frequency(ParserContext& context) {
  if (!context.eat_any_word({"compounding", "compounded"})) return 1;
  const auto frequency = compounding_frequency(context.token_source_text());
  if (!frequency) return error_unrecognized("compounding");
  ++context.position;
  return *frequency;
}

Result<double> parse_years(ParserContext& context) {
  const CalcValue duration = TRY(parse_expression_bp(context, kPhraseOperand));
  const auto seconds = TRY(value_to_decimal(duration));
  if (!seconds) return error_unrecognized("financial duration");
  return TRY(checked_divide(*seconds, unit_at("years"_unit).base_value)).to_double();
}

Result<Decimal> parse_interest_rate(ParserContext& context, std::string_view purpose) {
  const CalcValue rate = TRY(parse_expression_bp(context, kPhraseOperand));
  const auto* percentage = std::get_if<Percentage>(&rate);
  if (percentage == nullptr) return error_unrecognized(purpose);
  return percentage->value;
}

CalcResult compute_interest(CalcValue amount, const Decimal& rate, double years,
                            double periods_per_year, bool subtract_principal) {
  const double principal = TRY(magnitude_for(amount, "interest")).to_double();
  const double growth = std::pow(1 + rate.to_double() / periods_per_year, years * periods_per_year);
  const double balance = growth * principal;
  return value_with_magnitude(
      std::move(amount), TRY(decimal_from_f64(subtract_principal ? balance - principal : balance)));
}

CalcResult parse_interest_phrase(ParserContext& context, CalcValue amount,
                                 bool subtract_principal) {
  const double years = TRY(parse_years(context));
  if (!eat_at_sign(context)) return error_unrecognized("interest");
  const Decimal rate = TRY(parse_interest_rate(context, "interest"));
  const double periods = TRY(parse_compounding_frequency(context));
  return compute_interest(std::move(amount), rate, years, periods, subtract_principal);
}

Result<Quantity> parse_period_phrase(ParserContext& context) {
  const auto is_duration = [](UnitRow unit) { return unit_at(unit).type == UnitType::Duration; };
  {
    Attempt attempt(context);
    const CalcResult operand = parse_expression_bp(context, kPhraseOperand);
    const auto* period = operand ? std::get_if<Quantity>(&*operand) : nullptr;
    if (period != nullptr && is_duration(period->unit.row)) return attempt.keep(*period);
  }
  const std::optional<UnitRow> unit = context.unit_word_at(1);
  if (!unit || !is_duration(*unit)) return error_unrecognized("period");
  ++context.position;
  return Quantity{1, {*unit}};
}

CalcResult growth_per_period(const CalcValue& start, const CalcValue& end, const CalcValue& period,
                             const CalcValue& duration, const CalculatorConfig& config) {
  const Decimal first = TRY(magnitude_for(start, "growth"));
  TRY(magnitude_for(end, "growth"));
  const Decimal last = TRY(comparable_magnitude(start, end, config));
  const auto period_seconds = TRY(value_to_decimal(period));
  const auto seconds = TRY(value_to_decimal(duration));
  if (!first.is_positive() || !last.is_positive() || !period_seconds || !seconds) {
    return error_unrecognized("growth");
  }
  const Decimal share = TRY(checked_divide(*period_seconds, *seconds));
  const Decimal ratio = TRY(checked_divide(last, first));
  return Percentage{TRY(decimal_from_f64(std::pow(ratio.to_double(), share.to_double()) - 1))};
}

}  // namespace calculator
