// "week number on 17 may", "day of the week of christmas", "weekday of 2025-01-01".
#include "parser/phrases/sentence.h"

namespace calculator {
namespace {

RuleOutcome tell_week_number(ParserContext& context) {
  context.eat_word("on");
  ++context.operation_count;
  // Without a date the week of today is meant, so "week number" alone is a full question.
  if (context.at_end()) return Number{iso_week_number(context.clock().today())};
  const DateValue date = TRY(expect_date(evaluate_date_expression(context), "week number"));
  return Number{iso_week_number(date.date)};
}

RuleOutcome tell_weekday(ParserContext& context) {
  ++context.operation_count;
  // Set before the date is read, so that the expression has a plain note from the start.
  context.edit_notes().expression = note::Plain{};
  DateValue date = TRY(expect_date(evaluate_date_expression(context), "weekday"));
  // The full date is kept and only marked, so the result is still a date and not a text.
  date.weekday_only = true;
  return Date{date};
}

/// "day of week", "day of the week on 17 may".
RuleOutcome tell_day_of_week(ParserContext& context) {
  // "day of" alone is too little to claim the line. After "day of the", though, a word other than
  // "week" is an error.
  if (!context.eat_word("the") && !context.peek_word_is(0, "week")) return not_mine;
  if (!context.eat_word("week")) return error_unrecognized("weekday");
  context.eat_word("on");
  return tell_weekday(context);
}

// Words are compared whole, so "day of" never matches a line with "days of", and the order of
// these rows is free.
constexpr Sentence kSentences[] = {
    {"week number", tell_week_number}, {"week of year", tell_week_number},
    {"day of", tell_day_of_week},      {"days on", tell_weekday},
    {"days of", tell_weekday},         {"weekday on", tell_weekday},
    {"weekday of", tell_weekday},
};

}  // namespace

RuleOutcome rule_week_and_weekday(ParserContext& context, LookAhead words) {
  return read_sentence(kSentences, context, words);
}

}  // namespace calculator
