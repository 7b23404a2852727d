// Time zones: what the clocks of a place show at an instant, and which instants a clock's reading
// can mean.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include <absl/time/time.h>

#include "calc_error.h"
#include "time/civil.h"

namespace calculator {

/// Instants that dates can have: -9999-01-02T01:59:59Z to 9999-12-30T22:00:00Z.
inline constexpr std::int64_t kMinUnixMillis = -377705023201000;
inline constexpr std::int64_t kMaxUnixMillis = 253402207200000;

/// Fixed offsets reach from -25:59:59 to +25:59:59.
inline constexpr int kMaxZoneOffset = 93599;

/// The offsets that a local time can have. They differ only where clocks went back and the time
/// came twice; a time that clocks skipped has the offset in force before the gap.
struct LocalOffsets {
  int earlier = 0;  // the offset that gives the earlier instant
  int later = 0;
};

class ZoneRule;

/// A zone of the database, a rule, or a fixed offset. Copies are cheap.
class TimeZone {
 public:
  TimeZone() = default;  // UTC
  static TimeZone fixed(int offset_seconds);
  /// Only names that `available_zone_names` lists, in any case; nothing else reaches the file
  /// system.
  static std::optional<TimeZone> named(std::string_view name);
  /// What the TZ variable or the link /etc/localtime can hold: the name of a zone, a rule
  /// ("CET-1CEST,M3.5.0,M10.5.0/3"), or the path of a compiled zone, which has a name only in the
  /// database.
  static std::optional<TimeZone> from_system_text(std::string_view text);

  /// Seconds east of UTC.
  int offset_at(absl::Time instant) const;
  /// The abbreviation in use at the instant ("CEST"), or the offset as text where there is none.
  std::string abbreviation_at(absl::Time instant) const;
  LocalOffsets offsets_of(CivilDate date, TimeOfDay time) const;
  /// "Europe/Berlin"; empty where the zone is not known by a name.
  std::string_view name() const { return name_; }

 private:
  /// Fixed offsets may exceed a day, which absl::TimeZone does not allow.
  using Definition = std::variant<int, absl::TimeZone, std::shared_ptr<const ZoneRule>>;

  explicit TimeZone(Definition definition, std::string_view name = {});

  Definition definition_ = 0;
  std::string_view name_;
};

/// The names of the zone database in its order; they live as long as the program.
std::span<const std::string_view> available_zone_names();
/// The listed name that equals the text when case is ignored.
std::optional<std::string_view> find_zone_name(std::string_view text);

/// An instant together with the zone whose clocks are read.
struct ZonedTime {
  absl::Time instant;
  TimeZone zone;

  std::int64_t unix_millis() const;
  CivilDate date() const;
  TimeOfDay time_of_day() const;
};

}  // namespace calculator
