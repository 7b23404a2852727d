// Zone rules as the TZ variable holds them: "CET-1CEST,M3.5.0,M10.5.0/3". Offsets count west of
// UTC there, and east of it everywhere else.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include <absl/time/time.h>

namespace calculator {

class ZoneRule {
 public:
  /// One of the two settings of the clocks.
  struct Setting {
    std::string abbreviation;
    int offset = 0;
  };

  static std::optional<ZoneRule> parse(std::string_view text);

  const Setting& standard() const { return standard_; }
  /// The same as `standard` in a zone without daylight-saving time.
  const Setting& daylight() const { return daylight_ ? daylight_->setting : standard_; }
  const Setting& setting_at(absl::Time instant) const;

 private:
  /// A day of each year and a time on it, in seconds after midnight.
  struct Change {
    enum class Kind : std::uint8_t {
      WeekdayOfMonth,  // "M3.5.0": the fifth or last Sunday of March
      DayWithoutLeap,  // "J60": 1 March in every year
      DayWithLeap,     // "59": counted from 0, with 29 February
    };
    Kind kind = Kind::WeekdayOfMonth;
    int month = 0;
    int week = 0;
    int day = 0;
    int time = 2 * 3600;

    absl::CivilSecond in_year(std::int64_t year) const;
  };
  struct Daylight {
    Setting setting;
    Change start;
    Change end;
  };
  class Reader;

  Setting standard_;
  std::optional<Daylight> daylight_;
};

}  // namespace calculator
