// What operators and functions do to values.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "context/calculator_config.h"
#include "value/calc_value.h"

namespace calculator {

enum class BinaryOperator : std::uint8_t {
  Add,
  Subtract,
  Multiply,
  Divide,
  Modulo,
  Power,
  BitAnd,
  BitOr,
  BitXor,
  ShiftLeft,
  ShiftRight,
  Less,
  Greater,
  LessOrEqual,
  GreaterOrEqual,
  Equal,
  NotEqual,
  LogicalAnd,
  LogicalOr,
};

CalcResult apply_binary_operator(BinaryOperator op, const CalcValue& left, const CalcValue& right,
                                 const CalculatorConfig& config);

/// A magnitude, or the error that names what it is wanted for.
Result<Decimal> magnitude_for(const CalcValue& value, std::string_view purpose);
/// As above, for functions of doubles.
Result<double> double_for(const CalcValue& value, std::string_view purpose);
/// The magnitude of `value` in the unit of `target`; plain numbers count as they are.
Result<Decimal> convert_to_unit_of(const CalcValue& target, const CalcValue& value,
                                   const CalculatorConfig& config);
/// The second of two amounts that are compared: in the first one's unit when both have a unit or a
/// currency of one kind, else as it stands.
Result<Decimal> comparable_magnitude(const CalcValue& first, const CalcValue& second,
                                     const CalculatorConfig& config);

enum class RoundingMode : std::uint8_t { Nearest, Up, Down };

/// 50 becomes 50 %.
CalcResult percent_of_value(const CalcValue& value);
CalcResult round_value(const CalcValue& value, const Decimal& step, RoundingMode mode);
CalcResult round_to_decimal_places(const CalcValue& value, std::uint32_t places, RoundingMode mode);
CalcResult abs_value(const CalcValue& value);
CalcResult negate(const CalcValue& value);
CalcResult clamp_value(const CalcValue& value, const CalcValue& a, const CalcValue& b,
                       const CalculatorConfig& config);
CalcResult factorial(const CalcValue& value);
CalcResult choose(const Decimal& n, const Decimal& k, bool permutations);
bool is_prime(const Decimal& number);
CalcResult to_integer_value(const CalcValue& value, Radix radix);
CalcResult convert_to_radix(const CalcValue& value, int radix);
/// A quantity at a rate: 100 km at 50 km/h are 2 hours, 3 hours at $20/h are $60.
CalcResult evaluate_at_rate(const CalcValue& quantity, const CalcValue& rate,
                            const CalculatorConfig& config);
CalcResult decimal_log_base(const Decimal& number, const Decimal& base);
CalcResult decimal_nth_root(const Decimal& number, const Decimal& degree);
/// A number; a `Float` where a decimal would lose digits.
CalcResult value_from_f64(double value);
/// As above, but what is too large is out of range.
CalcResult number_from_f64(double value);

enum class Aggregate : std::uint8_t {
  Sum,
  Count,
  Average,
  Midpoint,
  Median,
  Min,
  Lesser,
  Max,
  Greater,
  Gcd,
  Lcm,
  StandardDeviation,
};
/// "standard deviation"; the text is in lower case.
std::optional<Aggregate> aggregate_kind_from_word(std::string_view text);
/// The most words of such a text that begins with this word; 0 when none does.
std::uint32_t aggregate_name_max_words(std::string_view first_word);
CalcResult evaluate_aggregate(Aggregate aggregate, const std::vector<CalcValue>& values,
                              const CalculatorConfig& config);

/// A value's duration in seconds; nothing for a value that is no duration.
Reading<Decimal> value_to_decimal(const CalcValue& value);
/// An angle from its seconds of arc, or a time. The first part that is not zero has the sign.
Result<DegreesMinutesSeconds> split_into_sixtieths(const Decimal& seconds, bool as_time);
/// Where money is meant, the unit of mass is the currency: 3 pounds are 3 GBP.
CalcValue pounds_to_currency(CalcValue value);
/// A count since 1970 as a date; large counts are milliseconds.
CalcResult timestamp_to_date_value(const Decimal& count, bool milliseconds, const Clock& clock);
/// Today at a time of day, given as seconds after midnight; only whole minutes name one.
std::optional<DateValue> clock_time_today(const Decimal& seconds, const Clock& clock);

using MathFunction = double (*)(double);
MathFunction lookup_math_function(std::string_view name);
MathFunction lookup_inverse_trig_function(std::string_view name);
/// "log₂" and "log2": 2.
std::optional<std::uint32_t> parse_log_base(std::string_view name);

}  // namespace calculator
