// "% change from 50 to 75": the second amount against the first.
#include "parser/parser.h"

namespace calculator {

CalcResult parse_change_phrase(ParserContext& context) {
  const CalcValue from = TRY(parse_expression_bp(context, kPhraseOperand));
  const Decimal first = TRY(magnitude_for(from, "change"));
  if (!context.eat_word("to")) return error_unrecognized("change");
  const CalcValue to = TRY(parse_expression_bp(context, kPhraseOperand));
  // This magnitude is dropped; the call is here for its error.
  TRY(magnitude_for(to, "change"));
  ++context.operation_count;
  return TRY(percentage_change(first, TRY(comparable_magnitude(from, to, context.config()))));
}

Result<Percentage> percentage_change(const Decimal& from, const Decimal& to) {
  // From 50 to 75 gives (75 - 50) / 50 = 0.5, a share and not 50. A fall comes out negative, and a
  // zero start is left to checked_divide.
  return Percentage{TRY(checked_divide(TRY(checked_subtract(to, from)), from))};
}

}  // namespace calculator
