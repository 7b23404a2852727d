/*
 * Parses zone rules and decides which of their two settings holds at an instant. A reader consumes
 * the text piece by piece, and `parse` gives up at the first piece that is missing or out of
 * range. `setting_at` then places both changes in the instant's year and compares them with the
 * local standard time, so nothing is precomputed per year.
 */
#include "time/zone_rule.h"

#include <algorithm>

#include "text/ascii.h"

namespace calculator {

/// Reads a rule from the left; every function answers whether its piece was there.
class ZoneRule::Reader {
 public:
  explicit Reader(std::string_view text) : rest_(text) {}

  bool at_end() const { return rest_.empty(); }

  bool next_is(char c) const { return rest_.starts_with(c); }

  bool eat(char c) {
    if (!next_is(c)) return false;
    rest_.remove_prefix(1);
    return true;
  }

  bool number(int& value, int least, int most) {
    // More than three digits are refused, so the value cannot overflow. The digits are consumed
    // even when the range check fails, so a caller must give up then.
    const std::size_t length = std::min(rest_.find_first_not_of("0123456789"), rest_.size());
    if (length == 0 || length > 3) return false;
    value = 0;
    for (char digit : rest_.substr(0, length)) value = value * 10 + (digit - '0');
    rest_.remove_prefix(length);
    return value >= least && value <= most;
  }

  /// "5", "-5:30", "+5:30:15"
  bool duration(int& seconds, int most_hours) {
    const bool negative = eat('-');
    if (!negative) eat('+');
    int hours = 0, minutes = 0, rest = 0;
    if (!number(hours, 0, most_hours)) return false;
    // Minutes and seconds are optional, but a colon must be followed by its number.
    if (eat(':') && !number(minutes, 0, 59)) return false;
    if (eat(':') && !number(rest, 0, 59)) return false;
    seconds = hours * 3600 + minutes * 60 + rest;
    // The sign covers the whole duration: "-5:30" is -19800.
    if (negative) seconds = -seconds;
    return true;
  }

  /// "CEST", "<+0330>"
  bool abbreviation(std::string& name) {
    // Without brackets a digit or sign ends the name, which is how "EST5EDT" splits.
    const bool quoted = eat('<');
    const auto end = std::find_if_not(rest_.begin(), rest_.end(), [&](char c) {
      return is_ascii_letter(c) || (quoted && (is_ascii_digit(c) || c == '+' || c == '-'));
    });
    name.assign(rest_.begin(), end);
    rest_.remove_prefix(name.size());
    return name.size() >= 3 && (!quoted || eat('>'));
  }

  bool change(Change& change) {
    if (eat('M')) {
      change.kind = Change::Kind::WeekdayOfMonth;
      if (!number(change.month, 1, 12) || !eat('.') || !number(change.week, 1, 5) || !eat('.') ||
          !number(change.day, 0, 6)) {
        return false;
      }
    } else if (eat('J')) {
      change.kind = Change::Kind::DayWithoutLeap;
      if (!number(change.day, 1, 365)) return false;
    } else {
      change.kind = Change::Kind::DayWithLeap;
      if (!number(change.day, 0, 365)) return false;
    }
    // Without a time the default of 02:00 stays. Times may be negative or exceed a day and then
    // move the change to another date.
    return !eat('/') || duration(change.time, 167);
  }

 private:
  std::string_view rest_;
};

std::optional<ZoneRule> ZoneRule::parse(std::string_view text) {
  Reader reader(text);
  ZoneRule rule;
  int west = 0;
  if (!reader.abbreviation(rule.standard_.abbreviation) || !reader.duration(west, 24)) return {};
  rule.standard_.offset = -west;
  if (reader.at_end()) return rule;

  Daylight& daylight = rule.daylight_.emplace();
  if (!reader.abbreviation(daylight.setting.abbreviation)) return {};
  // Daylight time is one hour further east unless the text says otherwise: for "CET-1CEST" west
  // goes from -3600 to -7200, an offset of +7200.
  west -= 3600;
  if (!reader.at_end() && !reader.next_is(',') && !reader.duration(west, 24)) return {};
  daylight.setting.offset = -west;
  // Without days for the changes, those of the United States hold.
  if (reader.at_end()) reader = Reader(",M3.2.0,M11.1.0");
  if (!reader.eat(',') || !reader.change(daylight.start) || !reader.eat(',') ||
      !reader.change(daylight.end) || !reader.at_end()) {
    return {};
  }
  return rule;
}

absl::CivilSecond ZoneRule::Change::in_year(std::int64_t year) const {
  absl::CivilDay date(year, 1, 1);
  switch (kind) {
    case Kind::WeekdayOfMonth: {
      const absl::CivilMonth in_month(year, month);
      const absl::CivilDay first(in_month);
      const int first_weekday = (static_cast<int>(absl::GetWeekday(first)) + 1) % 7;  // Sunday 0
      // For M3.5.0 in 2060, 1 March is a Monday (1), so the first Sunday is 6 days on, the 7th.
      // Four weeks later is 4 April, outside March, and the step back gives 28 March.
      date = first + (day - first_weekday + 7) % 7 + 7 * (week - 1);
      if (absl::CivilMonth(date) != in_month) date -= 7;
      break;
    }
    case Kind::DayWithoutLeap: {
      // In a common year CivilDay turns 29 February into 1 March, so the month tells leap years
      // apart.
      const bool after_leap_day = day >= 60 && absl::CivilDay(year, 2, 29).month() == 2;
      date += day - 1 + after_leap_day;
      break;
    }
    case Kind::DayWithLeap:
      date += day;
      break;
  }
  return absl::CivilSecond(date) + time;
}

const ZoneRule::Setting& ZoneRule::setting_at(absl::Time instant) const {
  if (!daylight_) return standard_;
  // Both changes are compared as standard time shows them.
  const absl::CivilSecond local =
      absl::ToCivilSecond(instant + absl::Seconds(standard_.offset), absl::UTCTimeZone());
  const absl::CivilSecond start = daylight_->start.in_year(local.year());
  // The end is written in daylight time, so the saving is taken off: 03:00 CEST becomes 02:00 CET.
  const absl::CivilSecond end =
      daylight_->end.in_year(local.year()) - (daylight_->setting.offset - standard_.offset);
  // Where the start comes after the end, as in the south, summer spans the new year: it holds
  // before the end or from the start on.
  const bool is_daylight =
      start < end ? start <= local && local < end : local < end || start <= local;
  return is_daylight ? daylight_->setting : standard_;
}

}  // namespace calculator
