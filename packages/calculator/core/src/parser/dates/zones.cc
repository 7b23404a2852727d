// Time zones as users name them: "UTC+5:30", "PST", "New York".
#include <limits>

#include <fmt/format.h>

#include "lexer/place_at.h"
#include "parser/parser.h"
#include "text/ascii.h"
#include "time/zone_abbreviation.h"
#include "time/zoned_dates.h"

namespace calculator {
namespace {

// Turns a written zone into a ZoneSpec and moves date values between zones. parse_time_zone_spec
// tries UTC or GMT with an offset, then abbreviations, then places, and each success goes through
// remember, which stores the place in the notes beside the returned zone. The lookahead functions
// take token distances and leave the position alone, so a rejected offset costs nothing.
// rezone_date_value later applies the zones to a date that was read without them.
constexpr std::int64_t kMaxOffset = 14 * kSecondsPerHour;

/// An offset as it was written after the sign: "5", "5:30".
struct WrittenOffset {
  // Without its sign, which parse_utc adds to both the seconds and the text.
  std::int64_t seconds = 0;
  std::string text;
};

/// "hours" in "5pm UTC + 2 hours": the number before it is no offset.
bool is_duration_unit(const ParserContext& context, std::uint32_t token) {
  const auto unit = find_unit(context.token_source_text(token), context.measurement_system());
  return unit && unit_at(*unit).type == UnitType::Duration;
}

std::optional<WrittenOffset> offset_at(const ParserContext& context, std::uint32_t token) {
  // This goes first, since "0530" is also a whole number and would otherwise be read as 530 hours.
  if (const auto seconds = hours_and_minutes_at(context, token)) {
    return WrittenOffset{*seconds,
                         fmt::format("{}:{:02}", *seconds / kSecondsPerHour, *seconds / 60 % 60)};
  }
  const auto* number = context.peek_as<token::Number>(token);
  if (number == nullptr || is_duration_unit(context, token + 1)) return std::nullopt;
  const auto hours = number->value.to_int64();
  // The bound keeps the product with 3600 within 64 bits; the limit for real zones is checked in
  // parse_utc.
  if (!number->value.is_integer() || !hours || *hours > std::numeric_limits<std::int32_t>::max()) {
    return std::nullopt;
  }
  return WrittenOffset{*hours * kSecondsPerHour, std::to_string(*hours)};
}

/// "UTC", "GMT+2". Other signs and what follows them are left: "UTC + x".
std::optional<ZonePlace> parse_utc(ParserContext& context, std::string name) {
  const bool east = context.peek_is(Symbol::Plus, 1);
  const bool west = context.peek_is(Symbol::Minus, 1);
  const auto offset = east || west ? offset_at(context, 2) : std::nullopt;
  // Only the name is consumed, so in "UTC + 2 hours" the sign and the amount remain for the
  // expression.
  if (!offset) {
    ++context.position;
    return ZonePlace{std::move(name), ZoneSpec::fixed(0)};
  }
  // 14 hours exactly are accepted. Beyond that the whole zone is refused with the position
  // unmoved, and the limit also makes the value fit 32 bits.
  if (offset->seconds > kMaxOffset) return std::nullopt;
  // Name, sign and offset are one token each. "GMT-3" becomes -10800 seconds.
  context.position += 3;
  const auto seconds = static_cast<std::int32_t>(offset->seconds);
  return ZonePlace{name + (east ? '+' : '-') + offset->text,
                   ZoneSpec::fixed(east ? seconds : -seconds)};
}

std::optional<ZoneSpec> remember(ParserContext& context, ZoneReference place, ZoneSpec zone) {
  context.edit_notes().place = std::move(place);
  return zone;
}

}  // namespace

// Accepts "5:30" and a number written with four characters, such as "0530". There is no upper
// limit for the hours here, so callers must set their own.
std::optional<std::int64_t> hours_and_minutes_at(const ParserContext& context,
                                                 std::uint32_t token) {
  if (const auto* time = context.peek_as<token::ClockTime>(token)) {
    if (time->groups != 2 || time->has_fraction) return std::nullopt;
    return time->seconds.to_int64();
  }
  const Token* written = context.peek(token);
  const auto* number = context.peek_as<token::Number>(token);
  if (number == nullptr || !number->value.is_integer() || written->end - written->start != 4) {
    return std::nullopt;
  }
  const std::string_view next = context.token_source_text(token + 1);
  // A unit behind the number makes it an amount, unless the word also starts a conversion.
  const bool amount = !is_conversion_word(next) && find_unit(next, context.measurement_system());
  // No zone is 8 minutes off: "8.00" is a number of hours. "9e25" is neither.
  const std::int64_t digits = number->value.to_int64().value_or(-1);
  // "0530" gives 530, so 5 hours and 30 minutes or 19800 seconds; "0560" fails because of its 60
  // minutes. A number too large for 64 bits has become -1 and fails too.
  const bool is_offset = digits == 0 || (digits >= 15 && digits <= 9999 && digits % 100 < 60);
  if (amount || !is_offset) return std::nullopt;
  return digits / 100 * kSecondsPerHour + digits % 100 * 60;
}

std::optional<ZoneSpec> parse_time_zone_spec(ParserContext& context, bool explicit_zone) {
  // A place left by an earlier zone must not outlive a failed reading. The test avoids editing the
  // notes when there is nothing to clear.
  if (context.notes().place) context.edit_notes().place.reset();
  if (const auto* word = context.peek_as<token::Word>()) {
    std::string name = to_ascii_upper(word->text);
    if (name == "UTC" || name == "GMT") {
      const auto utc = parse_utc(context, std::move(name));
      return utc ? remember(context, *utc, utc->zone) : std::nullopt;
    }
    if (const auto zone = lookup_zone_abbreviation(word->text)) {
      ++context.position;
      return remember(context, ZonePlace{std::move(name), *zone}, *zone);
    }
  }
  Attempt attempt(context);
  const std::optional<ZoneReference> place = parse_time_zone_name(context, explicit_zone);
  const auto zone = place ? canonical_time_zone_id(*place) : std::nullopt;
  // The name has been consumed by now, and the Attempt puts it back when the place has no usable
  // zone.
  if (!zone || zone->empty()) return std::nullopt;
  attempt.keep();
  return remember(context, *place, ZoneSpec::named(*zone));
}

std::optional<ZoneReference> parse_time_zone_name(ParserContext& context, bool explicit_zone) {
  if (explicit_zone) {
    if (const auto* record = context.peek_as<token::ProviderRecord>()) {
      ++context.position;
      return *record->place;
    }
    context.record_unmatched_token();
  }
  // A place can span several tokens, as "New York" does, and the position moves by all of them.
  const NamedPlace found = find_place_at(context.tokens(), context.position);
  if (found.place == nullptr) return std::nullopt;
  if (found.tokens == 1 && found.place->kind == PlaceKind::Airport) {
    context.annotate_token(context.position, "timezone");
  }
  context.position += found.tokens;
  return found.place;
}

Result<DateValue> rezone_date_value(const DateValue& date, const ZoneSpec& written_in,
                                    const std::optional<ZoneSpec>& shown_in, const Clock& clock) {
  const TimeOfDay time = date.time_of_day.value_or(TimeOfDay{});
  DateValue result;
  // Which day has the next 5pm depends on the zone. At 20:00 UTC it is tomorrow for UTC but still
  // today five hours further west, so the search is repeated in the written zone and the date
  // found earlier is not used.
  if (date.civil_override == CivilOverride::NextOccurrence) {
    const ZonedTime now{clock.now(), TRY(time_zone_from_spec(written_in, clock))};
    const ZonedTime next =
        TRY(next_time_of_day(time.seconds_after_midnight(), now, TimeDirection::Forward));
    result = TRY(date_value_from_millis_in_zone(next.unix_millis(),
                                                shown_in.value_or(ZoneSpec::system()), clock));
  } else {
    result = TRY(date_in_zone(date.date, time, written_in, shown_in, clock));
  }
  // The result was built anew, so what describes the way the date was written is carried over.
  result.gregorian_input = date.gregorian_input;
  result.calendar = date.calendar;
  result.weekday_only = date.weekday_only;
  // With a time that was put on today, the display chosen by the conversion stands.
  if (!date.time_if_today) {
    result.time_if_today = false;
    result.display = date.display;
  }
  return result;
}

}  // namespace calculator
