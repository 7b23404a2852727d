/*
 * Turns results about time into a text for display, a JSON value and the name of their kind. A
 * Timespan has several layouts, and the parser's notes choose among them as long as they still fit
 * the span. Date and NamedDate share present_instant and differ only in their text. Spans,
 * laptimes and frametimes always give a presentation, while dates and datespans can fail when an
 * instant cannot be found for them.
 */
#include <algorithm>
#include <string>

#include <fmt/format.h>

#include "engine/descriptions.h"
#include "engine/presentation.h"
#include "format/date.h"
#include "format/duration.h"
#include "format/number.h"

namespace calculator {
namespace {

/// The longest unit for a difference of dates: days stay days, as they were asked for.
std::optional<std::int64_t> remembered_largest_unit(const Timespan& span,
                                                    const ParserNotes& notes) {
  // The note holds only for the very span it was made for. Once arithmetic has changed the
  // seconds, or if the span is a time of day, there is no largest unit and present goes on to its
  // other layouts.
  const std::optional<RememberedDuration>& remembered = notes.remembered_duration;
  if (span.clock || !remembered || !remembered->date_difference) return std::nullopt;
  if (remembered->seconds != span.seconds) return std::nullopt;
  // The size of the unit in seconds, 3600 for hours, which the formatting functions take as their
  // upper limit.
  return unit_at(remembered->unit.row).base_value.to_int64();
}

ResultPresentation timespan(DurationPresentation duration) {
  return {std::move(duration.text), json_text(duration.value), "timespan"};
}

// Reads the sign after dropping the fraction, so that it belongs to the whole part that is shown.
std::string_view sign_of(const Decimal& value) {
  return value.truncated().is_negative() ? "-" : "";
}

/// The whole part without its sign; 0 when it leaves 64 bits.
std::int64_t whole(const Decimal& value) { return value.abs().to_int64().value_or(0); }

Result<ResultPresentation> present_instant(const DateValue& date, std::string text,
                                           const Clock& clock) {
  // One instant serves both the ISO text and the zone, which is described as of that moment.
  const std::int64_t millis = TRY(date_value_in_system_zone(date, clock));
  std::vector<JsonText::Member> value = {{"date", format_unix_millis_iso(millis)},
                                         {"hasExplicitTimeComponent", date.has_time()}};
  // A date without a zone gets no "timeZone" member at all. A zone that cannot be described fails
  // the whole presentation instead of leaving a null in the JSON.
  if (date.zone) {
    JsonText zone = describe_zone_at(date.zone, millis, clock);
    if (zone.is_null()) return error_unrecognized("timezone");
    value.push_back({"timeZone", std::move(zone)});
  }
  return ResultPresentation{std::move(text), JsonText::object(value), "date"};
}

}  // namespace

ResultPresentation present(const Timespan& span, const ParserContext& parsed) {
  const LocaleProfile& locale = parsed.config().locale;
  const ParserNotes& notes = parsed.notes();
  // Months settle the layout before anything else: neither the seconds nor the notes are looked at
  // when they are not zero.
  if (span.months != 0) return timespan(format_years_and_months(span.months, locale));

  if (notes.output_unit_pair) {
    const UnitRow first = notes.output_unit_pair->first.row;
    const UnitRow second = notes.output_unit_pair->second.row;
    // The JSON may be missing for this pair of units. It then falls back to the general form,
    // while the text still uses the two units.
    std::optional<Json> value = two_unit_duration_json(span.seconds, first, second);
    return timespan({value ? std::move(*value) : duration_json(span.seconds, span.clock),
                     format_duration_in_two_units(span.seconds, first, second, locale)});
  }
  // remembered_largest_unit has already ruled out times of day, which is why the JSON is built
  // with false for the clock.
  if (const std::optional<std::int64_t> largest = remembered_largest_unit(span, notes)) {
    return timespan({duration_json(span.seconds, false, *largest),
                     format_duration(span.seconds, locale, *largest)});
  }
  // The calendar's parts describe this span only while their total equals its seconds; after
  // further arithmetic they would show a stale answer.
  if (const std::optional<CalendarSpan>& calendar = notes.calendar_span;
      calendar && !span.clock && calendar->total_seconds == span.seconds) {
    // For 1 year, 2 months, 3 days and 14400 seconds, this gives 14 months and a rest of 14400 + 3
    // × 86400 = 273600 seconds.
    const std::int64_t months = calendar->years * 12 + calendar->months;
    const Result<Decimal> rest =
        add_scaled(calendar->remaining_seconds, calendar->days, kSecondsPerDay);
    // Spans shorter than a month, and those whose rest overflows, go on to the general layout
    // below.
    if (months >= 1 && rest) return timespan(format_months_and_duration(months, *rest, locale));
  }
  return timespan({duration_json(span.seconds, span.clock), format_duration(span.seconds, locale)});
}

/// "00:01:05.25"
ResultPresentation present(const Laptime& lap, const ParserContext& parsed) {
  const LocaleProfile& locale = parsed.config().locale;
  // Rounding comes before the split into parts, so that a value just under 60 seconds carries into
  // the minutes instead of showing 60 in the seconds.
  const Decimal shown = lap.seconds.round(kMaxFractionDigits, Rounding::HalfAwayFromZero);
  const std::int64_t seconds = whole(shown);
  // Hours have no upper limit and two digits are only the least width: 360000 seconds show as
  // "100:00:00".
  std::string text = fmt::format("{}{:02}:{:02}:{:02}", shown.is_negative() ? "-" : "",
                                 seconds / 3600, seconds / 60 % 60, seconds % 60);
  // 65.25 leaves "0.25", of which ".25" is appended. A whole number has no point after
  // normalizing, so nothing is added.
  const std::string fraction = shown.fraction().abs().normalized().to_string();
  if (const std::size_t point = fraction.find('.'); point != std::string::npos) {
    text += fraction.substr(point);
  }
  return {localize_digits(locale, apply_decimal_separator(text, locale)), JsonText(), "laptime"};
}

/// "00:01:01:00": hours, minutes, seconds and frames.
ResultPresentation present(const Frametime& time, const ParserContext& parsed) {
  const LocaleProfile& locale = parsed.config().locale;
  // A rate of zero or less cannot divide the frames, so the zero time is shown instead.
  if (!time.frame_rate.is_positive()) {
    return {localize_digits(locale, "00:00:00:00"), JsonText(), "frametime"};
  }
  const std::int64_t frames = whole(time.frames);
  // Frames are counted in whole numbers per second, so 29.97 becomes 30. The lower limit of 1
  // keeps a rate such as 0.4, which rounds to 0, from causing a division by zero below.
  const std::int64_t rate = std::max<std::int64_t>(1, whole(time.frame_rate.round(0)));
  // At 30 frames a second, 1830 frames are 61 seconds with none left over, hence "00:01:01:00".
  const std::int64_t seconds = frames / rate;
  return {localize_digits(
              locale, fmt::format("{}{:02}:{:02}:{:02}:{:02}", sign_of(time.frames), seconds / 3600,
                                  seconds / 60 % 60, seconds % 60, frames % rate)),
          JsonText(), "frametime"};
}

Result<ResultPresentation> present(const Date& date, const ParserContext& parsed) {
  return present_instant(date.date, format_date_result(date.date, parsed.config()), parsed.clock());
}

Result<ResultPresentation> present(const NamedDate& date, const ParserContext& parsed) {
  // The name serves as the text unchanged; the JSON still carries the instant behind it.
  return present_instant(date.date, date.name, parsed.clock());
}

Result<ResultPresentation> present(const Datespan& span, const ParserContext& parsed) {
  // Both ends must have an instant before any text is made; the first failure is returned.
  const std::int64_t start = TRY(date_value_in_system_zone(span.start, parsed.clock()));
  const std::int64_t end = TRY(date_value_in_system_zone(span.end, parsed.clock()));
  return ResultPresentation{
      TRY(format_date_span(span.start, span.end.date, parsed.config().locale)),
      {{"end", format_unix_millis_iso(end)}, {"start", format_unix_millis_iso(start)}},
      "datespan"};
}

}  // namespace calculator
