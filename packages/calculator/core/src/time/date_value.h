// A date or time as a user writes and reads it, and its way to an instant and back.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "calc_error.h"
#include "time/civil.h"
#include "time/clock.h"
#include "time/time_zone.h"

namespace calculator {

/// The zone in which a date is meant. `System` is looked up at each use.
struct ZoneSpec {
  enum class Kind : std::uint8_t { Named, FixedOffset, System };

  Kind kind = Kind::System;
  std::int32_t offset_seconds = 0;  // FixedOffset
  std::string_view name;            // Named: one of `available_zone_names`

  static constexpr ZoneSpec named(std::string_view name) { return {Kind::Named, 0, name}; }
  static constexpr ZoneSpec fixed(std::int32_t seconds) { return {Kind::FixedOffset, seconds, {}}; }
  static constexpr ZoneSpec system() { return {}; }

  friend bool operator==(const ZoneSpec&, const ZoneSpec&) = default;
};

enum class DateDisplay : std::uint8_t { Date, MonthYear, DateTime, DateTimeSeconds };

/// How the civil fields came about. Anything but `AsWritten` makes conversions of a mere date
/// ignore the exact instant.
enum class CivilOverride : std::uint8_t {
  AsWritten,
  TimePutOnDate,
  NextOccurrence,  // of a time of day, in the picker modes
};

/// The calendar systems that `calendar/calendar_system.h` knows.
enum class CalendarId : std::uint8_t {
  Buddhist,
  Chinese,
  Coptic,
  Korean,
  Ethiopic,
  EthiopicFromCreation,  // the same days, but years are counted from the creation of the world
  Gregorian,
  Hebrew,
  Indian,
  IslamicCivil,
  IslamicSighted,
  IslamicAstronomical,
  UmmAlQura,
  Iso,
  Japanese,
  Persian,
  Roc,
};

struct DateValue {
  std::optional<std::int64_t> instant_ms = {};  // exact; conversions return it unchanged
  std::optional<ZoneSpec> zone = {};            // absent: the zone of whoever asks
  std::optional<TimeOfDay> time_of_day = {};    // absent: midnight
  CivilDate date = {};

  bool gregorian_input = false;  // the month was written with a Gregorian month name
  bool coming_weekday = false;   // written as "friday" or "next friday"
  bool weekday_only = false;     // shown as a weekday alone
  bool with_weekday = false;     // shown with the weekday in front
  bool time_if_today = false;    // shown as a time alone while it is today
  bool year_omitted = false;     // shown without the year
  bool full_date = false;        // shown with the year even in the current one
  bool iso_output = false;
  bool ends_period = false;  // written as "end of june": time runs through that day
  CivilOverride civil_override = CivilOverride::AsWritten;
  /// Absent: the year was given. False: inferred, may be rolled back or forward. True: inferred,
  /// may only be rolled forward.
  std::optional<bool> inferred_year = {};
  DateDisplay display = DateDisplay::Date;
  CalendarId calendar = CalendarId::Gregorian;

  bool has_time() const { return display >= DateDisplay::DateTime; }
  /// Whether a time was meant. "Friday" has a noon, but means the day.
  bool is_moment() const { return has_time() || time_if_today; }
  friend bool operator==(const DateValue&, const DateValue&) = default;
};

Result<TimeZone> time_zone_from_spec(const ZoneSpec& spec, const Clock& clock);

/// Where time runs to, or on from: the last day of a period counts whole.
Result<DateValue> with_whole_last_day(DateValue value);

/// Unix milliseconds of the value; without a zone of its own it is meant in `default_zone`.
Result<std::int64_t> date_value_to_unix_millis(const DateValue& value, const TimeZone& default_zone,
                                               const Clock& clock);
/// As above in the system's zone.
Result<std::int64_t> date_value_in_system_zone(const DateValue& value, const Clock& clock);
/// The same, but of two instants that a repeated hour allows the one that fits the reference.
Result<std::int64_t> date_value_to_unix_millis_near(const DateValue& value,
                                                    const ZonedTime& reference,
                                                    bool prefer_earlier_if_ahead,
                                                    const Clock& clock);

struct LocalInstants {
  absl::Time earlier;
  absl::Time later;
};
Result<LocalInstants> local_time_candidates(CivilDate date, TimeOfDay time, const TimeZone& zone);

Result<ZonedTime> zoned_time_from_unix_millis(std::int64_t millis, const TimeZone& zone);
Result<DateValue> date_value_from_unix_millis(std::int64_t millis, DateDisplay display,
                                              const Clock& clock);
/// "1970-01-01T00:00:00.000Z"; empty when out of range.
std::string format_unix_millis_iso(std::int64_t millis);

Result<DateValue> now_in_zone(const ZoneSpec& spec, const Clock& clock);
/// The date of `now` in the value's own zone, else in the zone of `now`.
CivilDate today_in_value_zone(const DateValue& value, const ZonedTime& now, const Clock& clock);

}  // namespace calculator
