// The parser's readers. Parsing evaluates: a reader takes tokens from the position on and answers
// the value that they stand for. The readers call each other in a ring, so that this one header
// declares them, by the file that holds them. What only a few neighbours share stands in a header
// beside them.
//
// A `Reading` is a value, `not_mine` with the position where it was, or an error that ends the
// line. A `Result` is for readers that know from their caller what must stand at the position.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include "evaluator/evaluator.h"
#include "parser/parser_context.h"
#include "units/conversion.h"

namespace calculator {

/// How strongly an operator holds on to what stands beside it; a nested expression goes on only
/// with operators at least as strong as its own.
using BindingPower = int;
inline constexpr BindingPower kWholeExpression = 0;
inline constexpr BindingPower kUpToConversion = 2;  // up to "in", "to" and "as"
inline constexpr BindingPower kPhraseOperand = 6;   // an operand inside a sentence: up to "at" too
inline constexpr BindingPower kTerm = 12;           // of a sum
inline constexpr BindingPower kProduct = 13;
inline constexpr BindingPower kRateOperand = 14;  // of "5% per year" the percentage
inline constexpr BindingPower kExponent = 16;
inline constexpr BindingPower kPower = 17;

// parse_expression.cc

/// The whole line. May try twice; then the context is the second attempt's.
CalcResult parse_expression(ParserContext& context);
/// One expression, within the limits on nesting and complexity.
CalcResult parse_expression_bp(ParserContext& context, BindingPower min_power);
/// As above, with a first operand that was read before: operators at the position apply to it.
CalcResult continue_expression(ParserContext& context, CalcValue first, BindingPower min_power);

// statement.cc: whole sentences that must be known before an expression is read

CalcResult parse_statement(ParserContext& context);

// inflation.cc: "what was $100 worth in 1990"

Reading<CalcValue> parse_inflation_phrase(ParserContext& context);

// substances.cc: "molar mass of H2O", "1 cup of flour in grams"

Reading<CalcValue> parse_substance_phrase(ParserContext& context);

// phrase_rules.cc

/// The lower-case texts at the position, four at most, up to the first token without one.
using LookAhead = std::span<const std::string_view>;
/// The rule knows the sentence but has no value for it: no other rule is tried.
struct Stop {};
using RuleOutcome = Reading<std::variant<CalcValue, Stop>>;

Reading<CalcValue> try_phrase_rules(ParserContext& context);
/// On "in", "to" or "as": the value in what follows.
CalcResult convert_by_word(ParserContext& context, const CalcValue& value);
/// Any "in", "to" and "as" that follow; one that fails is left unread.
CalcValue apply_trailing_conversions(ParserContext& context, CalcValue value);
CalcResult continue_after_rule_value(ParserContext& context, CalcValue value);

// phrases/: the special sentences, each rule in a file of its name

RuleOutcome rule_exchange_rate(ParserContext& context, LookAhead words);
RuleOutcome rule_periods(ParserContext& context, LookAhead words);
RuleOutcome rule_frames(ParserContext& context, LookAhead words);
RuleOutcome rule_characters(ParserContext& context, LookAhead words);
RuleOutcome rule_introductions(ParserContext& context, LookAhead words);
RuleOutcome rule_relative_time(ParserContext& context, LookAhead words);
RuleOutcome rule_difference_between(ParserContext& context, LookAhead words);
RuleOutcome rule_what_percent(ParserContext& context, LookAhead words);
RuleOutcome rule_halfway_between(ParserContext& context, LookAhead words);
RuleOutcome rule_week_and_weekday(ParserContext& context, LookAhead words);
RuleOutcome rule_loan_and_investment(ParserContext& context, LookAhead words);
RuleOutcome rule_time_needed(ParserContext& context, LookAhead words);
RuleOutcome rule_screen_and_tyre(ParserContext& context, LookAhead words);
RuleOutcome rule_geography(ParserContext& context, LookAhead words);
RuleOutcome rule_numbers(ParserContext& context, LookAhead words);

// phrases/frames.cc
/// The interval in either direction, at the rate of the start.
Result<Frametime> frames_between(const Frametime& start, const Frametime& end);

// phrases/time_needed.cc
/// The time that a transfer of this size takes at this rate; `not_mine` for other values.
Reading<CalcValue> transfer_time_from_size_and_rate(ParserContext& context, const CalcValue& size,
                                                    const CalcValue& rate, std::uint32_t at_token);

// primary.cc

CalcResult parse_primary(ParserContext& context);
/// From behind a "(" to the ")".
CalcResult parse_rest_of_bracket(ParserContext& context);
/// What follows a currency's sign or name: a number, or a conversion of one unit.
Reading<CalcValue> parse_amount_in_currency(ParserContext& context, std::string_view code);

// clock_time.cc: "9:30", "5:30 / km"

CalcResult parse_clock_time(ParserContext& context, const token::ClockTime& time);
/// On "am" or "pm": the time on a twelve-hour clock, today or on the date that follows.
Reading<CalcValue> parse_half_of_day(ParserContext& context, std::int64_t seconds);

// named_operand.cc: operands that begin with a word; aggregate.cc: "sum of 1, 2 and 3"

CalcResult parse_named_operand(ParserContext& context);
/// "pi" and its like.
bool is_constant_word(std::string_view lower_case_word);
Reading<CalcValue> parse_aggregate(ParserContext& context);

// time_range.cc: "9:00 to 17:30"

struct TimeRangeEnd {
  bool now = false;
  std::int64_t seconds = 0;  // after midnight, unless it is now
};
/// The position after the range that starts here, if one does. Reads nothing.
std::optional<std::uint32_t> scan_time_range(ParserContext& context);
/// Whether a range without blanks starts here: "9:15-17:45".
bool hyphenated_range_follows(const ParserContext& context);
std::optional<CalcValue> parse_time_range(ParserContext& context, std::optional<UnitRow> unit);
std::optional<CalcValue> build_time_range_value(ParserContext& context, TimeRangeEnd start,
                                                TimeRangeEnd end, std::optional<UnitRow> unit);

// operators.cc

/// One operand, or `first`, and every operator after it that binds strongly enough. Only for
/// parse_expression.cc, which keeps the limits.
CalcResult parse_operators(ParserContext& context, BindingPower min_power, CalcValue* first);
/// "100 km / 50 km/h", "300 km * 18 kWh/100km": the unit after a right operand belongs to it.
CalcResult with_following_unit(ParserContext& context, const CalcValue& left, CalcValue right);
/// The value for each of a unit that was read: "30 km/h". "$60k/year/month" is the same price for
/// another time.
CalcResult value_per_unit(ParserContext& context, const CalcValue& value, UnitRow unit);

// apply_operator.cc

/// An operator of arithmetic; "today + 1 month 2 days" moves the date by calendar parts.
CalcResult apply_arithmetic_operator(ParserContext& context, BinaryOperator op,
                                     const CalcValue& left, const CalcValue& right);
/// A date, or a clock time as a time of today.
std::optional<DateValue> date_or_clock_time(const ParserContext& context, const CalcValue& value);
/// The path that most operators share: notes, comparison chains, dates, then the evaluator.
CalcResult apply_shared_operator(ParserContext& context, BinaryOperator op, const CalcValue& left,
                                 const CalcValue& right, std::optional<CalcValue>& last_compared);

// operator_words.cc: words that continue an expression

/// What a word after a value does: a new value, the end of the expression, or nothing, so that the
/// next step is asked.
enum class WordStep : std::uint8_t { Pass, Stop };
using WordOutcome = Result<std::variant<CalcValue, WordStep>>;
inline bool passes(const WordOutcome& outcome) {
  const WordStep* step = outcome ? std::get_if<WordStep>(&*outcome) : nullptr;
  return step != nullptr && *step == WordStep::Pass;
}

struct WordOperand {
  const CalcValue& left;
  std::string_view word;  // in lower case
  BindingPower min_power = 0;
  std::uint32_t loop_operations = 0;        // the operation count at the start of the loop
  std::optional<CalcValue>& last_compared;  // right side of the last comparison: 1 < 2 < 3

  template <class Kind>
  const Kind* left_as() const {
    return std::get_if<Kind>(&left);
  }
};
/// Every word step in its order.
WordOutcome apply_operator_word(ParserContext& context, const WordOperand& operand);
/// "divided by", "multiplied by", "raised to".
std::optional<BinaryOperator> operator_word_at(const ParserContext& context, std::uint32_t offset);
/// "plus", "mod" and the like, which stand for a sign.
bool is_operator_word(std::string_view word);

// adjacent_operands.cc: "10 USD 5 EUR", "tomorrow 9:30"

/// What the value makes of the tokens after it, where no operator stands between. Not for numbers.
WordOutcome apply_adjacent_operand(ParserContext& context, const CalcValue& left,
                                   BindingPower min_power);

// arithmetic_words.cc

/// The rows for arithmetic, in the first and second stage of that order; "at" also serves "@".
WordOutcome apply_early_arithmetic_word(ParserContext& context, const WordOperand& operand);
WordOutcome apply_late_arithmetic_word(ParserContext& context, const WordOperand& operand);
WordOutcome apply_at_word(ParserContext& context, const WordOperand& operand);
/// A percentage or a part of one: "1/4 of 80" takes so much, "3 of 4" asks for the share.
bool is_share(const CalcValue& value);
/// 20 % of 80 is 16: the value times a number, percentage, multiplier or fraction.
CalcResult factor_of_value(const CalcValue& factor, const CalcValue& value);

// money_words.cc

/// The rows for percentages and money, in the first and second stage of that order.
WordOutcome apply_money_word(ParserContext& context, const WordOperand& operand);
WordOutcome apply_percentage_filler(ParserContext& context, const WordOperand& operand);
WordOutcome apply_late_money_word(ParserContext& context, const WordOperand& operand);
/// What stands after an operator. There a share is one of what follows it, "5 + 20% of 80" and
/// "100 - 1/4 of 80", unless the left side is a percentage.
CalcResult parse_right_operand(ParserContext& context, const CalcValue& left, BindingPower power);

// money_names.cc

/// As currency_code_from_text. "dollars", "pesos" and "rupees" are those of the place, unless these
/// are converted to or from others: "100 aud in dollars".
std::optional<std::string> currency_named(const ParserContext& context, std::string_view name);
/// The currency of an amount whose sign, in front or behind, stands for this code. In "$5 CAD" the
/// word at the position tells which dollars; it is read then.
std::string currency_of_amount(ParserContext& context, const Token& sign, std::string_view code);
/// The currency of the cents before the position. Where the money of the place has none, they are
/// those of what is converted, "50 cents in eur", or else American.
std::string currency_of_minor_unit(const ParserContext& context, const MinorCurrencyUnit& unit);
/// "100 usd to kgs"; in "150 lbs to kgs" they are kilograms.
bool is_converted_som(const ParserContext& context, std::string_view name);

// date_words.cc

/// The rows for dates, times and zones.
WordOutcome apply_date_word(ParserContext& context, const WordOperand& operand);
WordOutcome apply_zone_after_time(ParserContext& context, const WordOperand& operand);
/// "in Tokyo" or "to PST" after a zone. Nothing is read unless a zone follows.
std::optional<ZoneSpec> parse_target_zone(ParserContext& context);

// prefix.cc: signs before an operand

CalcResult parse_prefix_operand(ParserContext& context);

// number_words.cc, number_suffix.cc: what spells or follows a number

/// "twenty-one thousand".
Reading<Decimal> parse_number_words(ParserContext& context);
/// Whether nothing follows that could belong to a number: no word or currency, nor a fraction of
/// one.
bool number_stands_alone(const ParserContext& context);
/// "k", "million": the number times what follows; the number itself when nothing does.
Result<Decimal> magnitude_word(ParserContext& context, const Decimal& number);
/// As above, and the fractions that may directly follow a number.
Result<Decimal> parse_number_suffix(ParserContext& context, const Decimal& number);
/// The number with the unit after it, or as it is.
CalcResult parse_unit_after_number(ParserContext& context, const Decimal& number);
/// "/ 4 cups" after a number.
Reading<CalcValue> parse_fraction_with_unit(ParserContext& context, const Decimal& numerator);
/// Money, or money per unit when "per", "a" or "/" and a unit follow.
CalcValue parse_per_unit_suffix(ParserContext& context, const Decimal& amount,
                                std::string_view currency);

// token_steps.cc: small steps over tokens that many readers share

bool eat_at_sign(ParserContext& context);
/// Steps over "the" before one of the words.
void skip_article_the(ParserContext& context, std::span<const std::string_view> before);
/// A number, an amount or a bracket directly after another operand, with a space between: "1 2 3".
bool operand_follows(const ParserContext& context);
/// "+", "-", "plus" or "minus" at the position.
bool peek_arithmetic_continuation(const ParserContext& context);
/// "×", "x", "times" or "multiplied".
bool peek_multiplication(const ParserContext& context);
Result<void> expect_close_bracket(ParserContext& context);
/// Whether "(" at the offset holds a "," at its own depth.
bool bracket_has_comma(const ParserContext& context, std::uint32_t offset);
/// The step over "ms" and its longer spellings after "unix".
bool parse_milliseconds_word(ParserContext& context);
/// The tokens from the position on, up to the end of the line or bracket.
std::uint32_t count_tokens_ahead(const ParserContext& context);
/// Whether the word is one of them.
bool word_ahead(const ParserContext& context, std::string_view word);
/// "in", "to" or "as".
bool is_conversion_word(std::string_view lower_case_word);
void annotate_converter_word(ParserContext& context, std::uint32_t token, std::string_view word);
/// "%", "percent" or "percentage".
bool peek_percent_word(const ParserContext& context, std::uint32_t offset);
bool eat_percent_word(ParserContext& context);

// units.cc: unit expressions after numbers

Reading<CalcValue> parse_unit_word(ParserContext& context, const Decimal& number);
std::optional<UnitRow> unit_at_position(ParserContext& context);
bool unit_follows(const ParserContext& context, std::uint32_t most_words);
/// One of the unit, to the power that may follow: "s^2".
CalcResult quantity_of_unit(ParserContext& context, UnitRow unit);
/// Whether an operand ends before the token: at an operator, ")", "," or a comparison.
bool operand_ends_before(const ParserContext& context, std::uint32_t offset);
/// "s²" and "s³", where the catalogue has no such unit.
std::optional<UnitFactor> superscript_unit_at(const ParserContext& context);
Reading<CalcValue> parse_superscript_unit(ParserContext& context, const Decimal& number);
/// "^-1" or "⁻¹", where it is whole and fits a factor of a unit.
std::optional<std::int8_t> parse_unit_exponent(ParserContext& context);
/// After a quantity, a whole exponent without spaces, which belongs to the unit: "10 s^-1".
Reading<CalcValue> parse_exponent_of_unit(ParserContext& context, const Quantity& quantity);
/// One of the letters C, F, K, c and f: a temperature.
std::optional<UnitRow> unit_from_word_token(const ParserContext& context);
/// "miles per gallon".
std::optional<UnitRow> parse_unit_per_unit(ParserContext& context);
CalcResult attach_unit_by_name(ParserContext& context, CalcValue value, UnitRow unit);

// compound_unit.cc: "5 ft 3 in", "2 h 30 min"

/// "1/2" after a whole number: 3 1/2.
Reading<Decimal> parse_unit_fraction(ParserContext& context, const Decimal& whole);
/// As above, also with a hyphen, which is a minus where no unit follows: 3-1/2.
Reading<Decimal> parse_mixed_number(ParserContext& context, const Decimal& whole);
/// "5 ft 3 in", "2 h 30 min": adds the parts that follow. `minutes`: the first unit was a lone "m",
/// which is minutes when a duration follows.
CalcResult parse_compound_unit(ParserContext& context, CalcValue first, bool minutes);
/// A duration that was written as "1 h 30 min" in its first unit: as 1.5 hours.
CalcResult in_written_unit(const ParserContext& context, CalcValue value);

// functions.cc: "sqrt 2", "log2(8)", "round(x, 2)"

Reading<CalcValue> evaluate_function_call(ParserContext& context, std::string_view name);

// color_functions.cc: "mix red with blue", "hue of cyan"

Reading<CalcValue> evaluate_color_function(ParserContext& context, std::string_view name);
/// "at 50%", "with 50% opacity" after a colour.
Reading<Color> parse_color_alpha_suffix(ParserContext& context, const Color& color);

// conversions/clause.cc: what follows "in", "to" and "as"

/// `word` is "in", "to" or "as", or empty when none was written.
CalcResult parse_conversion_clause(ParserContext& context, const CalcValue& value,
                                   std::string_view word);
/// As above, where the word asks for it.
CalcResult parse_requested_conversion(ParserContext& context, const CalcValue& value,
                                      std::string_view word);
CalcResult convert_to_minor_currency(ParserContext& context, const CalcValue& value,
                                     const MinorCurrencyUnit& unit);
void note_conversion(ParserContext& context, const CalcValue& source, const CalcValue& converted);

// conversions/conversion_word.cc: "in", "to" and "as" in the operator loop

CalcResult parse_word_operand(ParserContext& context, const WordOperand& operand);

// conversions/shares.cc: how much one value is of others

/// The percentage that a value is "of", "on", "off", "with" or "after" the operands that follow.
CalcResult apply_chained_percentages(ParserContext& context, const CalcValue& value,
                                     std::string_view word);
/// After "multiple": the value as a multiple "of", "on" or "off" what follows, or as it is.
CalcResult parse_multiple(ParserContext& context, const CalcValue& value);
/// 20 is 25 % "of" 80 and 75 % "off" it, 120 is 50 % "on" 80.
CalcResult percentage_between(const Decimal& a, const Decimal& b, std::string_view word);
CalcResult multiplier_between(const Decimal& a, const Decimal& b, std::string_view word);

// conversions/intervals.cc

/// The duration divided by a number. In hours when a unit of several parts was written.
Reading<CalcValue> divide_duration(const ParserContext& context, const Decimal& seconds,
                                   const CalcValue& divisor);

// conversions/ratios.cc

/// On the word before "what power is": "2 to what power is 8".
Reading<CalcValue> parse_power_question(ParserContext& context, const CalcValue& base);
/// On "to": whether it goes on as in "to the power of 3" or "to the 3rd".
bool power_follows(const ParserContext& context);

// conversions/formats.cc: "hex", "fraction", "unix", "nearest half"

/// In the format that the next words name, else in the unit or currency.
CalcResult apply_output_format(ParserContext& context, const CalcValue& value,
                               std::string_view word);

// conversions/targets.cc: units and currencies as targets

CalcResult convert_to_target(ParserContext& context, const CalcValue& value, std::string_view word);

// conversions/named_target.cc

CalcResult convert_value_to_currency(ParserContext& context, const CalcValue& value,
                                     std::string_view code);

// conversions/unit_names.cc: the units of targets

/// "km / h", "minutes per mile".
std::optional<UnitQuotient> parse_unit_pair(ParserContext& context);
struct UnitName {
  UnitRow unit;
  std::uint32_t words;
};
std::optional<UnitName> longest_unit_name_at(const ParserContext& context, std::uint32_t fewest,
                                             std::uint32_t most);
/// A unit, a currency by code, or cents and their like.
struct NamedUnit {
  std::variant<UnitRow, std::string, MinorCurrencyUnit> unit;
  std::uint32_t words;
};
/// A single word with small letters is a unit first ("cad"), other texts a currency first ("CAD").
std::optional<NamedUnit> longest_unit_or_currency_at(const ParserContext& context);
/// "/ km", "per kilometer", "perkm".
std::optional<UnitRow> per_unit_suffix(ParserContext& context);
/// The same rate for another unit: 90 km an hour are 1.5 km a minute.
CalcResult expand_rate_unit(const CalcValue& value, UnitRow per);

// conversions/rounding.cc

struct RoundingTarget {
  Decimal step;
  std::optional<std::int64_t> denominator;  // present when the step is 1/denominator
};
Result<RoundingTarget> parse_rounding_target(ParserContext& context);
CalcResult round_to_target(const CalcValue& value, const RoundingTarget& target, RoundingMode mode);
/// "2 dp", "2 decimal places": how many decimals are kept. `alone`: the words may be missing.
/// `purpose` is for the error.
Reading<std::uint32_t> parse_decimal_places(ParserContext& context, std::string_view purpose,
                                            bool alone = false);
/// "next" rounds up, "last" down.
RoundingMode rounding_mode_of_word(RoundingMode current, std::string_view word);

// percentages.cc: "20 is what % of 80"

/// After a value, on the word "is".
Reading<CalcValue> parse_percentage_phrase(ParserContext& context, const CalcValue& left);

// at_phrases.cc: "60 km at 80 km/h", "1000 after 10 years at 5%"

/// On "at" or "@".
CalcResult apply_at_phrase(ParserContext& context, CalcValue left);
/// After "after".
CalcResult parse_growth_phrase(ParserContext& context, CalcValue amount);

// dates/: dates, times and zones

// dates/date_expression.cc
Reading<CalcValue> evaluate_date_expression(ParserContext& context);
/// A date expression with the time of day that may follow it.
Reading<CalcValue> parse_date_operand(ParserContext& context);
CalcResult parse_numeric_date(ParserContext& context, const NumericDateParts& parts);
/// The date that was read; another value is `not_mine`.
Reading<DateValue> only_date(const Reading<CalcValue>& reading);
/// The date that must stand here; `phrase` is for the error.
Result<DateValue> expect_date(const Reading<CalcValue>& reading, std::string_view phrase);
/// The locale's calendar, unless the date names a Gregorian month.
void set_shown_calendar(const ParserContext& context, DateValue& date);
/// A date of another year is shown with it.
void mark_date_differs_from_today(const ParserContext& context, DateValue& date);

// dates/date_readers.cc: dates with a month, and holidays
Reading<CalcValue> parse_day_ordinal(ParserContext& context, const Decimal& number);
Reading<CalcValue> parse_the_day_ordinal(ParserContext& context);
Reading<CalcValue> parse_special_day(ParserContext& context);
Reading<CalcValue> parse_month_first_date(ParserContext& context, std::string_view word);
/// "12/25" as the whole line of a date picker, if that is a date in the order of the locale.
std::optional<Date> parse_picked_month_day(ParserContext& context);
Reading<CalcValue> parse_unix_timestamp_phrase(ParserContext& context);

// dates/relative_day.cc: "tomorrow", "next friday"
Reading<CalcValue> parse_relative_day(ParserContext& context, std::string_view word);

// dates/moved_dates.cc: dates plus durations
CalcResult apply_date_arithmetic(ParserContext& context, const DateValue& date,
                                 const CalcValue& duration, bool subtract);
/// Now as a mere date, which a duration can make a time.
DateValue this_moment(const ParserContext& context);
/// "in 3 weeks".
Reading<CalcValue> parse_in_duration_date(ParserContext& context);
/// The years, months and days with which this duration was written, if it was.
const CalendarSpan* calendar_parts(const ParserContext& context, const CalcValue& duration);

// dates/periods.cc
struct DatePeriod {
  CivilDate first;
  CivilDate last;  // part of the period
};
/// The week's first day and the day after its last.
Reading<DatePeriod> parse_week_number(ParserContext& context);
Reading<DatePeriod> parse_period_of_year(ParserContext& context);
Reading<DatePeriod> parse_named_period(ParserContext& context);
/// "the end of next month".
Reading<CalcValue> parse_period_boundary(ParserContext& context);

// dates/time_of_day.cc
/// Seconds after midnight; the context tells whether seconds were written.
std::optional<std::int64_t> parse_time_of_day(ParserContext& context);
/// On "am" or "pm": the same time in that half of the day.
std::optional<std::int64_t> eat_half_of_day(ParserContext& context, std::int64_t seconds);
Result<DateValue> today_at_time_of_day(const ParserContext& context, std::int64_t seconds);
/// The date at that time. Seconds are kept when `with_seconds` is set.
DateValue time_of_day_on_date(bool with_seconds, std::int64_t seconds, DateValue date);

// dates/zones.cc
/// The seconds of a time zone's offset, "05:30" or "0530". With a unit it is an amount.
std::optional<std::int64_t> hours_and_minutes_at(const ParserContext& context, std::uint32_t token);
/// `explicit_zone`: a word such as "in" came first, so that a zone must follow. Leaves the place in
/// the notes.
std::optional<ZoneSpec> parse_time_zone_spec(ParserContext& context, bool explicit_zone);
std::optional<ZoneReference> parse_time_zone_name(ParserContext& context, bool explicit_zone);
Result<DateValue> rezone_date_value(const DateValue& date, const ZoneSpec& written_in,
                                    const std::optional<ZoneSpec>& shown_in, const Clock& clock);

// dates/clock_questions.cc: "time in Tokyo", "date now"
RuleOutcome rule_time_at_place(ParserContext& context, LookAhead words);

// dates/zone_words.cc
/// "in Tokyo time".
std::optional<ZoneSpec> parse_in_time_zone(ParserContext& context);
/// Whether a zone may follow; `explicit_zone` as for parse_time_zone_spec.
bool is_zone_word(ParserContext& context, bool explicit_zone);
/// On "time difference", "difference" or "diff": the hours between two zones.
CalcResult time_difference(ParserContext& context, std::uint32_t words_to_skip);

// dates/date_steps.cc: dates in the operator loop
Reading<CalcValue> apply_in_duration_unit(ParserContext& context, BinaryOperator op,
                                          const CalcValue& left, const CalcValue& right);
void note_additive_operands(ParserContext& context, const CalcValue& left, const CalcValue& right,
                            bool subtract);
/// "at 5pm" after a date.
std::optional<CalcValue> parse_at_suffix(ParserContext& context, const CalcValue& left);
Reading<CalcValue> parse_date_word_operand(ParserContext& context);

// dates/intervals.cc: ranges of dates and what lies between them
struct DateRangeEnd {
  DateValue end;
  bool inclusive = false;  // "through" rather than "to"
};
std::optional<DateRangeEnd> parse_date_range_to(ParserContext& context, const DateValue& start);
/// The second date of a range, read by `read`. A holiday without a year is the first one from the
/// start on: "dec 1 to christmas".
Reading<CalcValue> parse_range_end(ParserContext& context, const DateValue& start,
                                   Reading<CalcValue> (*read)(ParserContext&));
/// The span from start to end; `add_day` counts the last day too. Notes how to show it.
CalcResult date_difference(ParserContext& context, const DateValue& start, const DateValue& end,
                           bool add_day);
/// The time from one date to the other, or the work days when "in workdays" follows. `inclusive`:
/// the last day counts.
CalcResult date_range_length(ParserContext& context, const DateValue& first, const DateValue& last,
                             bool inclusive);
void record_calendar_difference(ParserContext& context, const DateValue& end,
                                const DateValue& start);

// dates/interval_phrases.cc: "workdays in March", "days until Christmas"
Reading<CalcValue> parse_interval_phrase(ParserContext& context, LookAhead words);

// dates/countdowns.cc: "time until friday 5pm"
Reading<CalcValue> parse_countdown_phrase(ParserContext& context, LookAhead words);
void note_countdown_target(ParserContext& context, UnitRef unit, DateValue target, TimeOfDay time);

// dates/calendar_phrases.cc: work hours, sun and moon, progress of a period
RuleOutcome rule_daylight_of_place(ParserContext& context, LookAhead words);
RuleOutcome rule_calendar(ParserContext& context, LookAhead words);
/// How much of the present "day", "week", "month" or "year" is over.
CalcResult elapsed_part(const ParserContext& context, std::string_view period);

}  // namespace calculator
