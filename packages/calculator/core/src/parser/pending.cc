// Readers that are not written yet: each gives way to its real definition.
#pragma GCC diagnostic ignored "-Wunused-parameter"
#include "parser/parser.h"

namespace calculator {

// A weak symbol yields at link time to an ordinary definition of the same function in another
// source file; without one, this body runs. The attribute has to stay on each function here, since
// two ordinary definitions of one function don't link.
[[gnu::weak]] CalcResult parse_expression(ParserContext& context) {
  return error_unsupported("parse_expression");
}
// Parameter types are part of the linked name. A definition that takes a const context, say, would
// be another function and leave this one in place.
[[gnu::weak]] CalcResult parse_expression_bp(ParserContext& context, BindingPower min_power) {
  return error_unsupported("parse_expression_bp");
}
// The text handed to error_unsupported is the function's own name, so a rename has to change both.
[[gnu::weak]] CalcResult parse_statement(ParserContext& context) {
  return error_unsupported("parse_statement");
}
// Leaves the context alone: the position is still where the caller had it.
[[gnu::weak]] std::optional<Decimal> scan_formula_text(ParserContext& context,
                                                       bool restore_capitals) {
  return std::nullopt;
}
// Declining is not failing: not_mine says that this reading doesn't apply, and as the position
// hasn't moved, another can start from the same token.
[[gnu::weak]] Reading<CalcValue> try_phrase_rules(ParserContext& context) { return not_mine; }
// Hands the value back as it came, as for a line with no conversion behind it.
[[gnu::weak]] CalcValue apply_trailing_conversions(ParserContext& context, CalcValue value) {
  return value;
}
// Fails where apply_trailing_conversions passes its value through, so the value given here doesn't
// come back.
[[gnu::weak]] CalcResult continue_after_rule_value(ParserContext& context, CalcValue value) {
  return error_unsupported("continue_after_rule_value");
}
// The same not_mine serves for a RuleOutcome as for a Reading, and no word is consumed.
[[gnu::weak]] RuleOutcome rule_loan_and_investment(ParserContext& context, LookAhead words) {
  return not_mine;
}
// An empty optional keeps "no frequency" apart from a frequency of 0.
[[gnu::weak]] std::optional<double> compounding_frequency(std::string_view word) {
  return std::nullopt;
}
[[gnu::weak]] Result<double> parse_compounding_frequency(ParserContext& context) {
  return error_unsupported("parse_compounding_frequency");
}
[[gnu::weak]] Result<double> financial_duration_in_years(const CalcValue& value) {
  return error_unsupported("financial_duration_in_years");
}
// None of the arguments is looked at: even a rate of 0 gives the error and not the amount.
[[gnu::weak]] CalcResult compute_interest(CalcValue amount, const Decimal& rate, double years,
                                          double periods_per_year, bool subtract_principal) {
  return error_unsupported("compute_interest");
}
// The position stays put on this error too, so a caller finds the phrase unread.
[[gnu::weak]] CalcResult parse_interest_phrase(ParserContext& context, CalcValue amount,
                                               bool subtract_principal) {
  return error_unsupported("parse_interest_phrase");
}
[[gnu::weak]] Result<Quantity> parse_period_phrase(ParserContext& context) {
  return error_unsupported("parse_period_phrase");
}
// Gets the configuration and no context, so it can neither move the position nor leave a note.
[[gnu::weak]] CalcResult growth_per_period(const CalcValue& start, const CalcValue& end,
                                           const CalcValue& period, const CalcValue& duration,
                                           const CalculatorConfig& config) {
  return error_unsupported("growth_per_period");
}
// Fails for every token, a plain number included.
[[gnu::weak]] CalcResult parse_primary(ParserContext& context) {
  return error_unsupported("parse_primary");
}
[[gnu::weak]] std::optional<std::uint32_t> scan_time_range(ParserContext& context) {
  return std::nullopt;
}
// Has to agree with its neighbours: it denies a time range, and scan_time_range and
// parse_time_range return empty optionals to match.
[[gnu::weak]] bool looks_like_time_range(ParserContext& context) { return false; }
[[gnu::weak]] std::optional<CalcValue> parse_time_range(ParserContext& context,
                                                        std::optional<UnitRow> unit) {
  return std::nullopt;
}
[[gnu::weak]] std::optional<CalcValue> build_time_range_value(ParserContext& context,
                                                              TimeRangeEnd start, TimeRangeEnd end,
                                                              std::optional<UnitRow> unit) {
  return std::nullopt;
}
// Gives the error for every min_power, also for a lone operand with no operator behind it.
[[gnu::weak]] CalcResult parse_operators(ParserContext& context, BindingPower min_power) {
  return error_unsupported("parse_operators");
}
// Pass is neither a value nor an error; the context and the operand stay as they were.
[[gnu::weak]] WordOutcome apply_operator_word(ParserContext& context, const WordOperand& operand) {
  return WordStep::Pass;
}
[[gnu::weak]] WordOutcome apply_money_word(ParserContext& context, const WordOperand& operand) {
  return WordStep::Pass;
}
[[gnu::weak]] WordOutcome apply_percentage_filler(ParserContext& context,
                                                  const WordOperand& operand) {
  return WordStep::Pass;
}
// Each weak symbol is replaced on its own: a definition of one of the four word steps leaves the
// other three at Pass.
[[gnu::weak]] WordOutcome apply_late_money_word(ParserContext& context,
                                                const WordOperand& operand) {
  return WordStep::Pass;
}
// With 2 and 3 the outcome is the error, never one of the operands in place of a result.
[[gnu::weak]] CalcResult apply_shared_operator(ParserContext& context, BinaryOperator op,
                                               CalcValue left, CalcValue right) {
  return error_unsupported("apply_shared_operator");
}
[[gnu::weak]] CalcResult parse_prefix_operand(ParserContext& context) {
  return error_unsupported("parse_prefix_operand");
}
// The color is const here, so after not_mine the caller still has it unchanged.
[[gnu::weak]] Reading<Color> parse_color_alpha_suffix(ParserContext& context, const Color& color) {
  return not_mine;
}
// The const context allows a look ahead but no step: the caller has to move the position itself.
[[gnu::weak]] std::optional<BinaryOperator> operator_word_at(const ParserContext& context,
                                                             std::uint32_t offset) {
  return std::nullopt;
}
// The text is expected in lower case, which is how token_source_text delivers it.
[[gnu::weak]] bool is_phrase_word(std::string_view lower_case_word) { return false; }
[[gnu::weak]] std::optional<UnitRow> unit_at_position(ParserContext& context) {
  return std::nullopt;
}
// False for every span from fewest to most, in keeping with the empty result of unit_at_position.
[[gnu::weak]] bool unit_follows(const ParserContext& context, std::uint32_t fewest,
                                std::uint32_t most) {
  return false;
}
// The unit is already known when this is called, so it fails and doesn't report that there is no
// unit.
[[gnu::weak]] CalcResult quantity_of_unit(ParserContext& context, UnitRow unit) {
  return error_unsupported("quantity_of_unit");
}
// Adds no annotation, and with no return value the caller can't tell.
[[gnu::weak]] void annotate_converter_word(ParserContext& context, std::uint32_t token,
                                           std::string_view word) {}
[[gnu::weak]] Reading<Decimal> parse_number_words(ParserContext& context) { return not_mine; }
// An error and not the number itself, which would look as if the word had been applied to it.
[[gnu::weak]] Result<Decimal> magnitude_word(ParserContext& context, const Decimal& number) {
  return error_unsupported("magnitude_word");
}
[[gnu::weak]] Result<Decimal> parse_number_suffix(ParserContext& context, const Decimal& number) {
  return error_unsupported("parse_number_suffix");
}
[[gnu::weak]] CalcResult parse_unit_after_number(ParserContext& context, const Decimal& number) {
  return error_unsupported("parse_unit_after_number");
}
// The numerator is only borrowed, so the caller can go on with it after not_mine.
[[gnu::weak]] Reading<CalcValue> parse_fraction_with_unit(ParserContext& context,
                                                          const Decimal& numerator) {
  return not_mine;
}
// Wraps the amount in a plain Number and steps past nothing: 20 with "USD" comes back as 20
// without a currency.
[[gnu::weak]] CalcValue parse_per_unit_suffix(ParserContext& context, const Decimal& amount,
                                              std::string_view currency) {
  return Number{amount};
}
[[gnu::weak]] bool is_operator_word(std::string_view word) { return false; }
[[gnu::weak]] bool is_per_unit_word(std::string_view word, MeasurementSystem system) {
  return false;
}
[[gnu::weak]] bool parse_milliseconds_word(ParserContext& context) { return false; }
[[gnu::weak]] std::optional<AggregateWord> longest_aggregate_word(const ParserContext& context) {
  return std::nullopt;
}
// Result<void> tells only success from failure. This one fails even when ")" comes next, and
// doesn't step past it.
[[gnu::weak]] Result<void> expect_close_bracket(ParserContext& context) {
  return error_unsupported("expect_close_bracket");
}
[[gnu::weak]] CalcResult numeric_date_parts_arithmetic(const NumericDateParts& parts) {
  return error_unsupported("numeric_date_parts_arithmetic");
}
// Empty and not 0, because 0 would be a usable number of minutes.
[[gnu::weak]] std::optional<int> decimal_part_as_minutes(const Decimal& value) {
  return std::nullopt;
}
[[gnu::weak]] Reading<CalcValue> parse_unit_word(ParserContext& context, const Decimal& number) {
  return not_mine;
}
[[gnu::weak]] Reading<Decimal> parse_unit_fraction(ParserContext& context, const Decimal& whole) {
  return not_mine;
}
// Takes the first part by value: a caller that moves it in has nothing to fall back on after the
// error.
[[gnu::weak]] CalcResult parse_compound_unit(ParserContext& context, CalcValue first,
                                             bool minutes) {
  return error_unsupported("parse_compound_unit");
}
[[gnu::weak]] std::optional<UnitRow> unit_from_word_token(const ParserContext& context) {
  return std::nullopt;
}
[[gnu::weak]] std::optional<UnitRow> parse_unit_per_unit(ParserContext& context) {
  return std::nullopt;
}
[[gnu::weak]] CalcResult attach_unit_by_name(ParserContext& context, CalcValue value,
                                             UnitRow unit) {
  return error_unsupported("attach_unit_by_name");
}
[[gnu::weak]] Reading<CalcValue> evaluate_color_function(ParserContext& context,
                                                         std::string_view name) {
  return not_mine;
}
[[gnu::weak]] CalcResult parse_conversion_clause(ParserContext& context, CalcValue value,
                                                 std::string_view word) {
  return error_unsupported("parse_conversion_clause");
}
// Has the parameters of parse_conversion_clause but is a symbol of its own, so a definition of one
// doesn't serve for the other.
[[gnu::weak]] CalcResult parse_conversion_clause_nested(ParserContext& context, CalcValue value,
                                                        std::string_view word) {
  return error_unsupported("parse_conversion_clause_nested");
}
[[gnu::weak]] CalcResult apply_chained_percentages(ParserContext& context, const CalcValue& value,
                                                   std::string_view word) {
  return error_unsupported("apply_chained_percentages");
}
[[gnu::weak]] CalcResult multiplier_between(const Decimal& a, const Decimal& b,
                                            std::string_view word) {
  return error_unsupported("multiplier_between");
}
[[gnu::weak]] CalcResult convert_to_minor_currency(ParserContext& context, CalcValue value,
                                                   const MinorCurrencyUnit& unit) {
  return error_unsupported("convert_to_minor_currency");
}
// Writes no note, so edit_notes isn't called and notes shared with a checkpoint aren't cloned.
[[gnu::weak]] void note_conversion(ParserContext& context, const CalcValue& source,
                                   const CalcValue& converted) {}
[[gnu::weak]] CalcResult parse_word_operand(ParserContext& context, CalcValue left,
                                            std::string_view word, std::uint32_t expression_start) {
  return error_unsupported("parse_word_operand");
}
[[gnu::weak]] CalcResult apply_output_format(ParserContext& context, CalcValue value,
                                             std::string_view word, std::string_view format) {
  return error_unsupported("apply_output_format");
}
[[gnu::weak]] CalcResult convert_to_target(ParserContext& context, CalcValue value,
                                           std::string_view word, std::string_view target) {
  return error_unsupported("convert_to_target");
}
// Fails for every code, even when the value is already in that currency.
[[gnu::weak]] CalcResult convert_value_to_currency(ParserContext& context, CalcValue value,
                                                   std::string_view code) {
  return error_unsupported("convert_value_to_currency");
}
[[gnu::weak]] std::optional<UnitRowPair> parse_unit_pair(ParserContext& context) {
  return std::nullopt;
}
// Only looks ahead, as the const context ensures; stepping past the name is left to the caller.
[[gnu::weak]] std::optional<UnitName> longest_unit_name_at(const ParserContext& context,
                                                           std::uint32_t fewest,
                                                           std::uint32_t most) {
  return std::nullopt;
}
[[gnu::weak]] std::optional<UnitRow> per_unit_suffix(ParserContext& context) {
  return std::nullopt;
}
// Without a context there is no operation_count to raise here, so counting the operation falls to
// the caller.
[[gnu::weak]] CalcResult expand_rate_unit(CalcValue value, UnitRow target) {
  return error_unsupported("expand_rate_unit");
}
[[gnu::weak]] Result<RoundingTarget> parse_rounding_target(ParserContext& context) {
  return error_unsupported("parse_rounding_target");
}
[[gnu::weak]] CalcResult round_to_target(const CalcValue& value, const RoundingTarget& target,
                                         RoundingMode mode) {
  return error_unsupported("round_to_target");
}
// Steps past nothing. The span borrows the caller's array, so it must not be kept beyond the call.
[[gnu::weak]] void skip_article_the(ParserContext& context,
                                    std::span<const std::string_view> before) {}
// Returning the current mode and not a default lets a caller pass word after word without losing a
// mode set earlier.
[[gnu::weak]] RoundingMode rounding_mode_of_word(RoundingMode current, std::string_view word) {
  return current;
}
// False means that nothing was eaten: the position stays on the sign even where peek_at_sign is
// true.
[[gnu::weak]] bool eat_at_sign(ParserContext& context) { return false; }
[[gnu::weak]] bool bracket_has_comma(const ParserContext& context, std::uint32_t offset) {
  return false;
}
// The left value is borrowed and not consumed, so it is still whole after not_mine.
[[gnu::weak]] Reading<CalcValue> parse_percentage_phrase(ParserContext& context,
                                                         const CalcValue& left) {
  return not_mine;
}
[[gnu::weak]] CalcResult parse_growth_phrase(ParserContext& context, CalcValue amount) {
  return error_unsupported("parse_growth_phrase");
}
[[gnu::weak]] CalcResult apply_at_phrase(ParserContext& context, CalcValue left) {
  return error_unsupported("apply_at_phrase");
}
// Fails for every operator, even between two plain numbers, so neither operand can pass for a
// result.
[[gnu::weak]] CalcResult apply_arithmetic_operator(ParserContext& context, BinaryOperator op,
                                                   CalcValue left, CalcValue right) {
  return error_unsupported("apply_arithmetic_operator");
}

}  // namespace calculator
