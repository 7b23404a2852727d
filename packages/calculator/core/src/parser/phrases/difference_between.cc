// "difference between 2024-01-01 and 2024-03-01", "from monday to friday in workdays", "from 9 to
// 17".
#include "parser/parser.h"

namespace calculator {
namespace {

/// What is no difference of dates may be one of numbers or zones.
RuleOutcome parse_difference(ParserContext& context) {
  Attempt attempt(context);
  // Skips "difference between", which the rule has already matched.
  context.position += 2;
  const std::optional<DateValue> start = TRY(only_date(parse_date_operand(context)));
  if (!start || !context.eat_word("and")) return not_mine;
  const std::optional<DateValue> end =
      TRY(only_date(parse_range_end(context, *start, parse_date_operand)));
  if (!end) return not_mine;
  attempt.keep();
  return date_range_length(context, *start, *end, false);
}

/// "from 9 to 17".
Reading<CalcValue> parse_number_range(ParserContext& context) {
  // Token 0 is "from", so the numbers are at 1 and 3 with "to" between them. Nothing is eaten
  // until all of them match, so a refusal needs no Attempt.
  const auto* first = context.peek_as<token::Number>(1);
  const auto* last = context.peek_as<token::Number>(3);
  if (first == nullptr || !context.peek_word_is(2, "to") || last == nullptr) return not_mine;
  context.position += 4;
  ++context.operation_count;
  // "from 9 to 17" gives 17 - 9 = 8. The order counts: a smaller end gives a negative span.
  return Timespan{TRY(checked_subtract(last->value, first->value)), 0, true};
}

/// "from 9:00 to 17:30", "from jan 1 through jan 31".
CalcResult parse_range(ParserContext& context) {
  constexpr std::string_view kPhrase = "from";
  ++context.position;
  // Times are tried before dates. The date below is read from the current position, so a refused
  // time range must have left it just after "from".
  if (auto span = parse_time_range(context, std::nullopt)) {
    ++context.operation_count;
    return *std::move(span);
  }
  const std::optional<DateValue> start = TRY(only_date(parse_date_operand(context)));
  const bool through = context.peek_word_is(0, "through");
  // Unlike parse_difference, this gives an error and no refusal, so later rules never see a "from"
  // sentence that fails here.
  if (!start || !context.eat_any_word({"to", "through"})) return error_unrecognized(kPhrase);
  const DateValue end =
      TRY(expect_date(parse_range_end(context, *start, parse_date_operand), kPhrase));
  return date_range_length(context, *start, end, through);
}

}  // namespace

RuleOutcome rule_difference_between(ParserContext& context, LookAhead words) {
  if (words.size() >= 2 && words[0] == "difference" && words[1] == "between") {
    return parse_difference(context);
  }
  if (words.empty() || words[0] != "from") return not_mine;
  // Goes first because it accepts nothing but two plain numbers; everything else falls to times
  // and dates.
  if (auto span = TRY(parse_number_range(context))) return *std::move(span);
  return parse_range(context);
}

}  // namespace calculator
