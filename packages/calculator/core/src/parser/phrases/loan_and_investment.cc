// Sentences about loans and investments: "monthly payment on $200000 over 30 years at 6%",
// "present value of $1000 in 10 years at 5%", "growth per year from 100 to 121 over 2 years".
#include <cmath>

#include "parser/parser.h"

namespace calculator {
namespace {

/// Steps over the words that name the question.
void take_opening(ParserContext& context, std::uint32_t words) {
  context.position += words;
  ++context.operation_count;
}

CalcResult parse_operand(ParserContext& context) {
  return parse_expression_bp(context, kPhraseOperand);
}

CalcResult parse_amount(ParserContext& context) {
  return pounds_to_currency(TRY(parse_operand(context)));
}

/// The same kind of value, around the result of a formula.
CalcResult amount_like(const CalcValue& amount, double magnitude) {
  return value_with_magnitude(amount, TRY(decimal_from_f64(magnitude)));
}

bool eat_duration_word(ParserContext& context) {
  return context.eat_any_word({"over", "for", "after"});
}

struct Terms {
  double years = 0;
  Decimal rate;
};

/// "over 30 years at 6%", "at 6% for 30 years".
Result<Terms> parse_terms(ParserContext& context, std::string_view purpose) {
  Terms terms;
  if (eat_duration_word(context)) {
    terms.years = TRY(parse_years(context));
    if (!eat_at_sign(context)) return error_unrecognized(purpose);
    terms.rate = TRY(parse_interest_rate(context, purpose));
  } else {
    if (!eat_at_sign(context)) return error_unrecognized(purpose);
    terms.rate = TRY(parse_interest_rate(context, purpose));
    if (!eat_duration_word(context)) return error_unrecognized(purpose);
    terms.years = TRY(parse_years(context));
  }
  return terms;
}

/// What equal monthly payments add up to when they pay off a loan with its interest.
double total_repayment(double principal, const Terms& terms) {
  const double months = 12 * terms.years;
  const double rate = terms.rate.to_double() / 12;
  const double growth = 1 + rate;
  if (growth == 1) return principal;
  return months * (rate * principal / (1 - std::pow(growth, -months)));
}

struct LoanQuestion {
  bool interest = false;                    // only what is paid beyond the loan
  std::optional<double> payments_per_year;  // absent: the total
};

/// "monthly payment on", "total interest on", "interest repayment on": two of the three parts.
std::optional<LoanQuestion> parse_loan_question(ParserContext& context) {
  Attempt attempt(context);
  LoanQuestion question{.payments_per_year = compounding_frequency(context.token_source_text())};
  const bool period = question.payments_per_year || context.peek_word_is(0, "total");
  if (period) ++context.position;
  question.interest = context.eat_word("interest");
  const bool payment =
      context.eat_word("repayment") || (!question.interest && context.eat_word("payment"));
  if (period + question.interest + payment < 2 || !context.eat_word("on")) return std::nullopt;
  return attempt.keep(question);
}

CalcResult answer_loan_question(ParserContext& context, const LoanQuestion& question) {
  ++context.operation_count;
  const CalcValue loan = TRY(parse_amount(context));
  const Terms terms = TRY(parse_terms(context, "repayment"));
  const double payments = question.payments_per_year.value_or(1) * terms.years;
  const bool compounding =
      context.peek_word_is(0, "compounding") || context.peek_word_is(0, "compounded");
  if (question.interest && compounding) {
    const double periods = TRY(parse_compounding_frequency(context));
    CalcValue interest = TRY(compute_interest(loan, terms.rate, terms.years, periods, true));
    if (!question.payments_per_year) return interest;
    const Decimal total = TRY(magnitude_for(interest, "interest"));
    return value_with_magnitude(interest,
                                TRY(checked_divide(total, TRY(decimal_from_f64(payments)))));
  }
  const double principal = TRY(magnitude_for(loan, "repayment")).to_double();
  const double total = total_repayment(principal, terms) - (question.interest ? principal : 0);
  return amount_like(loan, question.payments_per_year ? total / payments : total);
}

/// "interest on $1000 at 5% for 3 years compounded monthly".
CalcResult interest_on(ParserContext& context) {
  take_opening(context, 2);
  CalcValue amount = TRY(parse_amount(context));
  const Terms terms = TRY(parse_terms(context, "interest"));
  const double periods = TRY(parse_compounding_frequency(context));
  return compute_interest(std::move(amount), terms.rate, terms.years, periods, true);
}

/// The rest of the line, which must be a percentage.
Result<Decimal> parse_percentage(ParserContext& context, std::string_view purpose) {
  const CalcValue value = TRY(parse_expression_bp(context, kWholeExpression));
  const auto* percentage = std::get_if<Percentage>(&value);
  if (percentage == nullptr) return error_unrecognized(purpose);
  return percentage->value;
}

bool is_word_ahead(const ParserContext& context, std::string_view word) {
  std::uint32_t offset = 0;
  while (context.peek(offset) != nullptr && !context.peek_word_is(offset, word)) ++offset;
  return context.peek(offset) != nullptr;
}

/// "$1000 that grew to $2000 over 5 years". A mere number counts years.
Reading<CalcValue> parse_past_growth(ParserContext& context) {
  constexpr std::string_view kPurpose = "annual return";
  if (!is_word_ahead(context, "grew")) return not_mine;
  Attempt attempt(context);
  const CalcResult start = parse_operand(context);
  if (!start || !context.peek_words_are(0, {"that", "grew", "to"})) return not_mine;
  attempt.keep();
  context.position += 3;
  const CalcValue end = TRY(parse_operand(context));
  if (!context.eat_any_word({"over", "after"})) return error_unrecognized(kPurpose);
  const CalcValue duration = TRY(parse_operand(context));
  const auto seconds = TRY(value_to_decimal(duration));
  const Decimal years = seconds ? TRY(checked_divide(*seconds, unit_at("years"_unit).base_value))
                                : TRY(magnitude_for(duration, kPurpose));
  const Decimal first = TRY(magnitude_for(*start, kPurpose));
  const Decimal last = TRY(convert_to_unit_of(*start, end, context.config()));
  const double ratio = TRY(checked_divide(last, first)).to_double();
  const double exponent = TRY(checked_divide(1, years)).to_double();
  return Percentage{TRY(decimal_from_f64(std::pow(ratio, exponent) - 1))};
}

/// "annual return on $1000 that grew to $2000 over 5 years", "annual return 7%".
CalcResult annual_return(ParserContext& context) {
  context.annotate_token(context.position, "periodicity", "periodWordYearly");
  take_opening(context, 2);
  context.eat_word("on");
  if (auto growth = TRY(parse_past_growth(context))) return *std::move(growth);
  return Percentage{TRY(parse_percentage(context, "annual return"))};
}

/// "monthly return 12%": each month's part of an annual return.
CalcResult monthly_return(ParserContext& context) {
  take_opening(context, 2);
  context.eat_word("on");
  const Decimal annual = TRY(parse_percentage(context, "monthly return"));
  return Percentage{TRY(decimal_from_f64(std::pow(1 + annual.to_double(), 1.0 / 12) - 1))};
}

/// "present value of $1000 in 10 years at 5%".
CalcResult present_value(ParserContext& context) {
  constexpr std::string_view kPurpose = "present value";
  take_opening(context, 2);
  context.eat_word("of");
  const CalcValue amount = TRY(parse_amount(context));
  const double future = TRY(magnitude_for(amount, kPurpose)).to_double();
  if (!eat_duration_word(context) && !context.eat_word("in")) return error_unrecognized(kPurpose);
  const double years = TRY(parse_years(context));
  if (!eat_at_sign(context)) return error_unrecognized(kPurpose);
  const Decimal rate = TRY(parse_interest_rate(context, kPurpose));
  return amount_like(amount, future / std::pow(1 + rate.to_double(), years));
}

/// The periods of this length in a year; nothing when the unit is no duration.
std::optional<Decimal> periods_per_year(UnitRef period) {
  const Unit& unit = unit_at(period.row);
  if (unit.type != UnitType::Duration) return std::nullopt;
  return *checked_divide(unit_at("years"_unit).base_value, unit.base_value);
}

/// Money every month, or anything else per time, as what comes in a year.
CalcResult amount_per_year(const CalcValue& income) {
  const auto yearly = [](CalcValue kind, const Decimal& amount,
                         const std::optional<Decimal>& periods) -> CalcResult {
    if (!periods) return error_unrecognized("investment required");
    return value_with_magnitude(std::move(kind), TRY(checked_multiply(amount, *periods)));
  };
  if (const auto* money = std::get_if<TextUnitRate>(&income)) {
    return yearly(TextUnitQuantity{0, money->currency}, money->value, periods_per_year(money->per));
  }
  if (const auto* rate = std::get_if<UnitRate>(&income); rate != nullptr && rate->value) {
    return yearly(Quantity{0, rate->numerator}, *rate->value, periods_per_year(rate->denominator));
  }
  if (const auto* compound = std::get_if<CompoundQuantity>(&income)) {
    for (const auto& [unit, exponent] : compound->factors) {
      const auto periods = exponent == -1 ? periods_per_year(unit) : std::nullopt;
      if (periods) return yearly(Number{}, compound->value, periods);
    }
  }
  if (const auto* quantity = std::get_if<Quantity>(&income)) {
    const Unit& unit = unit_at(quantity->unit.row);
    if (unit.type == UnitType::Frequency) {
      return yearly(Number{}, TRY(unit_value_to_base(unit, quantity->value)),
                    periods_per_year({"seconds"_unit}));
    }
  }
  return error_unrecognized("investment required");
}

/// "investment required for $2000 per month at 4%".
CalcResult investment_required(ParserContext& context) {
  constexpr std::string_view kPurpose = "investment required";
  context.position += 2;
  const std::uint32_t start = context.position;
  const bool has_for = context.eat_word("for");
  const CalcValue income = TRY(parse_amount(context));
  const std::uint32_t at = context.position;
  if (!eat_at_sign(context)) return error_unrecognized(kPurpose);
  const Decimal rate = TRY(parse_interest_rate(context, kPurpose));
  if (rate.is_zero()) return error_division_by_zero();
  const CalcValue yearly = TRY(amount_per_year(income));
  if (has_for) context.annotate_token(start, "operator", "multiplicationOperator");
  context.annotate_token(at, "operator", "multiplicationOperator");
  ++context.operation_count;
  return value_with_magnitude(yearly, TRY(checked_divide(*value_magnitude(yearly), rate)));
}

/// "growth per year from 100 to 121 over 2 years". Decay is negative whatever the amounts say.
CalcResult growth_or_decay(ParserContext& context) {
  const bool decay = context.peek_word_is(0, "decay");
  take_opening(context, 2);
  const CalcValue period = TRY(parse_period_phrase(context));
  if (!context.eat_word("from")) return error_unrecognized("growth");
  const CalcValue start = TRY(parse_operand(context));
  if (!context.eat_word("to")) return error_unrecognized("growth");
  const CalcValue end = TRY(parse_operand(context));
  if (!context.eat_word("over")) return error_unrecognized("growth");
  const CalcValue duration = TRY(parse_operand(context));
  const CalcValue growth = TRY(growth_per_period(start, end, period, duration, context.config()));
  return decay ? value_with_magnitude(growth, -value_magnitude(growth)->abs()) : growth;
}

struct Sentence {
  std::string_view first;
  std::string_view second;
  CalcResult (*answer)(ParserContext&);
};
constexpr Sentence kSentences[] = {
    {"interest", "on", interest_on},
    {"annual", "return", annual_return},
    {"monthly", "return", monthly_return},
    {"present", "value", present_value},
    {"investment", "required", investment_required},
    {"growth", "every", growth_or_decay},
    {"growth", "per", growth_or_decay},
    {"decay", "every", growth_or_decay},
    {"decay", "per", growth_or_decay},
};

}  // namespace

RuleOutcome rule_loan_and_investment(ParserContext& context, LookAhead words) {
  if (words.size() < 2) return not_mine;
  for (const Sentence& sentence : kSentences) {
    if (words[0] == sentence.first && words[1] == sentence.second) {
      return TRY(sentence.answer(context));
    }
  }
  if (const auto question = parse_loan_question(context)) {
    return TRY(answer_loan_question(context, *question));
  }
  return not_mine;
}

}  // namespace calculator
