// Functions that are written as words: "sin(30 degrees)", "√16", "log base 2 of 8", "round(x, 2)",
// "half of 10".
#include <cmath>
#include <limits>

#include "parser/parser.h"
#include "text/string_map.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

// Evaluates functions and phrases that begin with a word or a root sign. evaluate_function_call
// looks the name up in a table of forms and then tries the general forms in turn. A form answers
// with a value, an error or not_mine; the first two end the search, and not_mine must leave the
// position on the name, because the next form starts from there. Forms therefore check the words
// ahead before consuming them or work inside an Attempt. Most arguments pass through parse_call,
// which steps over the name and counts the operation.
constexpr BindingPower kBareArgument = 15;  // up to a product: sqrt 16 * 4 is 16, sqrt 2^4 is 4
constexpr BindingPower kLoneOperand = 18;   // stronger than every operator

// Arguments

CalcResult parse_argument(ParserContext& context) {
  if (context.eat(Symbol::OpenParen)) return parse_rest_of_bracket(context);
  CalcValue argument = TRY(parse_expression_bp(context, kBareArgument));
  // In "sin 2pi" the argument ends at 2. The constant belongs to it only when it touches a number,
  // so the token before it is checked as well.
  const bool glued_constant = is_constant_word(context.token_source_text()) &&
                              context.peek()->glued &&
                              context.tokens()[context.position - 1].as<token::Number>();
  if (!glued_constant) return argument;
  const CalcValue constant = TRY(parse_expression_bp(context, kBareArgument));  // "sin 2pi"
  return apply_binary_operator(BinaryOperator::Multiply, argument, constant, context.config());
}

/// On the function's name.
CalcResult parse_call(ParserContext& context, std::string_view name) {
  const std::string_view subtype = name == "√" ? "squareRootSymbol" : "";
  context.annotate_token(context.position++, "functionName", subtype);
  ++context.operation_count;
  return parse_argument(context);
}

/// As above, for functions of a number.
Result<double> parse_number_call(ParserContext& context, std::string_view name) {
  return double_for(TRY(parse_call(context, name)), name);
}

/// For forms that are given up when a number is missing.
std::optional<Decimal> operand_magnitude(ParserContext& context) {
  // An error in the operand is dropped here and counts as a missing number, so that the caller can
  // give up its form and let another one try.
  const CalcResult operand = parse_expression_bp(context, kLoneOperand);
  return operand ? value_magnitude(*operand) : std::nullopt;
}

CalcResult radians_from_f64(double value) {
  return Quantity{TRY(decimal_from_f64(value)), {"radians"_unit}};
}

// Logarithms to a base

/// "log₂ 8", "log5(125)".
Reading<CalcValue> log_of_named_base(ParserContext& context, std::string_view name) {
  const std::optional<std::uint32_t> base = parse_log_base(name);
  if (!base) return not_mine;
  const double number = TRY(parse_number_call(context, name));
  // The library functions for these bases avoid the rounding of a quotient of two logarithms.
  // Other bases use that quotient: log5(125) is ln 125 / ln 5, about 3.
  if (*base == 2) return number_from_f64(std::log2(number));
  if (*base == 10) return number_from_f64(std::log10(number));
  return number_from_f64(std::log(number) / std::log(*base));
}

/// "log base 2 of 8", "log 2 of 8", "log 8 base 2", "log of 8 to base 2".
Reading<CalcValue> log_to_base(ParserContext& context, std::string_view) {
  // Each level of "log(log(" would be read twice.
  if (!word_ahead(context, "base") && !word_ahead(context, "of")) return not_mine;
  Attempt attempt(context);
  ++context.position;
  const bool named_base = context.eat_word("base");
  if (!named_base) context.eat_word("of");
  // This is the base in "log base 2 of 8" and "log 2 of 8", but the number in "log 8 base 2". The
  // "of" behind it decides.
  const std::optional<Decimal> first = operand_magnitude(context);
  if (!first) return not_mine;
  const bool base_first = context.eat_word("of");
  if (!base_first) {
    // "with" and "to" are consumed only directly before "base", since "to" can also start a
    // conversion.
    if (context.peek_word_is(1, "base")) context.eat_any_word({"with", "to"});
    // A base that was already named needs "of" and the number, not a second base.
    if (named_base || !context.eat_word("base")) return not_mine;
  }
  const std::optional<Decimal> second = operand_magnitude(context);
  if (!second) return not_mine;
  attempt.keep();
  ++context.operation_count;
  // decimal_log_base takes the number first, so both orders of writing arrive as 8 and 2, which
  // gives 3.
  return base_first ? decimal_log_base(*second, *first) : decimal_log_base(*first, *second);
}

// Roots

/// The root of a quantity is the power with its rules for units.
CalcResult take_root(const ParserContext& context, const CalcValue& value, int degree) {
  if (std::holds_alternative<Quantity>(value) || std::holds_alternative<CompoundQuantity>(value) ||
      std::holds_alternative<TextUnitQuantity>(value)) {
    // The square root is the power 0.5. A third has no exact decimal, which is why plain numbers
    // go to cbrt below; it also accepts negative numbers, so -8 gives -2.
    const Number exponent{TRY(checked_divide(1, degree))};
    return apply_binary_operator(BinaryOperator::Power, value, exponent, context.config());
  }
  const double number = TRY(double_for(value, "root"));
  if (degree == 3) return number_from_f64(std::cbrt(number));
  const double root = std::sqrt(number);
  // The fourth root is the square root taken twice: 16, 4, 2.
  return number_from_f64(degree == 4 ? std::sqrt(root) : root);
}

/// "√16", "cbrt(8)".
template <int degree>
Reading<CalcValue> named_root(ParserContext& context, std::string_view name) {
  return take_root(context, TRY(parse_call(context, name)), degree);
}

/// "cube root of 8".
template <int degree>
Reading<CalcValue> spelled_root(ParserContext& context, std::string_view) {
  // "square" and "cube" alone are not roots, and nothing has been consumed when they are declined.
  if (!context.peek_word_is(1, "root")) return not_mine;
  context.position += 2;
  ++context.operation_count;
  context.eat_word("of");
  return take_root(context, TRY(parse_argument(context)), degree);
}

/// "root 3 of 27".
Reading<CalcValue> root_of_degree(ParserContext& context, std::string_view) {
  if (!word_ahead(context, "of")) return not_mine;  // as above
  Attempt attempt(context);
  ++context.position;
  const std::optional<Decimal> degree = operand_magnitude(context);
  // The degree comes first, so "root 3 of 27" takes 3 and then 27, and gives 3.
  if (!degree || !context.eat_word("of")) return not_mine;
  const std::optional<Decimal> number = operand_magnitude(context);
  if (!number) return not_mine;
  attempt.keep();
  ++context.operation_count;
  return decimal_nth_root(*number, *degree);
}

// Functions of one number

/// The number that an angle is in radians; others count as they stand.
Result<Decimal> radians_of(const CalcValue& value, std::string_view name) {
  const auto* angle = std::get_if<Quantity>(&value);
  if (angle == nullptr || unit_at(angle->unit.row).type != UnitType::Angle) {
    return magnitude_for(value, name);
  }
  const auto radians = convert_between_units(angle->value, angle->unit.row, "radians"_unit);
  return radians ? radians : error_out_of_range();
}

/// "sin 30", "cos(90 degrees)", which is 0 although no double is exactly a right angle. There the
/// tangent has no value.
Reading<CalcValue> trigonometric_function(ParserContext& context, std::string_view name) {
  constexpr double kNoise = 1e-14;
  constexpr double kPole = 1 / kNoise;
  const CalcValue argument = TRY(parse_call(context, name));
  const double result = lookup_math_function(name)(TRY(radians_of(argument, name)).to_double());
  // The tangent of 90 degrees comes out near 1.6e16, beyond the limit of 1e14, and is an error.
  // The cosine comes out near 6e-17, below the noise, and becomes 0.
  if (std::abs(result) > kPole) return error_out_of_range();
  return number_from_f64(std::abs(result) < kNoise ? 0 : result);
}

Reading<CalcValue> math_function(ParserContext& context, std::string_view name) {
  const MathFunction function = lookup_math_function(name);
  // The name is checked before the argument is read, so an unknown name leaves the position for
  // the next form.
  if (function == nullptr) return not_mine;
  return number_from_f64(function(TRY(parse_number_call(context, name))));
}

Reading<CalcValue> inverse_function(ParserContext& context, std::string_view name) {
  const MathFunction function = lookup_inverse_trig_function(name);
  if (function == nullptr) return not_mine;
  // The result has a unit, unlike that of math_function, so that it can be converted to degrees.
  return radians_from_f64(function(TRY(parse_number_call(context, name))));
}

// The function gets the argument as a CalcValue, without the detour over a double that
// math_function takes.
template <CalcResult (*function)(const CalcValue&)>
Reading<CalcValue> exact_function(ParserContext& context, std::string_view name) {
  return function(TRY(parse_call(context, name)));
}

// Functions of two numbers

/// From behind the bracket's "(".
struct TwoArguments {
  CalcValue first;
  CalcValue second;
};
// Consumes both expressions, the comma and the closing bracket. The second parameter is the error
// for a missing comma.
Result<TwoArguments> parse_two_arguments(ParserContext& context, std::string_view missing_comma) {
  CalcValue first = TRY(parse_expression_bp(context, kWholeExpression));
  if (!context.eat(Symbol::Comma)) return error_unrecognized(missing_comma);
  CalcValue second = TRY(parse_expression_bp(context, kWholeExpression));
  TRY(expect_close_bracket(context));
  return TwoArguments{std::move(first), std::move(second)};
}

/// "atan2(y, x)".
Reading<CalcValue> arc_tangent_of_point(ParserContext& context, std::string_view name) {
  if (!context.peek_is(Symbol::OpenParen, 1)) return not_mine;
  context.annotate_token(context.position, "functionName");
  // Past the name and the bracket, where parse_two_arguments expects to start.
  context.position += 2;
  // The height comes first, as in the C function: atan2(1, 0) is a quarter turn, about 1.5708
  // radians.
  const auto [y, x] = TRY(parse_two_arguments(context, name));
  ++context.operation_count;
  const double height = TRY(magnitude_for(y, name)).to_double();
  return radians_from_f64(std::atan2(height, TRY(magnitude_for(x, name)).to_double()));
}

/// "round(2.5)", "round(2.345, 2)", "round(1234, -2)".
Reading<CalcValue> round_to_precision(ParserContext& context, std::string_view name) {
  // One argument goes through parse_call, so "round 2.5" works without brackets, while a precision
  // needs them.
  if (!bracket_has_comma(context, 1)) {
    return round_value(TRY(parse_call(context, name)), 1, RoundingMode::Nearest);
  }
  context.annotate_token(context.position, "functionName");
  context.position += 2;
  ++context.operation_count;
  const auto [value, precision] = TRY(parse_two_arguments(context, "expected token"));
  // Only the check matters: a value without a magnitude fails here, before the precision is looked
  // at.
  TRY(magnitude_for(value, name));
  const auto* places = std::get_if<Number>(&precision);
  if (places == nullptr || !places->value.is_integer()) {
    return error_unrecognized("round precision must be an integer");
  }
  // Both bounds come before the conversion to int, which could not hold every integer that a
  // Decimal can.
  if (places->value < -Decimal::kMaxScale ||
      places->value > std::numeric_limits<std::int32_t>::max()) {
    return error_out_of_range();
  }
  const auto count = static_cast<int>(places->value.to_int128());
  // A negative precision rounds to a power of ten: for round(1234, -2) the step is 100 and the
  // result 1200. Past this line the count is not negative and can become unsigned.
  if (count < 0) return round_value(value, TRY(checked_power(10, -count)), RoundingMode::Nearest);
  return round_to_decimal_places(value, static_cast<std::uint32_t>(count), RoundingMode::Nearest);
}

/// "half of 10 km".
template <int parts>
Reading<CalcValue> fraction_of(ParserContext& context, std::string_view name) {
  if (!context.peek_word_is(1, "of")) return not_mine;
  context.position += 2;
  ++context.operation_count;
  // The operand ends before a conversion, so in "half of 10 km in miles" the 10 km are halved
  // first.
  const CalcValue whole = TRY(parse_expression_bp(context, kUpToConversion));
  // Only the magnitude is divided, 10 / 2 = 5, and put back into the value, which keeps its unit.
  return value_with_magnitude(whole, TRY(checked_divide(TRY(magnitude_for(whole, name)), parts)));
}

using Form = Reading<CalcValue> (*)(ParserContext&, std::string_view name);

struct NamedForm {
  std::string_view name;
  Form read;
};
constexpr NamedForm kNamedForms[] = {
    {"sqrt", named_root<2>},
    {"√", named_root<2>},
    {"cbrt", named_root<3>},
    {"∛", named_root<3>},
    {"∜", named_root<4>},
    {"sin", trigonometric_function},
    {"cos", trigonometric_function},
    {"tan", trigonometric_function},
    {"cot", trigonometric_function},
    {"csc", trigonometric_function},
    {"sec", trigonometric_function},
    {"round", round_to_precision},
    {"log", log_to_base},
    {"logarithm", log_to_base},
    {"abs", exact_function<abs_value>},
    {"fact", exact_function<factorial>},
    {"atan2", arc_tangent_of_point},
    {"root", root_of_degree},
    {"square", spelled_root<2>},
    {"squared", spelled_root<2>},
    {"cube", spelled_root<3>},
    {"cubed", spelled_root<3>},
    {"half", fraction_of<2>},
    {"third", fraction_of<3>},
};
/// Forms with more names, and for names whose own form is not the one that is written:
/// "log(8)".
constexpr Form kOtherForms[] = {math_function, inverse_function, log_of_named_base};

}  // namespace

Reading<CalcValue> evaluate_function_call(ParserContext& context, std::string_view name) {
  // Built on the first call and shared by later ones.
  static const RowIndex kByName(kNamedForms, &NamedForm::name);
  if (const NamedForm* named = kByName.find(name)) {
    Reading<CalcValue> value = named->read(context, name);
    // A failed reading ends the search as a value does, so the user sees the error of the form
    // that matched. Only not_mine goes on: "log(8)" is declined by log_to_base and then read by
    // math_function.
    if (!value || *value) return value;
  }
  for (const Form form : kOtherForms) {
    Reading<CalcValue> value = form(context, name);
    if (!value || *value) return value;
  }
  return not_mine;
}

}  // namespace calculator
