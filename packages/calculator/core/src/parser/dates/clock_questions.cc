// What clocks and calendars show elsewhere: "time in Tokyo", "local time Paris", "date in Sydney",
// "tokyo time".
#include "parser/dates/date_parts.h"

namespace calculator {
namespace {

/// The zone that must follow, or the error that names the question.
Result<DateValue> now_where(ParserContext& context, bool explicit_zone, std::string_view question) {
  // `explicit_zone` tells the zone reader whether a word or sign such as "in" announced the zone.
  const std::optional<ZoneSpec> zone = parse_time_zone_spec(context, explicit_zone);
  if (!zone) return error_unrecognized(question);
  return now_in_zone(*zone, context.clock());
}

void note_place(ParserContext& context) {
  if (const auto& place = context.notes().place) {
    // The place is copied because it lives in the same notes that note_expression is about to
    // change. A zone without a place leaves no note.
    context.note_expression(note::TimeAtPlace{ZoneReference(*place)});
  }
}
/// "time in Tokyo + 2 hours" asks for more than the time there.
void note_place_unless_continued(ParserContext& context) {
  if (!peek_arithmetic_continuation(context)) note_place(context);
}

bool eat_in_or_at(ParserContext& context) { return context.eat_any_word({"in", "at"}); }

/// "time now", "time now in Tokyo".
Reading<CalcValue> parse_time_now(ParserContext& context) {
  // Only the question about another zone counts as an operation; a bare "time now" does not.
  if (eat_in_or_at(context)) {
    ++context.operation_count;
    return Date{TRY(now_where(context, true, "time now"))};
  }
  const std::int64_t now_ms = absl::ToUnixMillis(context.clock().now());
  DateValue now = TRY(date_value_from_unix_millis(now_ms, DateDisplay::Date, context.clock()));
  now.time_if_today = true;
  return Date{now};
}

Date without_time(DateValue now) {
  // Both go together: with the time gone, the value must no longer pass for a mere time of day.
  now.time_of_day.reset();
  now.time_if_today = false;
  return Date{now};
}

}  // namespace

Reading<CalcValue> parse_time_question(ParserContext& context) {
  ++context.position;
  // Comes before the zone is read, so that "now" is not taken for the name of one.
  if (context.eat_word("now")) return parse_time_now(context);
  ++context.operation_count;
  if (eat_in_or_at(context)) {
    const DateValue now = TRY(now_where(context, true, "time in"));
    note_place_unless_continued(context);
    return Date{now};
  }
  // "time @ Tokyo" announces its zone, "time Tokyo" does not; in both cases a missing zone is an
  // error, as nothing else can follow here.
  const bool at_sign = context.eat(Symbol::At);
  const DateValue now = TRY(now_where(context, at_sign, "time"));
  context.eat_word("now");
  note_place(context);
  return Date{now};
}

Reading<CalcValue> parse_local_time_question(ParserContext& context) {
  // The position is on the word before "time", and nothing has moved if the check fails. After it,
  // the preposition is optional but the zone is not.
  if (!context.peek_word_is(1, "time")) return not_mine;
  context.position += 2;
  const bool explicit_zone = eat_in_or_at(context);
  const DateValue now = TRY(now_where(context, explicit_zone, "local time"));
  ++context.operation_count;
  return Date{now};
}

Reading<CalcValue> parse_date_question(ParserContext& context) {
  Attempt attempt(context);
  ++context.position;
  ++context.operation_count;
  // Today on the clock's own calendar day, with no time of day set.
  if (context.eat_word("now")) return attempt.keep(Date{{.date = context.clock().today()}});
  const bool explicit_zone = eat_in_or_at(context) || context.eat(Symbol::At);
  if (const auto zone = parse_time_zone_spec(context, explicit_zone)) {
    const DateValue now = TRY(now_in_zone(*zone, context.clock()));
    note_place_unless_continued(context);
    return attempt.keep(without_time(now));
  }
  // After "in", "at" or the sign only a zone makes sense. Without them the rest may still be a
  // date, as in "date christmas", and is tried below.
  if (explicit_zone) return error_unrecognized("date");
  if (context.peek_word_is(0, "date")) return not_mine;  // a line of these would go ever deeper
  auto value = TRY(evaluate_date_expression(context));
  if (value) attempt.keep();
  return value;
}

/// "tokyo time", "london local time", "sydney date", "tokyo time + 3 hours".
RuleOutcome rule_time_at_place(ParserContext& context, LookAhead) {
  if (!word_ahead(context, "time") && !word_ahead(context, "date")) return not_mine;
  Attempt attempt(context);
  const std::optional<ZoneSpec> zone = parse_time_zone_spec(context, false);
  // A copy, since the rest of the line may write to the notes before the place is used. A zone
  // without a place is not answered here.
  const std::optional<ZoneReference> place = context.notes().place;
  if (!zone || !place) return not_mine;
  if (context.peek_words_are(0, {"local", "time"})) ++context.position;
  const bool date_only = context.peek_word_is(0, "date");
  if (!context.eat_any_word({"time", "date"})) return not_mine;
  // The words must be the whole line or the start of a sum. In anything else "time" may mean
  // something different, so the place is given back.
  if (!context.at_end() && !peek_arithmetic_continuation(context)) return not_mine;
  attempt.keep();
  ++context.operation_count;
  const DateValue there = TRY(now_in_zone(*zone, context.clock()));
  const Date now = date_only ? without_time(there) : Date{there};
  // "tokyo time + 3 hours": the time there becomes the left operand of the rest, and no note about
  // the place is made, as the result is another time.
  if (!context.at_end()) return TRY(continue_expression(context, now, kWholeExpression));
  context.note_expression(note::TimeAtPlace{*place});
  return now;
}

}  // namespace calculator
