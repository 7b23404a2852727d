// "9:30" and what it can be: a time of day, a duration, or minutes and seconds a kilometer.
#include "parser/parser.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

bool is_length(UnitRow unit) { return unit_at(unit).type == UnitType::Length; }

/// The seconds when the two groups are read as minutes and seconds.
Result<Decimal> as_minutes_and_seconds(const token::ClockTime& time) {
  // Without a fraction the token holds the groups as hours and minutes: "5:30" arrives as 19800,
  // and 19800 / 60 = 330 seconds. With a fraction the seconds are used as they are.
  return time.has_fraction ? time.seconds : checked_divide(time.seconds, 60);
}

/// "5:30 min/km".
Reading<CalcValue> parse_minutes_per_length(ParserContext& context, const token::ClockTime& time) {
  Attempt attempt(context);
  // The first unit stands at the position, so the division sign is one token further. Its place is
  // noted before parse_unit_pair moves the position.
  const std::uint32_t division = context.position + 1;
  const auto pair = parse_unit_pair(context);
  if (!pair || pair->numerator != "minutes"_unit || !is_length(pair->denominator)) return not_mine;
  // The rate is per minute, not per second: 330 seconds become 330 / 60 = 5.5 minutes.
  const Decimal minutes = TRY(checked_divide(TRY(as_minutes_and_seconds(time)), 60));
  context.annotate_token(division, "operator", "divisionOperator");
  return attempt.keep(UnitRate{minutes, {pair->numerator}, {pair->denominator}});
}

/// "5:30 / km", "5:30 per mile".
Reading<CalcValue> parse_pace(ParserContext& context, const token::ClockTime& time) {
  const bool slash = context.peek_is(Symbol::Slash);
  const auto* word = context.peek_as<token::Word>(1);
  if ((!slash && !context.peek_word_is(0, "per")) || word == nullptr) return not_mine;
  const auto unit = find_unit(word->text, context.measurement_system());
  if (!unit || !is_length(*unit)) return not_mine;
  const Decimal seconds = TRY(as_minutes_and_seconds(time));
  if (slash) context.annotate_token(context.position, "operator", "divisionOperator");
  ++context.operation_count;
  // Up to here tokens were only peeked at, so the returns above need no Attempt to undo anything.
  context.position += 2;
  return Pace{seconds, {*unit}};
}

/// Whether a zone follows, with or without "in" or "to" before it. Reads nothing.
bool zone_follows(ParserContext& context) {
  // This attempt is never kept, so an eaten "in" or "to" is given back for the conversion that may
  // follow.
  Attempt attempt(context);
  const bool explicit_zone = context.eat_word("in") || context.eat_word("to");
  return !context.at_end() && is_zone_word(context, explicit_zone);
}

}  // namespace

Reading<CalcValue> parse_half_of_day(ParserContext& context, std::int64_t seconds) {
  const std::optional<std::int64_t> time = eat_half_of_day(context, seconds);
  if (!time) return not_mine;
  Attempt attempt(context);
  if (const auto date = TRY(only_date(evaluate_date_expression(context)))) {
    return attempt.keep(Date{time_of_day_on_date(false, *time, *date)});
  }
  // The failed date expression may have moved the position. This goes back to just after the half
  // of day, since the attempt began there.
  attempt.restart();
  return attempt.keep(Date{TRY(today_at_time_of_day(context, *time))});
}

CalcResult parse_clock_time(ParserContext& context, const token::ClockTime& time) {
  ++context.position;
  if (time.groups == 3) return Laptime{time.seconds};
  if (auto rate = TRY(parse_minutes_per_length(context, time))) return *std::move(rate);
  if (auto pace = TRY(parse_pace(context, time))) return *std::move(pace);
  if (time.has_fraction) return Timespan{time.seconds};
  // Seconds that have no int64 value become a whole day, which fails the test below and so can't
  // pass for a time of day.
  const auto seconds = time.seconds.to_int64().value_or(kSecondsPerDay);
  if (auto date = TRY(parse_half_of_day(context, seconds))) return *std::move(date);
  if (seconds < kSecondsPerDay && zone_follows(context)) {
    // Outside fallback mode only the flag is set and the duration below is still the result. In
    // fallback mode the same text becomes that time today.
    context.retry_allowed = true;
    if (context.fallback_mode) return Date{TRY(today_at_time_of_day(context, seconds))};
  }
  return Timespan{time.seconds, 0, true};
}

}  // namespace calculator
