// "tokyo time", "what % is 20 of 80", "% increase from 50 to 75", "is 91 a prime number".
#include "parser/phrases/sentence.h"

namespace calculator {
namespace {

/// "oslo daylight hours on june 21".
Reading<CalcValue> tell_daylight_of_place(ParserContext& context, LookAhead) {
  Attempt attempt(context);
  const std::optional<ZoneReference> place = parse_time_zone_name(context, false);
  // The attempt is kept only after both closing words, so "tokyo time" stays unread for
  // tell_time_at_place, which is tried next.
  if (!place || !context.eat_any_word({"sunlight", "daylight"}) || !context.eat_word("hours")) {
    return not_mine;
  }
  attempt.keep();
  ++context.operation_count;
  return TRY(daylight_duration(context, *place));
}

/// "tokyo time", "london local time", "sydney date", "tokyo time + 3 hours".
Reading<CalcValue> tell_time_at_place(ParserContext& context, LookAhead) {
  Attempt attempt(context);
  const std::optional<ZoneSpec> zone = parse_time_zone_spec(context, false);
  // The place comes from the context's notes and not from the returned zone. A zone without a
  // noted place isn't answered here.
  const std::optional<ZoneReference> place = context.notes().place;
  if (!zone || !place) return not_mine;
  // "local" is skipped only before "time", so "london local date" is refused at the next check.
  if (context.peek_words_are(0, {"local", "time"})) ++context.position;
  const bool date_only = context.peek_word_is(0, "date");
  if (!context.eat_any_word({"time", "date"})) return not_mine;
  // Anything after the question other than arithmetic means that the line isn't this question.
  if (!context.at_end() && !peek_arithmetic_continuation(context)) return not_mine;
  attempt.keep();
  ++context.operation_count;
  DateValue now = TRY(now_in_zone(*zone, context.clock()));
  // Without its time of day the value is a plain date, also for arithmetic that follows.
  if (date_only) {
    now.time_of_day.reset();
    now.time_if_today = false;
  }
  // Returns before the note is set, so the expression is noted as the time at a place only when
  // nothing follows.
  if (!context.at_end()) return TRY(continue_expression(context, Date{now}, kWholeExpression));
  context.note_expression(note::TimeAtPlace{*place});
  return Date{now};
}

/// "what % is 20 of 80", "what percent change is 50 to 75".
Reading<CalcValue> answer_what_percent(ParserContext& context, LookAhead words) {
  if (words.empty() || words[0] != "what" || !peek_percent_word(context, 1)) return not_mine;
  // These two words settle that the question is ours: from here on, a wrong word is an error and
  // not a reason to try the next reader.
  context.position += 2;
  if (context.eat_word("change")) {
    context.eat_word("is");
    return TRY(parse_change_phrase(context));
  }
  if (!context.eat_word("is")) return error_unrecognized("%");
  const CalcValue part = TRY(parse_expression_bp(context, kPhraseOperand));
  // The word is saved before the position moves on, because apply_chained_percentages needs to
  // know whether it was "of" or "with". In "what % is 20 of 80" the part is 20, and 80 is still
  // unread at that point.
  const std::string_view word = context.token_source_text();
  if (word != "with" && word != "of") return error_unrecognized("%");
  ++context.position;
  ++context.operation_count;
  return TRY(apply_chained_percentages(context, part, word));
}

/// "% change from 50 to 75".
Reading<CalcValue> tell_percentage_change(ParserContext& context, LookAhead) {
  Attempt attempt(context);
  if (!context.eat(Symbol::Percent) || !context.eat_any_word({"change", "increase", "decrease"}) ||
      !context.eat_word("from")) {
    return not_mine;
  }
  attempt.keep();
  return TRY(parse_change_phrase(context));
}

/// "is 91 a prime number".
Reading<CalcValue> tell_whether_prime(ParserContext& context, LookAhead words) {
  // Many questions may begin with "is", so "prime" must lie ahead before an expression is parsed.
  if (words.empty() || words[0] != "is" || !word_ahead(context, "prime")) return not_mine;
  Attempt attempt(context);
  ++context.position;
  const CalcResult number = parse_expression_bp(context, kWholeExpression);
  // An unreadable number leaves the line to others. A number that is read but can't be tested is
  // reported as an error, since the attempt has been kept by then.
  if (!number) return not_mine;
  context.eat_word("a");
  if (!context.eat_word("prime")) return not_mine;
  context.eat_word("number");
  attempt.keep();
  ++context.operation_count;
  return Boolean{is_prime(TRY(magnitude_for(*number, "prime")))};
}

/// In the order in which they are tried.
constexpr Reading<CalcValue> (*kQuestions[])(ParserContext&, LookAhead) = {
    tell_daylight_of_place, tell_time_at_place, answer_what_percent,
    tell_percentage_change, tell_whether_prime,
};

}  // namespace

RuleOutcome rule_number_facts(ParserContext& context, LookAhead words) {
  // The first reader with a value ends the search, and so does the first error, because TRY
  // returns it at once. Only a reader that declines lets the next one try.
  for (const auto answer : kQuestions) {
    if (auto value = TRY(answer(context, words))) return *std::move(value);
  }
  return not_mine;
}

}  // namespace calculator
