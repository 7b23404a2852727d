// Interest and growth, as words after an amount and sentences about loans ask for them.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "parser/parser.h"

namespace calculator {

/// The time or rate of a sentence: "3 years + 6 months", "3% + 1%". All else that follows is for
/// the answer: "3 years * 12", "3 nights + 50".
CalcResult parse_term(ParserContext& context);
/// "at 6%". Errors name the sentence.
Result<Decimal> parse_rate(ParserContext& context, std::string_view sentence);

struct InterestTerms {
  double years = 0;
  Decimal rate;  // a year
};
/// "for 30 years at 6%", "at 6% over 30 years". Errors name the sentence.
Result<InterestTerms> parse_interest_terms(ParserContext& context, std::string_view sentence);
/// A duration, in years.
Result<double> parse_years(ParserContext& context);

/// "monthly" is 12 periods a year.
std::optional<double> periods_per_year(std::string_view frequency);
/// "compounded monthly"; once a year where nothing of the kind follows.
Result<double> parse_compounding(ParserContext& context);

enum class InterestAnswer : std::uint8_t { Balance, InterestAlone };
CalcResult compute_interest(const CalcValue& amount, const InterestTerms& terms,
                            double periods_per_year, InterestAnswer answer);
/// The terms and the compounding after an amount.
CalcResult parse_interest(ParserContext& context, const CalcValue& amount, InterestAnswer answer);

/// "2 weeks", "month".
Result<Quantity> parse_period(ParserContext& context);

}  // namespace calculator
