// The questions about calendar and sky, in which "12/25" is a date.
#include "parser/parser.h"

namespace calculator {

RuleOutcome rule_work_hours(ParserContext& context, LookAhead words) {
  const bool before = std::exchange(context.work_hours_rule_active, true);
  Reading<CalcValue> answer = evaluate_calendar_phrase(context, words);
  context.work_hours_rule_active = before;
  auto value = TRY(std::move(answer));
  if (!value) return not_mine;
  return *std::move(value);
}

}  // namespace calculator
