/*
 * Reads a conversion word followed by words for workdays, and answers with the number of workdays
 * between two dates that the caller has already read.
 */
#include "calendar/work_days.h"
#include "parser/parser.h"

namespace calculator {

Reading<CalcValue> take_converter_symbol(ParserContext& context, CivilDate start, CivilDate end,
                                         bool inclusive) {
  const std::string_view word = context.token_source_text();
  if (!is_conversion_word(word)) return not_mine;
  const int words = count_workday_words(context.token_source_text(1), context.token_source_text(2));
  if (words == 0) return not_mine;
  // The word is annotated before the position moves past it and the one or two unit words.
  annotate_converter_word(context, context.position, word);
  context.position += 1 + static_cast<std::uint32_t>(words);
  ++context.operation_count;
  context.edit_notes().expression = note::Plain{};
  return Quantity{workdays_count(start, end, inclusive), {"weekdays"_unit}};
}

}  // namespace calculator
