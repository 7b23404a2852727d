// Words between dates, durations and zones: "3 days ago", "10 days before christmas", "monday
// through friday", "5pm EST in Tokyo".
#include "calendar/calendar_system.h"
#include "parser/word_rows.h"
#include "time/zoned_dates.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

CalcResult offset_date(ParserContext& context, const DateValue& date, const CalcValue& duration,
                       bool subtract) {
  // A plain timespan is noted as a quantity of seconds, while the arithmetic below still gets the
  // duration as it came.
  const Timespan* span = plain_timespan(duration);
  note_additive_operands(context, Date{date},
                         span ? Quantity{span->seconds, {"seconds"_unit}} : duration, subtract);
  return apply_date_arithmetic(context, date, duration, subtract);
}

// When each word applies

template <class Kind>
bool follows(const ParserContext&, const WordOperand& operand) {
  return left_is<Kind>(operand);
}
// Parts the two rows of "after": with a date on the left the word belongs to add_duration, with
// anything else to move_date.
bool follows_no_date(const ParserContext&, const WordOperand& operand) {
  return !left_is<Date>(operand);
}
// A quantity of any unit passes here; whether it can be added to a date is left to the arithmetic.
bool follows_duration(const ParserContext&, const WordOperand& operand) {
  return left_is<Quantity>(operand) || plain_timespan(operand.left) != nullptr;
}
bool follows_amount(const ParserContext& context, const WordOperand& operand) {
  return left_is<Number>(operand) || follows_duration(context, operand);
}
// The position is on "day" itself, so offset 1 is the word behind it. show_weekday then checks for
// "week".
bool asks_for_weekday(const ParserContext& context, const WordOperand& operand) {
  return left_is<Date>(operand) && context.peek_word_is(1, "of");
}

// What each word does

/// "3 days ago", "3 days ago in Tokyo".
WordOutcome subtract_from_now(ParserContext& context, const WordOperand& operand) {
  take_operator(context);
  // Once "in" is eaten a zone has to follow: anything else is an error and is not handed back as a
  // conversion.
  if (!context.eat_word("in")) {
    return offset_date(context, this_moment(context), operand.left, true);
  }
  const std::optional<ZoneSpec> zone = parse_time_zone_spec(context, true);
  if (!zone) return error_unrecognized("timezone");
  // The days are counted back from the present date and time in that zone, which may be another
  // day than on the system's clock.
  const DateValue now = TRY(now_in_zone(*zone, context.clock()));
  return offset_date(context, now, operand.left, true);
}

/// "2 weeks from tomorrow".
WordOutcome add_to_date(ParserContext& context, const WordOperand& operand) {
  // "from" may turn out to have no date behind it. The word is therefore stepped over by hand and
  // the operation counted only after keep(), so that Stop leaves the line to others as it was.
  Attempt attempt(context);
  ++context.position;
  const std::optional<DateValue> date = TRY(only_date(parse_date_word_operand(context)));
  if (!date) return WordStep::Stop;
  attempt.keep();
  ++context.operation_count;
  return offset_date(context, *date, operand.left, false);
}

/// "10 days before christmas".
WordOutcome move_date(ParserContext& context, const WordOperand& operand) {
  take_operator(context);
  const bool before = operand.word == "before";
  DateValue date = TRY(expect_date(parse_date_word_operand(context), operand.word));
  // Today's midnight is over: "5 minutes before midnight" are those before the next.
  if (before && date.time_if_today && !date.instant_ms && date.time_of_day == TimeOfDay{}) {
    // Example: on 3 May "midnight" reads as 3 May 0:00. Moved on a day it is 4 May 0:00, and 5
    // minutes before that is 3 May 23:55. "after" needs no such step.
    date.date = TRY(civil_date_add_days(date.date, 1));
  }
  return offset_date(context, date, operand.left, before);
}

/// "christmas after 10 days".
WordOutcome add_duration(ParserContext& context, const WordOperand& operand) {
  take_operator(context);
  const CalcValue duration = TRY(parse_expression_bp(context, kPhraseOperand));
  // A right side with no decimal value cannot be a duration; the error names the word that was
  // written. The std::get below relies on the table row, which admits only a date on the left.
  if (!TRY(value_to_decimal(duration))) return error_unrecognized(operand.word);
  return apply_date_arithmetic(context, std::get<Date>(operand.left).date, duration, false);
}

/// "Jan 1 day of the week".
WordOutcome show_weekday(ParserContext& context, const WordOperand& operand) {
  // Offsets from "day": in "day of week" the last word is at 2, in "day of the week" at 3. Nothing
  // has moved yet when the check fails.
  const std::uint32_t week = context.peek_word_is(2, "the") ? 3 : 2;
  if (!context.peek_word_is(week, "week")) return WordStep::Stop;
  context.position += week + 1;
  ++context.operation_count;
  DateValue date = std::get<Date>(operand.left).date;
  // The date stays whole and is only marked, so later steps still have the full day to work with.
  date.weekday_only = true;
  return Date{date};
}

/// "8 * workdays until christmas".
WordOutcome count_days(ParserContext& context, const WordOperand& operand) {
  take_operator(context);
  // The preference holds for this one reading. It is put back before TRY looks at the result,
  // since an early return on an error would otherwise leave it switched on for the rest of the
  // line.
  const bool prefer_future = std::exchange(context.prefer_future, true);
  const Reading<CalcValue> reading = evaluate_date_expression(context);
  context.prefer_future = prefer_future;
  const ZonedTime now = context.clock().now_in_system_zone();
  const DateValue target =
      TRY(roll_inferred_year_forward(TRY(expect_date(reading, operand.word)), now.date()));
  // Only the unit on the left matters from here on; its amount is not used.
  const UnitRef asked = std::get<Quantity>(operand.left).unit;
  note_countdown_target(context, asked, target, now.time_of_day());
  // Weekdays are counted as such, every other unit in whole days. The unit that was asked for goes
  // into the note above, so "hours until christmas" is not lost.
  const UnitRow unit = asked.row == "weekdays"_unit ? asked.row : "days"_unit;
  return TRY(duration_in_calendar_units(now.date(), target.date, unit, target.calendar));
}

/// "1:02:03 until 1:05:00".
WordOutcome measure_lap(ParserContext& context, const WordOperand& operand) {
  // Must come before take_operator, which moves the position off the word.
  context.annotate_token(context.position, "wordComment");
  take_operator(context);
  const CalcValue right = TRY(parse_expression_bp(context, kUpToConversion));
  const auto* end = std::get_if<Laptime>(&right);
  if (end == nullptr) return error_unrecognized("laptime interval");
  // The order of the two laptimes does not matter, thanks to abs(): 1:05:00 is 3900 seconds and
  // 1:02:03 is 3723, so either way round the result is 177 seconds, or 2:57.
  return Laptime{
      TRY(checked_subtract(end->seconds, std::get<Laptime>(operand.left).seconds)).abs()};
}

/// "Jan 1 until Jan 31"; "through" counts the last day too.
WordOutcome measure_date_range(ParserContext& context, const WordOperand& operand) {
  ++context.position;
  const DateValue& start = std::get<Date>(operand.left).date;
  const DateValue end =
      TRY(expect_date(parse_range_end(context, start, parse_date_operand), operand.word));
  // With "until" or "till", Jan 1 to Jan 31 is 30 days; with "through" it is 31.
  return date_range_length(context, start, end, operand.word == "through");
}

// A word may have several rows, told apart by what stands on its left. The conditions of rows that
// share a word exclude each other; a new row should keep to that, and its handler may then take
// the left operand's type for granted.
constexpr WordRow kWords[] = {
    {"ago", kAlways, subtract_from_now, follows_duration},
    {"from", kAlways, add_to_date, follows_amount},
    {"after", 5, move_date, follows_no_date},
    {"before", 5, move_date, follows_no_date},
    {"after", kAlways, add_duration, follows<Date>},
    {"day", kAlways, show_weekday, asks_for_weekday},
    {"until", kAlways, count_days, follows<Quantity>},
    {"until", kAlways, measure_lap, follows<Laptime>},
    {"till", kAlways, measure_lap, follows<Laptime>},
    {"until", kAlways, measure_date_range, follows<Date>},
    {"till", kAlways, measure_date_range, follows<Date>},
    {"through", kAlways, measure_date_range, follows<Date>},
};

/// "5pm EST tomorrow": the day on which a mere time of day is meant.
DateValue with_following_day(ParserContext& context, DateValue time) {
  if (!time.time_if_today) return time;
  Attempt attempt(context);
  // Whatever cannot serve as a day, be it an error, no date or a date with its own time, is left
  // unread and the time returned unchanged.
  const Reading<DateValue> day = only_date(evaluate_date_expression(context));
  if (!day || !*day || (*day)->has_time()) return time;
  attempt.keep();
  time.date = (*day)->date;
  // An instant_ms that the time may carry belongs to the day it had before. This mark keeps
  // apply_zone_after_time from using it and sends the value through rezone_date_value.
  time.civil_override = CivilOverride::TimePutOnDate;
  return time;
}

}  // namespace

WordOutcome apply_date_word(ParserContext& context, const WordOperand& operand) {
  static const WordTable kTable(kWords);
  return kTable.apply(context, operand);
}

std::optional<ZoneSpec> parse_target_zone(ParserContext& context) {
  Attempt attempt(context);
  // If no zone follows, the word is given back, so that "in" or "to" can still start another
  // conversion.
  if (!context.eat_any_word({"in", "to"})) return std::nullopt;
  const std::optional<ZoneSpec> zone = parse_time_zone_spec(context, true);
  if (!zone) return std::nullopt;
  context.eat_word("time");
  return attempt.keep(zone);
}

/// "5pm EST", "5pm EST in Tokyo".
WordOutcome apply_zone_after_time(ParserContext& context, const WordOperand& operand) {
  const auto* date = std::get_if<Date>(&operand.left);
  if (date == nullptr || !date->date.has_time() || !is_zone_word(context, false)) {
    return WordStep::Pass;
  }
  // "3pm + 2 hou" is about to be hours, not a time in Houston.
  const Token* before = &context.tokens()[context.position - 1];
  // The position must be at least 2 for before[-1] to exist. The pattern is sign, number, then the
  // word that looks like a zone.
  if (context.position > 1 && before->as<token::Number>() != nullptr &&
      (before[-1].is(Symbol::Plus) || before[-1].is(Symbol::Minus))) {
    return WordStep::Pass;
  }
  const std::optional<ZoneSpec> written_in = parse_time_zone_spec(context, false);
  if (!written_in) return error_unrecognized("timezone");
  // Copied now, because reading the target zone below may replace the place in the notes.
  std::optional<ZoneReference> place = context.notes().place;
  context.eat_word("time");
  const DateValue written = with_following_day(context, date->date);
  ++context.operation_count;
  std::optional<ZoneSpec> shown_in = parse_target_zone(context);
  if (shown_in) place = context.notes().place;
  DateValue shown;
  // Two cases: a known moment is only shown in another zone, while a clock time is first taken as
  // time in `written_in` and then converted. "5pm EST" without a target goes the second way with
  // `shown_in` empty.
  if (written.instant_ms && written.civil_override == CivilOverride::AsWritten) {
    // "now EST" is no time on the clocks of that zone, but a moment to be shown there.
    if (!shown_in) shown_in = written_in;
    shown = TRY(date_value_from_millis_in_zone(*written.instant_ms, *shown_in, context.clock()));
  } else {
    shown = TRY(rezone_date_value(written, *written_in, shown_in, context.clock()));
  }
  if (shown_in) {
    context.note_expression(note::TimeConversionToPlace{*place, *shown.instant_ms});
  } else {
    context.note_expression(note::DateInSystemZone{*place});
  }
  return Date{shown};
}

}  // namespace calculator
