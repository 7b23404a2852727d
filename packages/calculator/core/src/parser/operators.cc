// The operator loop. It evaluates while it reads: each operator is applied at once, and its result
// is the left operand of the next.
#include <algorithm>

#include "parser/parser.h"
#include "units/unit_literal.h"
#include "units/unit_products.h"

namespace calculator {
namespace {

/// An operator goes on with an expression whose least power is at most `left`, and reads its right
/// operand with `right`: one more than `left` groups to the left, one less to the right.
struct InfixOperator {
  Symbol symbol;
  BinaryOperator op;
  BindingPower left;
  BindingPower right;
};

// Powers rise from comparisons (5) over bits, shifts, sums and products to powers (17). In "2 + 3
// * 4" the plus reads with 12, and 13 is enough to go on, so the product is made first. In "2 - 3
// - 4" the second minus has only 11 and waits, which gives (2 - 3) - 4. "2^3^2" reads with 16, so
// it is 2^9. "&" and "|" share one level and group from the left.
constexpr InfixOperator kInfixOperators[] = {
    {Symbol::Plus, BinaryOperator::Add, 11, 12},
    {Symbol::Minus, BinaryOperator::Subtract, 11, 12},
    {Symbol::Multiply, BinaryOperator::Multiply, 13, 14},
    {Symbol::Slash, BinaryOperator::Divide, 13, 14},
    {Symbol::Percent, BinaryOperator::Modulo, 13, 14},
    {Symbol::Power, BinaryOperator::Power, 17, 16},
    {Symbol::Ampersand, BinaryOperator::BitAnd, 7, 8},
    {Symbol::Pipe, BinaryOperator::BitOr, 7, 8},
    {Symbol::ShiftLeft, BinaryOperator::ShiftLeft, 9, 10},
    {Symbol::ShiftRight, BinaryOperator::ShiftRight, 9, 10},
    {Symbol::Less, BinaryOperator::Less, 5, 6},
    {Symbol::Greater, BinaryOperator::Greater, 5, 6},
    {Symbol::LessEqual, BinaryOperator::LessOrEqual, 5, 6},
    {Symbol::GreaterEqual, BinaryOperator::GreaterOrEqual, 5, 6},
    {Symbol::EqualEqual, BinaryOperator::Equal, 5, 6},
    {Symbol::NotEqual, BinaryOperator::NotEqual, 5, 6},
};

/// One run of the loop: the value of everything read so far, and what its steps need to know.
struct Loop {
  ParserContext& context;
  BindingPower min_power;
  // The operation count from before the first operand was read. A different count later means that
  // something was calculated in this run, even inside that operand.
  std::uint32_t start_operations;
  // Refers to the value inside the result of parse_operators, so what is stored here is what the
  // run returns.
  CalcValue& left;
  std::optional<CalcValue> last_compared = std::nullopt;

  template <class Kind>
  const Kind* left_as() const {
    return std::get_if<Kind>(&left);
  }
  WordOperand word_operand() {
    return {left, context.token_source_text(), min_power, start_operations, last_compared};
  }
};

// Infix operators

/// The user is still typing: an operator at the end is dropped. A clock time or a colour is not
/// shown as if it were the result.
CalcResult drop_last_operator(Loop& loop) {
  // In "2 + 3 *" it is the inner run, holding the 3, that drops the "*"; the outer one then still
  // makes 5. Where the input may not go on, the missing operand is an error.
  if (!loop.context.may_go_on()) return error_unrecognized("end of input");
  const auto* span = loop.left_as<Timespan>();
  const auto* date = loop.left_as<Date>();
  if ((span != nullptr && span->clock) || (date != nullptr && date->date.time_if_today)) {
    return error_unrecognized("incomplete clock arithmetic");
  }
  if (loop.left_as<Color>() != nullptr) return error_unrecognized("color arithmetic");
  // The operator is still stepped over and counted, though nothing is calculated.
  ++loop.context.position;
  ++loop.context.operation_count;
  return std::move(loop.left);
}

bool is_clock_time(const CalcValue& value) {
  const auto* span = std::get_if<Timespan>(&value);
  return span != nullptr && span->clock;
}

/// Hours worked less the break are no time of day: "17:30 - 9:00 - 30 min", "17:30 - 9:00 - 1".
CalcResult add_to_sum_of_times(Loop& loop, BinaryOperator op, CalcValue right) {
  const auto* hours = std::get_if<Number>(&right);
  // A bare number is taken as hours: 17:30 - 9:00 is 8:30, and "- 1" leaves 7 hours 30 minutes.
  if (hours != nullptr) right = Quantity{hours->value, {"hours"_unit}};
  // Only the seconds are carried over, so the sum no longer enters the calculation as a clock
  // time. The left value must be a Timespan, which apply_infix has checked.
  return apply_binary_operator(op, Timespan{std::get<Timespan>(loop.left).seconds}, right,
                               loop.context.config());
}

CalcResult apply_infix(Loop& loop, const InfixOperator& row) {
  ParserContext& context = loop.context;
  const bool division = row.op == BinaryOperator::Divide;
  const bool additive = row.op == BinaryOperator::Add || row.op == BinaryOperator::Subtract;
  // Tried first, while the position is still on the slash, which parse_fraction_with_unit expects.
  if (const auto* number = loop.left_as<Number>(); division && number != nullptr) {
    if (auto value = TRY(parse_fraction_with_unit(context, number->value))) {
      return *std::move(value);
    }
  }
  if (context.is_last()) return drop_last_operator(loop);
  // Has to be worked out before the count goes up below, or the first operator after a clock time
  // would already look like a sum of times.
  const bool left_is_sum_of_times =
      additive && is_clock_time(loop.left) && context.operation_count != loop.start_operations;

  const std::uint32_t implicit_units = context.implicit_unit_count;
  // Also taken before the count goes up: it asks whether a unit was implied and nothing has been
  // calculated since.
  const bool left_is_bare_unit = implicit_units != 0 && context.operation_count == 0;
  if (row.symbol == Symbol::Percent) {
    context.annotate_token(context.position, "operator", "modOperator");
  }
  ++context.position;
  ++context.operation_count;

  if (division && (loop.left_as<Quantity>() || loop.left_as<TextUnitRate>())) {
    // A unit directly behind the slash, as in "120 km/h", has no number that parse_right_operand
    // could start with.
    if (const auto unit = unit_at_position(context)) {
      return value_per_unit(context, loop.left, *unit);
    }
  }
  CalcResult right = parse_right_operand(context, loop.left, row.right);
  if (!right) return right;
  // The count of implicit units from before the right operand shows whether that operand added
  // one. Only sums refuse such operands; products and quotients accept them.
  if (additive && (left_is_bare_unit || context.implicit_unit_count > implicit_units)) {
    return error_unrecognized("implicit unit operand");
  }
  if (division && !loop.left_as<Timespan>() && !loop.left_as<Laptime>()) {
    right = in_written_unit(context, *std::move(right));
    if (!right) return right;
  }
  // If the right side is a clock time too, the ordinary operator below applies.
  if (left_is_sum_of_times && !is_clock_time(*right)) {
    return add_to_sum_of_times(loop, row.op, *std::move(right));
  }
  return apply_shared_operator(context, row.op, loop.left, *right, loop.last_compared);
}

// Other tokens after a value

/// "5²".
WordOutcome raise_to_superscript(Loop& loop, std::int64_t exponent) {
  // A superscript apart from its value, or one that binds too weakly for this run, is left unread.
  if (!loop.context.peek()->glued || loop.min_power > kPower) return WordStep::Stop;
  ++loop.context.position;
  ++loop.context.operation_count;
  return apply_binary_operator(BinaryOperator::Power, loop.left, Number{exponent},
                               loop.context.config());
}

/// "2×" and "2× speed".
std::optional<Multiplier> read_as_multiplier(Loop& loop) {
  ParserContext& context = loop.context;
  const auto* number = loop.left_as<Number>();
  if (number == nullptr || !context.peek()->glued) return std::nullopt;
  const bool speed = context.peek_word_is(1, "speed");
  // "2× 3" remains a product. Only the end of the input or the word "speed" makes a multiplier,
  // and since apply_symbol asks here first, a final "2×" is not dropped as an unfinished product.
  if (!speed && !context.is_last()) return std::nullopt;
  ++context.position;
  if (speed) context.annotate_token(context.position++, "wordComment");
  return Multiplier{number->value};
}

/// "2(3 + 4)". The bracket is the right operand.
WordOutcome multiply_by_bracket(Loop& loop) {
  // When the run reads something that binds more tightly than a product, the bracket waits:
  // "2^2(3)" is 4 times 3, not 2 to the 6th.
  if (loop.min_power > kProduct) return WordStep::Stop;
  const CalcValue right = TRY(parse_expression_bp(loop.context, kProduct + 1));
  return apply_binary_operator(BinaryOperator::Multiply, loop.left, right, loop.context.config());
}

/// "7 % 3" and "7 % (3)", but "10% (3)" is a tenth of three.
bool percent_is_modulo(const ParserContext& context) {
  // The glue of the sign matters only before a bracket: "7% 3" is a modulo just like "7 % 3".
  return context.peek_as<token::Number>(1) != nullptr ||
         context.peek_as<BasedInteger>(1) != nullptr ||
         (context.peek_is(Symbol::OpenParen, 1) && !context.peek()->glued);
}

WordOutcome make_percentage(Loop& loop) {
  ++loop.context.position;
  // A second sign changes nothing: "5%%" is still 5%.
  if (loop.left_as<Percentage>() != nullptr) return std::move(loop.left);
  return percent_of_value(loop.left);
}

/// "5‰" and "5‱".
WordOutcome make_per_mille(Loop& loop, std::uint32_t divisor) {
  const auto* number = loop.left_as<Number>();
  const auto* flagged = loop.left_as<FlaggedDecimal>();
  // An error and not Stop, so a per mille sign after a quantity or a date fails the whole
  // expression.
  if (number == nullptr && flagged == nullptr) return error_unrecognized("per mille");
  ++loop.context.position;
  const Decimal& value = number != nullptr ? number->value : flagged->value;
  return Percentage{TRY(checked_divide(value, divisor))};
}

// There is no test of min_power, so the factorial belongs to the nearest operand: "2^3!" is 2^6 =
// 64.
WordOutcome apply_factorial(Loop& loop) {
  ParserContext& context = loop.context;
  ++context.position;
  ++context.operation_count;
  context.note_function();
  return factorial(loop.left);
}

/// The marks of feet and inches.
WordOutcome attach_prime(Loop& loop) {
  ParserContext& context = loop.context;
  // Inches end the length. Only after feet are further parts looked for.
  if (context.eat(Symbol::DoublePrime)) {
    return attach_unit_by_name(context, std::move(loop.left), "inches"_unit);
  }
  ++context.position;
  CalcValue feet = TRY(attach_unit_by_name(context, std::move(loop.left), "feet"_unit));
  // "5′-6″" is one length, "20′-5′6″" a difference.
  if (context.peek_is(Symbol::Minus) && context.peek()->glued &&
      !context.peek_is(Symbol::Prime, 2)) {
    // The minus is skipped on trial, so "5′-6″" becomes 5 feet 6 inches. The reading is kept only
    // if the last token consumed is the mark of inches; otherwise the minus is unread again and
    // the loop subtracts.
    Attempt attempt(context);
    ++context.position;
    const CalcResult length = parse_compound_unit(context, feet, false);
    const bool inches = context.tokens()[context.position - 1].is(Symbol::DoublePrime);
    if (length && inches) return attempt.keep(*length);
  }
  return parse_compound_unit(context, std::move(feet), false);
}

WordOutcome apply_symbol(Loop& loop, Symbol symbol) {
  // The special meanings go before the table of infix operators. Percent and multiply leave the
  // switch with break when they turn out to be ordinary operators.
  switch (symbol) {
    case Symbol::OpenParen:
      return multiply_by_bracket(loop);
    case Symbol::Exclamation:
      return apply_factorial(loop);
    case Symbol::Prime:
    case Symbol::DoublePrime:
      return attach_prime(loop);
    case Symbol::At:
      return apply_at_word(loop.context, loop.word_operand());
    case Symbol::Equals:
      return error_unrecognized("=");
    case Symbol::Percent:
      if (!percent_is_modulo(loop.context)) return make_percentage(loop);
      break;
    case Symbol::Multiply:
      if (const auto multiplier = read_as_multiplier(loop)) return *multiplier;
      break;
    default:
      break;
  }
  const auto* row = std::ranges::find(kInfixOperators, symbol, &InfixOperator::symbol);
  // A symbol without a row, such as a closing bracket, ends the run and stays unread for the
  // caller. This test of the power covers the table only; the cases above make their own where
  // they need one.
  if (row == std::end(kInfixOperators) || loop.min_power > row->left) return WordStep::Stop;
  return apply_infix(loop, *row);
}

WordOutcome apply_token(Loop& loop) {
  ParserContext& context = loop.context;
  // There must be a token here; parse_operators asks at_end before each step.
  const Token& token = *context.peek();
  if (const auto* symbol = token.as<Symbol>()) return apply_symbol(loop, *symbol);
  if (token.as<token::Word>() != nullptr) return apply_operator_word(context, loop.word_operand());
  if (token.as<token::ProviderRecord>() != nullptr) {
    return apply_zone_after_time(context, loop.word_operand());
  }
  if (const auto* sign = token.as<token::PerMille>()) return make_per_mille(loop, sign->divisor);
  if (const auto* superscript = token.as<token::SuperscriptExponent>()) {
    return raise_to_superscript(loop, superscript->exponent);
  }
  return WordStep::Stop;
}

WordOutcome next_step(Loop& loop) {
  // After a plain number the step for adjacent operands is left out and the token decides
  // directly. Other values try it first and go on only if it passes.
  if (loop.left_as<Number>() == nullptr) {
    WordOutcome outcome = apply_adjacent_operand(loop.context, loop.left, loop.min_power);
    if (!passes(outcome)) return outcome;
  }
  return apply_token(loop);
}

bool is_measured_in(const CalcValue& value, UnitRow unit) {
  const auto* amount = std::get_if<Quantity>(&value);
  // Compares the type of unit, not the unit itself: miles are measured in kilometres in this
  // sense.
  return amount != nullptr && unit_at(amount->unit.row).type == unit_at(unit).type;
}

/// "8 hours/day". Its units would cancel out, but a product may count in them: "8 hours/day * 5
/// days".
std::optional<UnitRate> rate_of_one_type(const CalcValue& value, UnitRow per) {
  const auto* amount = std::get_if<Quantity>(&value);
  if (amount == nullptr || !is_ratio({amount->unit.row, per})) return std::nullopt;
  return UnitRate{amount->value, amount->unit, {per}};
}

}  // namespace

// Returns the right operand unchanged unless the text behind it clearly belongs to it. Until keep
// is called each return also gives back the "per", slash, number and unit that were read on trial.
CalcResult with_following_unit(ParserContext& context, const CalcValue& left, CalcValue right) {
  const auto* amount = std::get_if<Quantity>(&right);
  if (amount == nullptr) return right;
  Attempt attempt(context);
  const bool per = context.eat_word("per");
  if (!per && !context.eat(Symbol::Slash)) return right;
  const auto* count = context.peek_as<token::Number>();
  // After a slash the number must be glued, as in "/100km"; after "per" it may stand apart.
  if (count != nullptr && !per && !context.peek()->glued) return right;
  if (count != nullptr) ++context.position;
  const std::optional<UnitRow> unit = unit_at_position(context);
  // A unit that carries a power is left to the ordinary division.
  if (!unit || context.peek_is(Symbol::Power)) return right;
  const auto rate = rate_of_one_type(right, *unit);
  // "18 kWh/100km" is a rate for the km or kWh before it, but "600km/2h/3l" divides twice.
  const bool is_for_left = is_measured_in(left, amount->unit.row) || is_measured_in(left, *unit);
  // Take "18 kWh/100km" with 50 km on the left: the km match, so 18 kWh are divided by 100 km, and
  // the product comes to 9 kWh. Without a number before the unit this test doesn't apply.
  if (count != nullptr && (rate || !is_for_left)) return right;
  attempt.keep();
  if (rate) return *rate;
  // Without a number the divisor is one of the unit.
  return apply_binary_operator(BinaryOperator::Divide, right,
                               Quantity{count ? count->value : 1, {*unit}}, context.config());
}

CalcResult value_per_unit(ParserContext& context, const CalcValue& value, UnitRow unit) {
  const auto* price = std::get_if<TextUnitRate>(&value);
  // A price per unit followed by a unit of the same type is restated for that unit and not
  // divided.
  if (price != nullptr && unit_at(price->per.row).type == unit_at(unit).type) {
    return expand_rate_unit(value, unit);
  }
  // The rate is kept only if a multiplication follows. Otherwise the value is divided by one unit
  // and the types cancel: "8 hours/day" alone is a third.
  if (const auto rate = rate_of_one_type(value, unit); rate && peek_multiplication(context)) {
    return *rate;
  }
  return apply_binary_operator(BinaryOperator::Divide, value, TRY(quantity_of_unit(context, unit)),
                               context.config());
}

// Reads one operand and then applies steps until one of them stops or fails. Operators weaker than
// min_power stay unread for the run that called this one. A non-null first is an operand already
// read; it is moved from.
CalcResult parse_operators(ParserContext& context, BindingPower min_power, CalcValue* first) {
  const std::uint32_t start_operations = context.operation_count;
  const BindingPower outer_power = std::exchange(context.operand_power, min_power);
  CalcResult value = first != nullptr ? std::move(*first) : parse_prefix_operand(context);
  // operand_power holds this run's power only while the first operand is read. It is put back
  // before the test for failure, so an error can't leave it changed.
  context.operand_power = outer_power;
  if (!value) return value;

  Loop loop{context, min_power, start_operations, *value};
  // Only a date that opens the run is considered here, so this happens before the loop replaces
  // the left value.
  if (auto* date = std::get_if<Date>(&loop.left)) set_shown_calendar(context, date->date);
  while (!context.at_end()) {
    WordOutcome outcome = next_step(loop);
    if (!outcome) {
      // This replaces the value that loop.left refers to, so the loop must not be used afterwards.
      value = std::unexpected(std::move(outcome).error());
      break;
    }
    auto* result = std::get_if<CalcValue>(&*outcome);
    // An outcome without a value is a stop. The token stays unread for the caller and the value so
    // far is the result.
    if (result == nullptr) break;
    // A step that returns a value must have moved the position on, or the loop would meet the same
    // token again without end.
    loop.left = std::move(*result);
  }
  return value;
}

}  // namespace calculator
