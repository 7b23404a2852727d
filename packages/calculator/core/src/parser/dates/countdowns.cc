// The exact time until or since a moment: "hours until 5pm", "time to new year".
#include <algorithm>

#include "parser/dates/intervals.h"
#include "time/zoned_dates.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// What the first word asks for; "time" takes the span as it is.
struct CountdownWord {
  std::string_view word;
  std::optional<UnitRow> unit;
};
constexpr CountdownWord kCountdownWords[] = {
    // clang-format off
    {"hrs",     "hours"_unit},
    {"hours",   "hours"_unit},
    {"mins",    "minutes"_unit},
    {"minutes", "minutes"_unit},
    {"secs",    "seconds"_unit},
    {"seconds", "seconds"_unit},
    {"days",    "days"_unit},
    {"weeks",   "weeks"_unit},
    {"time",    std::nullopt},
    // clang-format on
};

std::optional<CountDirection> direction_of(std::string_view keyword) {
  if (keyword == "until" || keyword == "till" || keyword == "to") return CountDirection::Until;
  if (keyword == "since") return CountDirection::Since;
  return std::nullopt;
}

bool time_of_day_follows(ParserContext& context) {
  const Attempt attempt(context);
  return parse_time_of_day(context).has_value();
}

class Countdown {
 public:
  Countdown(ParserContext& context, CountDirection direction)
      : context_(context),
        direction_(direction),
        now_(context.clock().now_in_system_zone()),
        start_(context.checkpoint()) {}

  /// The moment named at the position. Where it lies on the wrong side of now, it is read again as
  /// if today were a day on or back: "10 june" on the 10th is next year's.
  Reading<DateValue> find_target();
  Result<std::int64_t> instant_of(const DateValue& target) const {
    return date_value_to_unix_millis_near(TRY(with_whole_last_day(target)), now_, until(),
                                          context_.clock());
  }

 private:
  bool until() const { return direction_ == CountDirection::Until; }
  Reading<DateValue> parse_target();
  Reading<DateValue> parse_target_from(CivilDate today);
  Result<DateValue> parse_after_time(std::int64_t seconds);

  ParserContext& context_;
  CountDirection direction_;
  ZonedTime now_;
  ParserState start_;
};

Reading<DateValue> Countdown::find_target() {
  std::optional<DateValue> target = TRY(parse_target());
  if (!target || (!target->weekday_only && !target->inferred_year)) return target;
  CivilDate today = today_in_value_zone(*target, now_, context_.clock());
  // "Friday" is the next one, but on a Friday "friday 5pm" may still be ahead.
  if (until() && target->weekday_only) today = TRY(civil_date_add_days(today, -1));
  if (today != now_.date()) target = TRY(parse_target_from(today));
  if (!target) return not_mine;
  const bool ahead = TRY(instant_of(*target)) > now_.unix_millis();
  if (ahead == until()) return target;
  return parse_target_from(TRY(civil_date_add_days(today, until() ? 1 : -1)));
}

Reading<DateValue> Countdown::parse_target_from(CivilDate today) {
  context_.restore(start_);
  context_.reference_date = today;
  Reading<DateValue> target = parse_target();
  context_.reference_date.reset();
  return target;
}

Reading<DateValue> Countdown::parse_target() {
  if (const auto time = parse_time_of_day(context_)) return TRY(parse_after_time(*time));
  std::optional<DateValue> target = TRY(parse_count_target(context_, direction_));
  if (!target || target->has_time()) return target;
  Attempt attempt(context_);
  eat_at_sign(context_);
  const std::optional<std::int64_t> time = parse_time_of_day(context_);
  if (!time) return target;
  attempt.keep();
  return time_of_day_on_date(true, *time, *target);
}

/// "5pm tomorrow", "5pm in Tokyo", or the next or last 5pm.
Result<DateValue> Countdown::parse_after_time(std::int64_t seconds) {
  const Reading<DateValue> date = parse_date_toward(context_, direction_);
  const std::optional<ZoneSpec> zone = parse_in_time_zone(context_);
  if (date && *date) {
    DateValue target = time_of_day_on_date(true, seconds, **date);
    target.zone = zone;
    return target;
  }
  const TimeZone clocks = zone ? TRY(time_zone_from_spec(*zone, context_.clock())) : now_.zone;
  const ZonedTime moment = TRY(next_time_of_day(
      seconds, {now_.instant, clocks}, until() ? TimeDirection::Forward : TimeDirection::Backward));
  return DateValue{.instant_ms = moment.unix_millis(),
                   .zone = zone,
                   .time_of_day = moment.time_of_day(),
                   .date = moment.date(),
                   .display = DateDisplay::DateTimeSeconds};
}

Result<CalcValue> span_between(ParserContext& context, std::int64_t start_ms, std::int64_t end_ms) {
  constexpr auto kDisplay = DateDisplay::DateTimeSeconds;
  const DateValue start = TRY(date_value_from_unix_millis(start_ms, kDisplay, context.clock()));
  const DateValue end = TRY(date_value_from_unix_millis(end_ms, kDisplay, context.clock()));
  record_calendar_difference(context, end, start);
  return apply_binary_operator(BinaryOperator::Subtract, Date{end}, Date{start}, context.config());
}

}  // namespace

Reading<CalcValue> parse_countdown_phrase(ParserContext& context, LookAhead words) {
  if (words.size() < 2) return not_mine;
  const auto* asked = std::ranges::find(kCountdownWords, words[0], &CountdownWord::word);
  const std::optional<CountDirection> direction = direction_of(words[1]);
  if (asked == std::end(kCountdownWords) || !direction) return not_mine;
  Attempt attempt(context);
  context.position += 2;
  // "Hours to midnight" end at the next one; to a date whole days are counted.
  if (words[1] == "to" && asked->unit && !time_of_day_follows(context)) return not_mine;

  Countdown countdown(context, *direction);
  Reading<DateValue> reading = countdown.find_target();
  // "Time to" begins other sentences too: "time to 2000 km at 50 km per day".
  const bool amount = !is_conversion_word(context.token_source_text()) && context.unit_word_at(1);
  if (words[1] == "to" && (!reading || amount || context.peek_at_sign())) return not_mine;
  const std::optional<DateValue> target = TRY(std::move(reading));
  if (!target) return not_mine;
  // Whole days are counted along the calendar.
  const bool in_days = asked->unit == "days"_unit || asked->unit == "weeks"_unit;
  if (in_days && !target->has_time()) return not_mine;

  const std::int64_t target_ms = TRY(countdown.instant_of(*target));
  const std::int64_t now_ms = absl::ToUnixSeconds(context.clock().now()) * 1000;
  const bool until = *direction == CountDirection::Until;
  if (until != (now_ms < target_ms)) return error_no_value();
  attempt.keep();
  ++context.operation_count;
  const CalcValue span =
      TRY(span_between(context, std::min(now_ms, target_ms), std::max(now_ms, target_ms)));
  if (!asked->unit) return span;
  if (until) context.note_expression(note::UnitUntilDate{target_ms, {*asked->unit}});
  return TRY(convert_to_unit(span, {*asked->unit}, context.config().conversion_settings()));
}

void note_countdown_target(ParserContext& context, UnitRef unit, DateValue target, TimeOfDay time) {
  target.time_of_day = time;
  if (const auto target_ms = date_value_in_system_zone(target, context.clock())) {
    context.note_expression(note::UnitUntilDate{*target_ms, unit});
  }
}

}  // namespace calculator
