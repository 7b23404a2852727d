/*
 * Reads how long and at what yearly rate an amount grows, and computes the compound interest.
 * parse_interest shows the whole path: the terms first, in either order, then the compounding,
 * then compute_interest with the numbers. Durations and rates both go through parse_term, which
 * takes sums of one kind and leaves the rest of the line for the answer. Each reader moves the
 * shared position of the context, so the calls have to follow the order of the words.
 */
#include "parser/phrases/finance.h"

#include <algorithm>
#include <cmath>

#include "parser/phrases/sentence.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

struct Frequency {
  std::string_view word;
  double periods_per_year;
};
// The short periods rest on a year of 365.2425 days: times 24 is 8765.82 hours, times 60 is
// 525949.2 minutes, times 60 is 31556952 seconds; a seventh is 52.1775 weeks.
constexpr Frequency kFrequencies[] = {
    {"secondly", 31556952}, {"minutely", 525949.2}, {"hourly", 8765.82}, {"daily", 365.2425},
    {"weekly", 52.1775},    {"monthly", 12},        {"quarterly", 4},    {"semiannual", 2},
    {"semiannually", 2},    {"biannually", 2},      {"annual", 1},       {"annually", 1},
    {"yearly", 1},
};

Result<double> parse_span(ParserContext& context, std::string_view sentence) {
  TRY(expect_word(context, {"for", "over", "after"}, sentence));
  return parse_years(context);
}

}  // namespace

CalcResult parse_term(ParserContext& context) {
  CalcValue sum = TRY(parse_expression_bp(context, kRateOperand));
  if (std::holds_alternative<Number>(sum)) {  // "2 * 12 months"
    sum = TRY(continue_expression(context, std::move(sum), kTerm));
  }
  // The first operand settles whether this is a sum of shares or of durations; the loop accepts no
  // mix.
  const bool share = std::holds_alternative<Percentage>(sum);
  while (peek_arithmetic_continuation(context)) {
    Attempt attempt(context);
    // Has to be read before the operator is stepped over. Whatever isn't a plus here is taken as a
    // minus.
    const bool plus = context.peek_is(Symbol::Plus) || context.peek_word_is(0, "plus");
    ++context.position;
    const CalcResult next = parse_expression_bp(context, kRateOperand);
    // Leaving the loop without keep gives back the operator and its operand, so in "3 nights + 50"
    // the "+ 50" is still there for the answer.
    if (!next || std::holds_alternative<Number>(*next) ||
        std::holds_alternative<Percentage>(*next) != share) {
      break;
    }
    CalcResult longer = apply_binary_operator(plus ? BinaryOperator::Add : BinaryOperator::Subtract,
                                              sum, *next, context.config());
    if (!longer) break;
    sum = attempt.keep(*std::move(longer));
  }
  return sum;
}

Result<Decimal> parse_rate(ParserContext& context, std::string_view sentence) {
  TRY(expect_at_sign(context, sentence));
  const auto rate = TRY(expect_kind<Percentage>(TRY(parse_term(context)), sentence));
  // Never kept, as it only looks ahead: a slash or "per" without a unit after it, as in "6% / 2",
  // is put back.
  Attempt attempt(context);
  const bool per = context.eat(Symbol::Slash) || context.eat_word("per");
  if (per && unit_at_position(context)) return error_unrecognized(sentence);  // "6%/month"
  return rate.value;
}

Result<InterestTerms> parse_interest_terms(ParserContext& context, std::string_view sentence) {
  InterestTerms terms;
  // The at sign tells which part comes first; the other one must then follow.
  const bool rate_first = context.peek_at_sign();
  if (rate_first) terms.rate = TRY(parse_rate(context, sentence));
  terms.years = TRY(parse_span(context, sentence));
  if (!rate_first) terms.rate = TRY(parse_rate(context, sentence));
  return terms;
}

Result<double> parse_years(ParserContext& context) {
  const CalcValue duration = TRY(parse_term(context));
  const auto seconds = TRY(value_to_decimal(duration));
  if (!seconds) return error_unrecognized("financial duration");
  // The value is in the base unit of durations, so dividing by that of a year gives years, with
  // fractions.
  return TRY(checked_divide(*seconds, unit_at("years"_unit).base_value)).to_double();
}

std::optional<double> periods_per_year(std::string_view frequency) {
  const auto* row = std::ranges::find(kFrequencies, frequency, &Frequency::word);
  return row == std::end(kFrequencies) ? std::nullopt : std::optional(row->periods_per_year);
}

Result<double> parse_compounding(ParserContext& context) {
  if (!context.eat_any_word({"compounding", "compounded"})) return 1;
  const auto periods = periods_per_year(context.token_source_text());
  if (!periods) return error_unrecognized("compounding");
  ++context.position;
  return *periods;
}

CalcResult compute_interest(const CalcValue& amount, const InterestTerms& terms,
                            double periods_per_year, InterestAnswer answer) {
  const double principal = TRY(magnitude_for(amount, "interest")).to_double();
  // The rate is a share, 0.06 for 6%. For 1000 over 2 years, compounded monthly, the growth is (1
  // + 0.06 / 12) ^ 24, about 1.12716: a balance of 1127.16, of which 127.16 is interest.
  const double growth =
      std::pow(1 + terms.rate.to_double() / periods_per_year, terms.years * periods_per_year);
  const double balance = growth * principal;
  return value_with_magnitude(
      amount,
      TRY(decimal_from_f64(answer == InterestAnswer::Balance ? balance : balance - principal)));
}

CalcResult parse_interest(ParserContext& context, const CalcValue& amount, InterestAnswer answer) {
  const InterestTerms terms = TRY(parse_interest_terms(context, "interest"));
  return compute_interest(amount, terms, TRY(parse_compounding(context)), answer);
}

Result<Quantity> parse_period(ParserContext& context) {
  const auto is_duration = [](UnitRow unit) { return unit_at(unit).type == UnitType::Duration; };
  {
    // The block ends this attempt before the unit word is looked up, so the lookup starts where
    // the operand did.
    Attempt attempt(context);
    const CalcResult operand = parse_expression_bp(context, kRateOperand);
    const auto* period = operand ? std::get_if<Quantity>(&*operand) : nullptr;
    if (period != nullptr && is_duration(period->unit.row)) return attempt.keep(*period);
  }
  const std::optional<UnitRow> unit = context.unit_word_at(1);
  if (!unit || !is_duration(*unit)) return error_unrecognized("period");
  ++context.position;
  // A unit without a number, as in "month", counts as one.
  return Quantity{1, {*unit}};
}

}  // namespace calculator
