// Sentences about loans and investments: "monthly payment on $200000 over 30 years at 6%",
// "present value of $1000 in 10 years at 5%", "growth per year from 100 to 121 over 2 years".
#include <cmath>

#include "parser/amounts.h"
#include "parser/phrases/finance.h"
#include "parser/phrases/sentence.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

CalcResult parse_operand(ParserContext& context) {
  return parse_expression_bp(context, kPhraseOperand);
}

// For operands that stand for money: they also go through pounds_to_currency. Callers that take
// durations or arbitrary quantities use parse_operand instead.
CalcResult parse_amount(ParserContext& context) {
  return pounds_to_currency(TRY(parse_operand(context)));
}

/// The rest of the line, which must be a percentage.
Result<Decimal> parse_percentage(ParserContext& context, std::string_view sentence) {
  // The result is a fraction, so 12% comes back as 0.12 and callers can add it to 1 directly.
  const CalcValue value = TRY(parse_expression_bp(context, kWholeExpression));
  return TRY(expect_kind<Percentage>(value, sentence)).value;
}

// Loans

/// What equal monthly payments add up to when they pay off a loan with its interest.
double total_repayment(double principal, const InterestTerms& terms) {
  // The years must not be zero, which answer_loan_question checks before it calls this.
  const double months = 12 * terms.years;
  const double rate = terms.rate.to_double() / 12;
  const double growth = 1 + rate;
  // The usual annuity formula, with a twelfth of the yearly rate for each month. 1000 over one
  // year at 12% has a rate of 0.01, a payment of about 88.85 and a total of about 1066.19. Without
  // growth the formula would be 0 / 0, so the principal is split evenly. Testing the growth and
  // not the rate also covers rates too small to change 1.
  const double payment =
      growth == 1 ? principal / months : rate * principal / (1 - std::pow(growth, -months));
  return months * payment;
}

struct LoanQuestion {
  bool interest = false;                    // only what is paid beyond the loan
  std::optional<double> payments_per_year;  // absent: the total
};

/// "monthly payment on", "total interest on", "interest repayment on": two of the three parts.
std::optional<LoanQuestion> parse_loan_question(ParserContext& context) {
  Attempt attempt(context);
  LoanQuestion question{.payments_per_year = periods_per_year(context.token_source_text())};
  // "total" fills the same place as a period but leaves payments_per_year empty, which later means
  // that the sum isn't divided.
  const bool period = question.payments_per_year || context.peek_word_is(0, "total");
  if (period) ++context.position;
  question.interest = context.eat_word("interest");
  // "repayment" may follow "interest", but "payment" may not, so "interest payment on" isn't read
  // here.
  const bool payment =
      context.eat_word("repayment") || (!question.interest && context.eat_word("payment"));
  // The three flags are added as numbers. "monthly interest on" has two and passes; "payment on"
  // has one and is refused. A refusal returns before the attempt is kept.
  if (period + question.interest + payment < 2 || !context.eat_word("on")) return std::nullopt;
  return attempt.keep(question);
}

CalcResult answer_loan_question(ParserContext& context, const LoanQuestion& question) {
  constexpr std::string_view kRepayment = "repayment";
  ++context.operation_count;
  const CalcValue loan = TRY(parse_amount(context));
  const InterestTerms terms = TRY(parse_interest_terms(context, kRepayment));
  // Compounding matters for questions about interest alone. The word is just peeked at, because
  // parse_compounding reads it itself.
  const bool compounded = question.interest && (context.peek_word_is(0, "compounding") ||
                                                context.peek_word_is(0, "compounded"));
  // Zero years would divide by zero, either in the monthly payment or when the total is spread
  // over the payments. The total of compounded interest does neither, so it may go on.
  if (terms.years == 0 && (question.payments_per_year || !compounded)) {
    return error_division_by_zero();
  }
  double total = 0;
  if (compounded) {
    const double periods = TRY(parse_compounding(context));
    const CalcValue interest =
        TRY(compute_interest(loan, terms, periods, InterestAnswer::InterestAlone));
    total = value_magnitude(interest)->to_double();
  } else {
    const double principal = TRY(magnitude_for(loan, kRepayment)).to_double();
    // The loan itself is part of what is repaid, so taking it off leaves the interest.
    total = total_repayment(principal, terms) - (question.interest ? principal : 0);
  }
  // The total assumes monthly payments whatever period is asked for; here it is spread over the
  // periods. $200000 over 30 years at 6% comes to about $431676, and divided by 12 * 30 that is
  // about $1199.10 a month.
  if (question.payments_per_year) total /= *question.payments_per_year * terms.years;
  return value_with_magnitude(loan, TRY(decimal_from_f64(total)));
}

/// "interest on $1000 at 5% for 3 years compounded monthly".
RuleOutcome interest_on(ParserContext& context) {
  ++context.operation_count;
  return TRY(parse_interest(context, TRY(parse_amount(context)), InterestAnswer::InterestAlone));
}

// Investments

/// "$1000 that grew to $2000 over 5 years". A mere number counts years.
Reading<CalcValue> parse_past_growth(ParserContext& context) {
  constexpr std::string_view kSentence = "annual return";
  // Looking ahead for "grew" first spares "annual return 7%" a needless attempt at this sentence.
  if (!word_ahead(context, "grew")) return not_mine;
  Attempt attempt(context);
  // The result is held and not passed through TRY, so that an unreadable start means another kind
  // of sentence and not an error. Once "that grew to" is found, failures are reported.
  const CalcResult start = parse_operand(context);
  if (!start || !context.peek_words_are(0, {"that", "grew", "to"})) return not_mine;
  attempt.keep();
  context.position += 3;
  const CalcValue end = TRY(parse_operand(context));
  TRY(expect_word(context, {"over", "after"}, kSentence));
  const CalcValue duration = TRY(parse_operand(context));
  // A duration with a unit comes back in seconds and is divided by the seconds of a year. An empty
  // result means a number without a unit, which is taken as years.
  const auto seconds = TRY(value_to_decimal(duration));
  const Decimal years = seconds ? TRY(checked_divide(*seconds, unit_at("years"_unit).base_value))
                                : TRY(magnitude_for(duration, kSentence));
  const Decimal first = TRY(magnitude_for(*start, kSentence));
  // The end is brought into the unit of the start, so that the ratio below is a mere number.
  const Decimal last = TRY(convert_to_unit_of(*start, end, context.config()));
  const double ratio = TRY(checked_divide(last, first)).to_double();
  const double exponent = TRY(checked_divide(1, years)).to_double();
  // The yearly growth that compounds to the whole: $1000 to $2000 over 5 years is 2 to the power
  // 0.2, less 1, or about 14.87%.
  return Percentage{TRY(decimal_from_f64(std::pow(ratio, exponent) - 1))};
}

/// "annual return on $1000 that grew to $2000 over 5 years", "annual return 7%".
RuleOutcome annual_return(ParserContext& context) {
  // Both words of "annual return" are already behind the position, so "annual" is two tokens back.
  context.annotate_token(context.position - 2, "periodicity", "periodWordYearly");
  context.eat_word("on");
  ++context.operation_count;
  // Without a growth sentence, the stated percentage is itself the answer.
  if (auto growth = TRY(parse_past_growth(context))) return *std::move(growth);
  return Percentage{TRY(parse_percentage(context, "annual return"))};
}

/// "monthly return 12%": each month's part of an annual return.
RuleOutcome monthly_return(ParserContext& context) {
  context.eat_word("on");
  ++context.operation_count;
  const Decimal annual = TRY(parse_percentage(context, "monthly return"));
  // The twelfth root and not a twelfth, because monthly returns compound: 12% a year gives about
  // 0.95% a month, not 1%.
  return Percentage{TRY(decimal_from_f64(std::pow(1 + annual.to_double(), 1.0 / 12) - 1))};
}

/// "present value of $1000 in 10 years at 5%".
RuleOutcome present_value(ParserContext& context) {
  constexpr std::string_view kSentence = "present value";
  context.eat_word("of");
  ++context.operation_count;
  const CalcValue amount = TRY(parse_amount(context));
  const double future = TRY(magnitude_for(amount, kSentence)).to_double();
  TRY(expect_word(context, {"after", "for", "in", "over"}, kSentence));
  const double years = TRY(parse_years(context));
  const double growth = 1 + TRY(parse_rate(context, kSentence)).to_double();
  // Discounting undoes compound growth: $1000 in 10 years at 5% is 1000 / 1.05^10, about $613.91
  // now.
  return value_with_magnitude(amount, TRY(decimal_from_f64(future / std::pow(growth, years))));
}

/// What comes in during one period, and the period's unit.
struct Income {
  CalcValue amount;
  UnitRef period;
};

/// "$2000 per month". A product of units keeps its number alone.
std::optional<Income> as_income(const CalcValue& value) {
  if (const auto* money = std::get_if<TextUnitRate>(&value)) {
    return Income{TextUnitQuantity{money->value, money->currency}, money->per};
  }
  // A rate may come without a value, and then it can't be an income.
  if (const auto* rate = std::get_if<UnitRate>(&value); rate != nullptr && rate->value) {
    return Income{Quantity{*rate->value, rate->numerator}, rate->denominator};
  }
  if (const auto* product = std::get_if<CompoundQuantity>(&value)) {
    // The first duration with exponent -1 is taken as the period. One with exponent -2 doesn't
    // count, and the other factors are dropped.
    for (const auto& [unit, exponent] : product->factors) {
      const bool time = unit_at(unit.row).type == UnitType::Duration;
      if (time && exponent == -1) return Income{Number{product->value}, unit};
    }
  }
  if (const auto* quantity = std::get_if<Quantity>(&value)) {
    const Unit& unit = unit_at(quantity->unit.row);
    // A frequency is a count per second once it is in hertz, so 2 kHz becomes 2000 with seconds as
    // its period.
    const auto hertz = unit_value_to_base(unit, quantity->value);
    if (unit.type == UnitType::Frequency && hertz) return Income{Number{*hertz}, {"seconds"_unit}};
  }
  return std::nullopt;
}

/// "investment required for $2000 per month at 4%".
RuleOutcome investment_required(ParserContext& context) {
  constexpr std::string_view kSentence = "investment required";
  const std::uint32_t start = context.position;
  const bool has_for = context.eat_word("for");
  const std::optional<Income> income = as_income(TRY(parse_amount(context)));
  // The position is saved before the rate is read, so that this token can be annotated after all
  // checks have passed.
  const std::uint32_t at = context.position;
  const Decimal rate = TRY(parse_rate(context, kSentence));
  if (rate.is_zero()) return error_division_by_zero();
  // Refuses an amount without a period as well as a rate per something other than time, such as
  // "$2 per km".
  if (!income || unit_at(income->period.row).type != UnitType::Duration) {
    return error_unrecognized(kSentence);
  }
  // Periods in a year, from the base values of both units. With a month as a twelfth of a year,
  // $2000 per month is $24000 a year, and at 4% that needs 24000 / 0.04 = $600000.
  const Decimal periods =
      TRY(checked_divide(unit_at("years"_unit).base_value, unit_at(income->period.row).base_value));
  const Decimal yearly = TRY(checked_multiply(*value_magnitude(income->amount), periods));
  if (has_for) context.annotate_token(start, "operator", "multiplicationOperator");
  context.annotate_token(at, "operator", "multiplicationOperator");
  ++context.operation_count;
  return value_with_magnitude(income->amount, TRY(checked_divide(yearly, rate)));
}

// Growth

/// "year from 100 to 121 over 2 years": the growth in each.
Result<Decimal> parse_growth_per_period(ParserContext& context) {
  constexpr std::string_view kSentence = "growth";
  ++context.operation_count;
  const Quantity period = TRY(parse_period(context));
  TRY(expect_word(context, {"from"}, kSentence));
  const CalcValue start = TRY(parse_operand(context));
  TRY(expect_word(context, {"to"}, kSentence));
  const CalcValue end = TRY(parse_operand(context));
  TRY(expect_word(context, {"over"}, kSentence));
  const CalcValue duration = TRY(parse_operand(context));

  const auto [first, last] = TRY(compare_amounts(context, start, end, kSentence));
  const auto seconds = TRY(value_to_decimal(duration));
  // A ratio of positive amounts can be raised to a fractional power. The duration needs a unit
  // here, unlike in parse_past_growth, where a mere number counts years.
  if (!first.is_positive() || !last.is_positive() || !seconds) return error_unrecognized(kSentence);
  const Decimal period_seconds = *TRY(value_to_decimal(period));
  // The share of one period in the whole duration: a year out of two gives 0.5, and 1.21 to the
  // power 0.5, less 1, is 10%.
  const double exponent = TRY(checked_divide(period_seconds, *seconds)).to_double();
  const double ratio = TRY(checked_divide(last, first)).to_double();
  return decimal_from_f64(std::pow(ratio, exponent) - 1);
}

RuleOutcome growth(ParserContext& context) {
  return Percentage{TRY(parse_growth_per_period(context))};
}

/// Negative whatever the amounts say.
RuleOutcome decay(ParserContext& context) {
  // The absolute value comes before the sign, so growth from 100 to 121 over two years is also
  // told as -10% per year.
  return Percentage{-TRY(parse_growth_per_period(context)).abs()};
}

constexpr Sentence kSentences[] = {
    {"interest on", interest_on},
    {"annual return", annual_return},
    {"monthly return", monthly_return},
    {"present value", present_value},
    {"investment required", investment_required},
    {"growth every", growth},
    {"growth per", growth},
    {"decay every", decay},
    {"decay per", decay},
};

}  // namespace

RuleOutcome rule_loan_and_investment(ParserContext& context, LookAhead words) {
  if (words.empty()) return not_mine;
  if (auto outcome = TRY(read_sentence(kSentences, context, words))) return outcome;
  // Loan questions combine optional words, so they are parsed by hand after the fixed openings of
  // the table. Once one is recognized, a failure in the rest is an error and no longer leaves the
  // line to other rules.
  const auto question = parse_loan_question(context);
  if (!question) return not_mine;
  return TRY(answer_loan_question(context, *question));
}

}  // namespace calculator
