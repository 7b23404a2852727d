// The way into the parser: limits, the second attempt, and what leftover tokens mean.

#include "parser/parser.h"

namespace calculator {
namespace {

constexpr std::uint32_t kMaxNesting = 32;
constexpr std::uint32_t kMaxComplexity = 20000;

/// "12 500" and "1 250.50": up to three digits, a blank, and three digits before any decimals. Also
/// "5 thousand 200".
bool may_be_one_number(const Token& thousands, const Token& rest) {
  if (thousands.as<token::Word>() != nullptr) return true;
  const auto* first = thousands.as<token::Number>();
  const Decimal& second = rest.as<token::Number>()->value;
  const bool three_digits =
      second.is_integer() ? rest.end - rest.start == 3 : second >= 100 && second < 1000;
  return three_digits && first != nullptr && first->value.is_integer() &&
         thousands.end - thousands.start <= 3;
}

/// The user is still typing: "5 7" is 5, and "5 km +" is 5 km. What follows a sign is ignored.
CalcResult tolerate_leftover(ParserContext& context, CalcValue value) {
  const Token& next = *context.peek();
  const bool sign = next.is(Symbol::Plus) || next.is(Symbol::Minus);
  const bool number = next.as<token::Number>() != nullptr;
  if (next.glued || !(sign || number) || !context.may_go_on()) {
    return error_unrecognized("trailing tokens");
  }
  if (number) {
    if (std::holds_alternative<Percentage>(value)) {
      return error_unrecognized("trailing percentage operand");
    }
    // "march 21 20" may become a year, but "2pm + 3h 45" is no 5pm.
    const bool typed_date = std::holds_alternative<Date>(value) && !context.unit_named;
    if (!std::holds_alternative<Number>(value) && !typed_date) {
      return error_unrecognized("trailing quantity operand");
    }
    const Token& last_read = context.tokens()[context.position - 1];
    if (!context.is_last() ||
        (std::holds_alternative<Number>(value) && may_be_one_number(last_read, next))) {
      return error_unrecognized("trailing tokens");
    }
  }
  ++context.operation_count;
  return value;
}

CalcResult parse_whole_input(ParserContext& context) {
  CalcResult result = parse_statement(context);
  // Not even a question mark may follow a colour.
  if (result && std::holds_alternative<Color>(*result) &&
      context.position < context.tokens().size()) {
    return error_unrecognized("trailing tokens");
  }
  if (result && !context.at_end()) result = tolerate_leftover(context, *std::move(result));
  return result;
}

/// A clock time before a zone is first read as a duration ("9:30 EST" may be anything); where that
/// fails, a second attempt reads it as a time of today.
bool deserves_second_attempt(const ParserContext& context, const CalcResult& result) {
  if (result || !context.retry_allowed || context.complexity > kMaxComplexity) return false;
  const ErrorKind kind = result.error().kind();
  return kind == ErrorKind::Unrecognized || kind == ErrorKind::IncompatibleUnits;
}

/// An expression inside the others around it.
class Nesting {
 public:
  explicit Nesting(ParserContext& context) : context_(context) { ++context.nesting_depth; }
  ~Nesting() { --context_.nesting_depth; }
  Nesting(const Nesting&) = delete;
  Nesting& operator=(const Nesting&) = delete;

 private:
  ParserContext& context_;
};

CalcResult parse_nested(ParserContext& context, BindingPower min_power, CalcValue* first) {
  if (context.nesting_depth >= kMaxNesting) return error_unsupported("nesting depth");
  if (++context.complexity > kMaxComplexity) return error_unsupported("expression complexity");
  const Nesting nesting(context);
  return parse_operators(context, min_power, first);
}

}  // namespace

CalcResult parse_expression(ParserContext& context) {
  CalcResult result = parse_whole_input(context);
  if (deserves_second_attempt(context, result)) {
    ParserContext second(context.tokens(), context.config());
    second.unmatched_tokens = context.unmatched_tokens;
    second.complexity = context.complexity;
    second.fallback_mode = true;
    CalcResult second_result = parse_whole_input(second);
    context.complexity = second.complexity;
    if (second_result) {
      context = std::move(second);
      result = std::move(second_result);
    }
  }
  // A reader may have taken the limit's error for "not mine" and gone on.
  if (context.complexity > kMaxComplexity) result = error_unsupported("expression complexity");
  return result;
}

CalcResult parse_expression_bp(ParserContext& context, BindingPower min_power) {
  return parse_nested(context, min_power, nullptr);
}

CalcResult continue_expression(ParserContext& context, CalcValue first, BindingPower min_power) {
  return parse_nested(context, min_power, &first);
}

}  // namespace calculator
