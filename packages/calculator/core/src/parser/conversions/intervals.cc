// "to" and "in" between times and dates: "9am to 5pm", "today in 3 days", "5pm in Tokyo".
#include "parser/conversions/readings.h"
#include "time/zoned_dates.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// Present when the date was written with a time of day.
std::optional<std::int64_t> written_time(const CalcValue& value) {
  const auto* date = std::get_if<Date>(&value);
  if (date == nullptr || !date->date.is_moment()) return std::nullopt;
  // A moment without a stored time of day counts from a default TimeOfDay; 9am gives 32400.
  return date->date.time_of_day.value_or(TimeOfDay{}).seconds_after_midnight();
}

/// The date on the clocks of the zone.
Result<DateValue> show_in_zone(const DateValue& date, const ZoneSpec& zone, const Clock& clock) {
  const bool exact = date.instant_ms && date.civil_override == CivilOverride::AsWritten;
  // A date with an exact instant or with a zone of its own goes through that instant, so the
  // moment stays the same and the clock reading changes.
  if (exact || date.zone) {
    return date_value_from_millis_in_zone(TRY(date_value_in_system_zone(date, clock)), zone, clock);
  }
  // A time without a zone is taken as the time on the system's clocks.
  if (date.has_time() || date.time_of_day) {
    return rezone_date_value(date, ZoneSpec::system(), zone, clock);
  }
  // A date without a time has nothing to shift: the day stays and the zone is merely attached.
  DateValue result = date;
  result.zone = zone;
  return result;
}

/// The zone after the word. What reads further as a date is no zone: "5pm to 9 March".
std::optional<ZoneSpec> read_target_zone(ParserContext& context, const WordOperand& operand,
                                         const DateValue& date) {
  // This path hands over the position still on the converter word. The code below steps over that
  // word itself.
  if (!date.has_time()) return parse_in_time_zone(context);
  ++context.position;
  std::uint32_t date_end = 0;
  if (operand.word == "to") {
    // A look ahead that is never kept: all it leaves behind is how far a date could be read from
    // here.
    Attempt attempt(context);
    const Reading<CalcValue> other = parse_date_operand(context);
    if (other && *other) date_end = context.position;
  }
  if (context.peek_as<token::Number>() != nullptr) return std::nullopt;
  const std::optional<ZoneSpec> zone = parse_time_zone_spec(context, true);
  if (zone) context.eat_word("time");
  // The zone must reach at least as far as the date did, with "time" after it counted in; on a tie
  // the zone wins. If no date was read, date_end is still 0 and rejects nothing.
  return date_end > context.position ? std::nullopt : zone;
}

}  // namespace

Reading<CalcValue> divide_duration(const ParserContext& context, const Decimal& seconds,
                                   const CalcValue& divisor) {
  const auto* number = std::get_if<Number>(&divisor);
  const auto* multiplier = std::get_if<Multiplier>(&divisor);
  if (number == nullptr && multiplier == nullptr) return not_mine;
  const Decimal part = TRY(checked_divide(seconds, *value_magnitude(divisor)));
  // The form follows the input: "90 min to 3" is 5400 / 3 = 1800 seconds and, as a unit word was
  // seen, becomes 0.5 hours. Without unit words it stays a Timespan.
  if (!context.unit_word_seen) return Timespan{part};
  return Quantity{TRY(checked_divide(part, 3600)), {"hours"_unit}};
}

/// "01:00:00:00 to 01:00:10:00": frames at the first rate.
Reading<CalcValue> to_frame_interval(ParserContext& context, const WordOperand& operand) {
  const auto* start = operand.left_as<Frametime>();
  // The timecode after "to" settles the reading, so a right side that turns out to be something
  // else is an error and not a pass to the next reading.
  if (operand.word != "to" || !start || !context.peek_as<token::Timecode>(1)) return not_mine;
  ++context.position;
  const CalcValue right = TRY(parse_expression_bp(context, kUpToConversion));
  const auto* end = std::get_if<Frametime>(&right);
  if (end == nullptr) return error_unrecognized("frametime interval");
  ++context.operation_count;
  return frames_between(*start, *end);
}

/// "1:02:03 to 1:05:00". A word asks for a conversion: "1:30:00 to minutes".
Reading<CalcValue> to_lap_interval(ParserContext& context, const WordOperand& operand) {
  const auto* start = operand.left_as<Laptime>();
  if (operand.word != "to" || !start || context.peek_as<token::Word>(1)) return not_mine;
  // Keeps the index of "to" for the highlighting, which waits until the right side has proved to
  // be a lap time.
  const std::uint32_t word = context.position++;
  const CalcValue right = TRY(parse_expression_bp(context, kUpToConversion));
  const auto* end = std::get_if<Laptime>(&right);
  if (end == nullptr) return error_unrecognized("laptime interval");
  ++context.operation_count;
  context.annotate_token(word, "wordComment");
  // The order of the two ends does not matter: 3723 and 3900 seconds give 177 either way.
  return Laptime{TRY(checked_subtract(end->seconds, start->seconds)).abs()};
}

/// "90 min to 3" is a third of it, "1.555 hours to 2 dp" is rounded, "8:30 to 5" is neither.
Reading<CalcValue> to_part_of_duration(ParserContext& context, const WordOperand& operand) {
  const auto* time = operand.left_as<Timespan>();
  // Values other than a Timespan go on to the duration test below, so "90 min" held as a quantity
  // is accepted as well.
  if (operand.word != "to" || (time != nullptr && time->clock)) return not_mine;
  const std::optional<Decimal> seconds = TRY(value_to_decimal(operand.left));
  // A single unit after "to" asks for a conversion, which is left to a later reading.
  if (!seconds || lone_unit_after_word(context)) return not_mine;
  Attempt attempt(context);
  ++context.position;
  if (TRY(parse_decimal_places(context, "dp"))) return not_mine;
  const std::optional<CalcValue> divisor = try_operand(context, kUpToConversion);
  if (!divisor) return not_mine;
  Reading<CalcValue> part = divide_duration(context, *seconds, *divisor);
  // An error from the division is dropped here too, and the later readings get their turn.
  if (!part || !*part) return not_mine;
  ++context.operation_count;
  return attempt.keep(std::move(part));
}

/// "March 5 in 3 days".
Reading<CalcValue> to_date_after_duration(ParserContext& context, const WordOperand& operand) {
  const auto* date = operand.left_as<Date>();
  if (operand.word != "in" || !date || !context.peek_as<token::Number>(1)) return not_mine;
  Attempt attempt(context);
  ++context.position;
  const std::optional<CalcValue> duration = try_operand(context, kPhraseOperand);
  // value_or folds an error and a missing duration into one empty result. A duration of zero is
  // present and passes.
  if (!duration || !value_to_decimal(*duration).value_or(std::nullopt)) return not_mine;
  attempt.keep();
  ++context.operation_count;
  // The last argument is the direction: false here, true in to_date_in_the_past, which goes back
  // from now.
  return apply_date_arithmetic(context, date->date, *duration, false);
}

/// "5 days in the past".
Reading<CalcValue> to_date_in_the_past(ParserContext& context, const WordOperand& operand) {
  if (operand.word != "in" || operand.left_as<Quantity>() == nullptr ||
      !context.peek_words_are(1, {"the", "past"})) {
    return not_mine;
  }
  // Steps over "in", "the" and "past". All checks were made by peeking, so no Attempt is needed.
  context.position += 3;
  ++context.operation_count;
  return apply_date_arithmetic(context, this_moment(context), operand.left, true);
}

/// "5pm in Tokyo".
Reading<CalcValue> to_zone(ParserContext& context, const WordOperand& operand) {
  const auto* date = operand.left_as<Date>();
  // "in" is enough for a date without a time, but "to" needs one. "monday to friday" thus passes
  // on to the date range.
  if (date == nullptr || (operand.word != "in" && !date->date.has_time())) return not_mine;
  Attempt attempt(context);
  // Clears the place left by earlier text, so that the one found below comes from the zones read
  // in this call.
  if (context.notes().place) context.edit_notes().place.reset();
  const std::optional<ZoneSpec> zone = read_target_zone(context, operand, date->date);
  if (!zone) return not_mine;
  attempt.keep();
  ++context.operation_count;
  DateValue source = date->date;
  // "3pm in london to new york" is a time on London's clocks.
  const bool typed = source.has_time() && source.civil_override != CivilOverride::AsWritten;
  const std::optional<ZoneSpec> target =
      typed && operand.word == "in" ? parse_target_zone(context) : std::nullopt;
  // With a second zone, the first one says where the typed time holds and the second where it is
  // shown. Without it, the first is the one to show. This must precede the note below, which
  // stores the instant of the source.
  if (target) source = TRY(rezone_date_value(source, *zone, std::nullopt, context.clock()));
  if (const auto& place = context.notes().place) {
    const std::int64_t source_ms = TRY(date_value_in_system_zone(source, context.clock()));
    context.note_expression(note::TimeConversionToPlace{*place, source_ms});
  }
  return Date{TRY(show_in_zone(source, target.value_or(*zone), context.clock()))};
}

/// "today at 9am to 5pm".
Reading<CalcValue> to_end_of_time_range(ParserContext& context, const WordOperand& operand) {
  const std::optional<std::int64_t> start = written_time(operand.left);
  if (operand.word != "to" || !start) return not_mine;
  Attempt attempt(context);
  ++context.position;
  TimeRangeEnd end{.now = context.eat_word("now")};
  // "Yesterday 8am to now" is more than the hours since 8am.
  if (end.now && !std::get<Date>(operand.left).date.time_if_today) return not_mine;
  if (!end.now) {
    const std::optional<std::int64_t> time = parse_time_of_day(context);
    if (!time) return not_mine;
    end.seconds = *time;
  }
  // Other text behind the time means that it was just the beginning of something longer. A further
  // conversion word may follow.
  if (!context.at_end() && !is_conversion_word(context.token_source_text())) return not_mine;
  auto range = build_time_range_value(context, {.seconds = *start}, end, std::nullopt);
  // A range that cannot be built is not reported, which lets to_end_of_date_range try the same
  // words.
  if (!range) return not_mine;
  ++context.operation_count;
  return attempt.keep(std::move(range));
}

/// "monday to friday", "March 1 to April 15 in workdays".
Reading<CalcValue> to_end_of_date_range(ParserContext& context, const WordOperand& operand) {
  const auto* first = operand.left_as<Date>();
  if (operand.word != "to" || first == nullptr) return not_mine;
  Attempt attempt(context);
  ++context.position;
  const Reading<DateValue> last =
      only_date(parse_range_end(context, first->date, parse_date_operand));
  // An end that fails to parse and one that is no date are treated alike, and to_clause may still
  // read the words.
  if (!last || !*last) return not_mine;
  // Kept before the length is worked out, so date_range_length starts behind the last date, where
  // words such as "in workdays" stand.
  attempt.keep();
  return date_range_length(context, first->date, **last, false);
}

}  // namespace calculator
