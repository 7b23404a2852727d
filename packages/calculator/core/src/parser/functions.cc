// Functions that are written as words: "sin(30 degrees)", "√16", "log base 2 of 8", "round(x, 2)",
// "half of 10".
#include <algorithm>
#include <cmath>
#include <limits>

#include "parser/parser.h"

namespace calculator {
namespace {

constexpr BindingPower kBareArgument = 15;  // up to a product: sqrt 16 * 4 is 16, sqrt 2^4 is 4
constexpr BindingPower kLoneOperand = 18;   // stronger than every operator

// Arguments

CalcResult parse_argument(ParserContext& context) {
  if (context.eat(Symbol::OpenParen)) return parse_rest_of_bracket(context);
  return parse_expression_bp(context, kBareArgument);
}

/// On the function's name.
CalcResult parse_call(ParserContext& context, std::string_view name) {
  context.annotate_token(context.position++, "functionName", name == "√" ? "squareRootSymbol" : "");
  ++context.operation_count;
  return parse_argument(context);
}

/// For forms that are given up when a number is missing.
std::optional<Decimal> operand_magnitude(ParserContext& context) {
  const CalcResult operand = parse_expression_bp(context, kLoneOperand);
  return operand ? value_magnitude(*operand) : std::nullopt;
}

CalcResult radians_from_f64(double value) {
  return Quantity{TRY(decimal_from_f64(value)), {"radians"_unit}};
}

// Logarithms to a base

/// "log₂ 8".
Reading<CalcValue> log_of_subscript(ParserContext& context, std::string_view name) {
  const std::optional<std::uint32_t> base = parse_log_subscript_base(name);
  if (!base) return not_mine;
  const CalcValue argument = TRY(parse_call(context, name));
  const double number = TRY(magnitude_for(argument, name)).to_double();
  if (*base == 2) return number_from_f64(std::log2(number));
  if (*base == 10) return number_from_f64(std::log10(number));
  return number_from_f64(std::log(number) / std::log(*base));
}

/// "log base 2 of 8", "log 2 of 8", "log 8 base 2", "log of 8 to base 2".
Reading<CalcValue> log_to_base(ParserContext& context, std::string_view name) {
  if (name != "log" && name != "logarithm") return not_mine;
  Attempt attempt(context);
  ++context.position;
  const bool named_base = context.eat_word("base");
  if (!named_base) context.eat_word("of");
  const std::optional<Decimal> first = operand_magnitude(context);
  if (!first) return not_mine;
  const bool base_first = context.eat_word("of");
  if (!base_first) {
    if (context.peek_word_is(1, "base")) context.eat_any_word({"with", "to"});
    if (named_base || !context.eat_word("base")) return not_mine;
  }
  const std::optional<Decimal> second = operand_magnitude(context);
  if (!second) return not_mine;
  attempt.keep();
  ++context.operation_count;
  return base_first ? decimal_log_base(*second, *first) : decimal_log_base(*first, *second);
}

// Roots

/// The root of a quantity is the power with its rules for units.
CalcResult take_root(const ParserContext& context, const CalcValue& value, int degree) {
  if (std::holds_alternative<Quantity>(value) || std::holds_alternative<CompoundQuantity>(value) ||
      std::holds_alternative<TextUnitQuantity>(value)) {
    const Number exponent{TRY(checked_divide(1, degree))};
    return apply_binary_operator(BinaryOperator::Power, value, exponent, context.config());
  }
  const double number = TRY(magnitude_for(value, "root")).to_double();
  if (degree == 3) return number_from_f64(std::cbrt(number));
  const double root = std::sqrt(number);
  return number_from_f64(degree == 4 ? std::sqrt(root) : root);
}

struct RootName {
  std::string_view name;
  int degree;
};

template <std::size_t count>
std::optional<int> find_degree(const RootName (&roots)[count], std::string_view name) {
  const auto* root = std::ranges::find(roots, name, &RootName::name);
  return root != std::end(roots) ? std::optional(root->degree) : std::nullopt;
}

/// "√16", "cbrt(8)".
Reading<CalcValue> named_root(ParserContext& context, std::string_view name) {
  constexpr RootName kRoots[] = {{"√", 2}, {"sqrt", 2}, {"∛", 3}, {"cbrt", 3}, {"∜", 4}};
  const std::optional<int> degree = find_degree(kRoots, name);
  if (!degree) return not_mine;
  return take_root(context, TRY(parse_call(context, name)), *degree);
}

/// "cube root of 8".
Reading<CalcValue> spelled_root(ParserContext& context, std::string_view name) {
  constexpr RootName kRoots[] = {{"square", 2}, {"squared", 2}, {"cube", 3}, {"cubed", 3}};
  const std::optional<int> degree = find_degree(kRoots, name);
  if (!degree || !context.peek_word_is(1, "root")) return not_mine;
  context.position += 2;
  ++context.operation_count;
  context.eat_word("of");
  return take_root(context, TRY(parse_argument(context)), *degree);
}

/// "root 3 of 27".
Reading<CalcValue> root_of_degree(ParserContext& context, std::string_view name) {
  if (name != "root") return not_mine;
  Attempt attempt(context);
  ++context.position;
  const std::optional<Decimal> degree = operand_magnitude(context);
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

/// "sin 30", "cos(90 degrees)", which is 0 although no double is exactly a right angle.
Reading<CalcValue> trigonometric_function(ParserContext& context, std::string_view name) {
  constexpr std::string_view kNames[] = {"sin", "cos", "tan", "cot", "csc", "sec"};
  constexpr double kNoise = 1e-14;
  if (std::ranges::find(kNames, name) == std::end(kNames)) return not_mine;
  const CalcValue argument = TRY(parse_call(context, name));
  const double result = lookup_math_function(name)(TRY(radians_of(argument, name)).to_double());
  return number_from_f64(std::abs(result) < kNoise ? 0 : result);
}

Reading<CalcValue> math_function(ParserContext& context, std::string_view name) {
  const MathFunction function = lookup_math_function(name);
  if (function == nullptr) return not_mine;
  const CalcValue argument = TRY(parse_call(context, name));
  return number_from_f64(function(TRY(magnitude_for(argument, name)).to_double()));
}

Reading<CalcValue> inverse_function(ParserContext& context, std::string_view name) {
  const MathFunction function = lookup_inverse_trig_function(name);
  if (function == nullptr) return not_mine;
  const CalcValue argument = TRY(parse_call(context, name));
  return radians_from_f64(function(TRY(magnitude_for(argument, name)).to_double()));
}

Reading<CalcValue> exact_function(ParserContext& context, std::string_view name) {
  const auto function = name == "abs" ? abs_value : name == "fact" ? factorial : nullptr;
  if (function == nullptr) return not_mine;
  return function(TRY(parse_call(context, name)));
}

// Functions of two numbers

/// From behind the bracket's "(".
struct TwoArguments {
  CalcValue first;
  CalcValue second;
};
Result<TwoArguments> parse_two_arguments(ParserContext& context, std::string_view missing_comma) {
  CalcValue first = TRY(parse_expression_bp(context, kWholeExpression));
  if (!context.eat(Symbol::Comma)) return error_unrecognized(missing_comma);
  CalcValue second = TRY(parse_expression_bp(context, kWholeExpression));
  TRY(expect_close_bracket(context));
  return TwoArguments{std::move(first), std::move(second)};
}

/// "atan2(y, x)".
Reading<CalcValue> arc_tangent_of_point(ParserContext& context, std::string_view name) {
  if (name != "atan2" || !context.peek_is(Symbol::OpenParen, 1)) return not_mine;
  context.annotate_token(context.position, "functionName");
  context.position += 2;
  const auto [y, x] = TRY(parse_two_arguments(context, name));
  ++context.operation_count;
  const double height = TRY(magnitude_for(y, name)).to_double();
  return radians_from_f64(std::atan2(height, TRY(magnitude_for(x, name)).to_double()));
}

/// "round(2.345, 2)", "round(1234, -2)".
Reading<CalcValue> round_to_precision(ParserContext& context, std::string_view name) {
  if (name != "round" || !bracket_has_comma(context, 1)) return not_mine;
  context.annotate_token(context.position, "functionName");
  context.position += 2;
  ++context.operation_count;
  const auto [value, precision] = TRY(parse_two_arguments(context, "expected token"));
  TRY(magnitude_for(value, name));
  const auto* places = std::get_if<Number>(&precision);
  if (places == nullptr || !places->value.is_integer()) {
    return error_unrecognized("round precision must be an integer");
  }
  if (places->value < -Decimal::kMaxScale ||
      places->value > std::numeric_limits<std::int32_t>::max()) {
    return error_out_of_range();
  }
  const auto count = static_cast<int>(places->value.to_int128());
  if (count < 0) return round_value(value, TRY(checked_power(10, -count)), RoundingMode::Nearest);
  return round_to_decimal_places(value, static_cast<std::uint32_t>(count), RoundingMode::Nearest);
}

/// "half of 10 km".
Reading<CalcValue> fraction_of(ParserContext& context, std::string_view name) {
  const int parts = name == "half" ? 2 : name == "third" ? 3 : 0;
  if (parts == 0 || !context.peek_word_is(1, "of")) return not_mine;
  context.position += 2;
  ++context.operation_count;
  const CalcValue whole = TRY(parse_expression_bp(context, kUpToConversion));
  return value_with_magnitude(whole, TRY(checked_divide(TRY(magnitude_for(whole, name)), parts)));
}

/// The first form that knows the name, and what follows it, decides.
constexpr Reading<CalcValue> (*kForms[])(ParserContext&, std::string_view) = {
    round_to_precision, log_of_subscript,       log_to_base,   root_of_degree,
    named_root,         trigonometric_function, math_function, arc_tangent_of_point,
    inverse_function,   exact_function,         spelled_root,  fraction_of,
};

}  // namespace

Reading<CalcValue> evaluate_function_call(ParserContext& context, std::string_view name) {
  for (const auto form : kForms) {
    if (auto value = TRY(form(context, name))) return value;
  }
  return not_mine;
}

}  // namespace calculator
