// Dates and times in digits: "2024-03-05T14:30Z", "5.3.2024", "1:30", "9h30".
#include <array>
#include <cstdint>
#include <limits>
#include <optional>

#include "calendar/calendar_system.h"
#include "lexer/line_scan.h"
#include "text/ascii.h"
#include "text/unicode.h"
#include "time/time_zone.h"

namespace calculator {
namespace {

/// Reads a form of fixed digits and signs. After the first that differs nothing more is read.
class FixedForm {
 public:
  // Moves a position of its own, so the scan stays where it was when the form does not fit.
  FixedForm(const LineScan& scan) : scan_(scan), position_(scan.position) {}

  // Once false it stays false, so a caller can read several parts and ask once at the end. Values
  // read after a mismatch, or cut short by it, mean nothing.
  bool matches() const { return matches_; }
  std::size_t position() const { return position_; }
  char32_t next() const { return scan_.at(position_); }

  int digits(int count) {
    int value = 0;
    for (; count > 0 && matches_; --count) {
      matches_ = is_ascii_digit(next());
      if (matches_) value = value * 10 + static_cast<int>(scan_.at(position_++) - U'0');
    }
    return value;
  }
  void sign(char32_t expected) { matches_ = matches_ && eat(expected); }
  // For signs that may be absent: a mismatch leaves matches() as it was.
  bool eat(char32_t expected) {
    if (next() != expected) return false;
    ++position_;
    return true;
  }
  /// A fraction of a second, rounded down to milliseconds.
  int milliseconds() {
    const std::size_t start = position_;
    int value = 0;
    // Digits after the third are passed over but not counted: ".1239" gives 123. ".5" gives 5,
    // which the loop below scales twice to 500.
    for (; is_ascii_digit(next()); ++position_) {
      if (position_ < start + 3) value = value * 10 + static_cast<int>(next() - U'0');
    }
    matches_ = matches_ && position_ > start;
    for (std::size_t read = position_ - start; read < 3; ++read) value *= 10;
    return value;
  }

 private:
  const LineScan& scan_;
  std::size_t position_;
  bool matches_ = true;
};

/// YYYY-MM-DDTHH:MM[:SS[.F]][Z|±HH:MM]
std::optional<std::int64_t> datestamp_millis(FixedForm& form) {
  const int year = form.digits(4);
  form.sign(U'-');
  const int month = form.digits(2);
  form.sign(U'-');
  const int day = form.digits(2);
  form.sign(U'T');
  const int hour = form.digits(2);
  form.sign(U':');
  const int minute = form.digits(2);
  // Everything up to here is required. The optional parts are tried only once it fits.
  if (!form.matches()) return std::nullopt;

  int second = 0;
  int millisecond = 0;
  bool has_fraction = false;
  if (form.eat(U':')) {
    second = form.digits(2);
    has_fraction = form.eat(U'.');
    if (has_fraction) millisecond = form.milliseconds();
  }
  // Without a mark the time counts as UTC, but a letter or digit right after it spoils the form,
  // as in "14:30x".
  std::int64_t offset = 0;
  const char32_t mark = form.next();
  if (mark == U'+' || mark == U'-') {
    form.sign(mark);
    // "+05:30" makes 18000 and then 19800 seconds. They are subtracted below, so 14:30 there is
    // 09:00 in UTC.
    offset = form.digits(2) * 3600;
    form.sign(U':');
    offset += form.digits(2) * 60;
    // Checked before the sign is applied, so one bound serves both directions.
    if (offset > kMaxZoneOffset) return std::nullopt;
    if (mark == U'-') offset = -offset;
  } else if (!form.eat(U'Z') && is_letter_or_digit(mark)) {
    return std::nullopt;
  }
  if (!form.matches() || !is_valid_date(year, month, day)) return std::nullopt;
  // 24:00 may close a day and comes out as midnight of the next, since 24 * 3600 seconds are a
  // full day. A written fraction rules it out, even ".0".
  const bool end_of_day = hour == 24 && minute == 0 && second == 0 && !has_fraction;
  if (!end_of_day && (hour > 23 || minute > 59 || second > 59)) return std::nullopt;

  const CivilDate date{static_cast<std::int16_t>(year), static_cast<std::uint8_t>(month),
                       static_cast<std::uint8_t>(day)};
  const std::int64_t seconds = days_between(CivilDate{}, date) * kSecondsPerDay + hour * 3600 +
                               minute * 60 + second - offset;
  // The milliseconds are added even when the seconds are negative: -1 and 500 make -500.
  const std::int64_t millis = seconds * 1000 + millisecond;
  if (millis < kMinUnixMillis || millis > kMaxUnixMillis) return std::nullopt;
  return millis;
}

struct DigitGroup {
  // Loses leading zeros, so the length is kept beside it: "05" is 5 with length 2, and the readers
  // below tell years, minutes and seconds by length.
  std::uint64_t value = 0;
  std::size_t length = 0;
};
/// The digits at the position; nothing when there are none or their number is too large.
std::optional<DigitGroup> digit_group(const LineScan& scan, std::size_t start) {
  DigitGroup group;
  for (; is_ascii_digit(scan.at(start + group.length)); ++group.length) {
    const std::uint64_t digit = scan.at(start + group.length) - U'0';
    // The builtins report a result that does not fit 64 bits, here a number above
    // 18446744073709551615.
    if (__builtin_mul_overflow(group.value, 10, &group.value) ||
        __builtin_add_overflow(group.value, digit, &group.value)) {
      return std::nullopt;
    }
  }
  if (group.length == 0) return std::nullopt;
  return group;
}

using DateGroups = std::array<DigitGroup, 3>;

/// Whether a year is written without its century: the last group or, in "26.6.9" where years come
/// first, the first one. Nothing when the groups are no date.
std::optional<bool> has_two_digit_year(const DateGroups& groups, char32_t separator,
                                       const CalculatorConfig& config) {
  // For other calendars the lengths settle nothing here; read_numeric_date() then asks
  // has_short_years().
  if (config.locale.calendar != CalendarId::Gregorian &&
      config.locale.calendar != CalendarId::Iso) {
    return false;
  }
  const auto [first, second, third] = groups;
  if (separator == U'.') {
    const DateStyle style = config.locale.date_style;
    const bool year_first = style == DateStyle::YearMonthDay && first.length == 2;
    // "5.3.24" has its short year last; "26.6.9" counts only where the year comes first, and
    // "1.2.3" gives false.
    return first.length <= 2 && second.length <= 2 && style != DateStyle::MonthDay &&
           (third.length == 2 || (year_first && third.length == 1));
  }
  if (separator != U'/' || first.length != 2 || second.length != 2 || third.length != 2) {
    return false;
  }
  // "10/12/24" could as well be two divisions, so the setting decides. "1/2/24" never gets here,
  // as each group needs two digits.
  if (!config.slash_dates) return std::nullopt;
  return true;
}

bool read_datestamp(LineScan& scan) {
  FixedForm form(scan);
  const std::optional<std::int64_t> millis = datestamp_millis(form);
  if (!millis) return false;
  scan.emit(token::Datestamp{*millis}, form.position());
  return true;
}

bool read_numeric_date(LineScan& scan) {
  constexpr std::size_t kYearLength = 4;
  DateGroups groups;
  std::size_t end = scan.position;
  char32_t separator = U'\0';
  for (std::size_t i = 0; i < groups.size(); ++i) {
    // Whatever follows the first group is taken for now. The loop only makes sure that the second
    // separator is the same; which signs are allowed is checked after it.
    if (i == 1) separator = scan.at(end);
    if (i > 0 && scan.at(end++) != separator) return false;
    const std::optional<DigitGroup> group = digit_group(scan, end);
    if (!group || group->length > kYearLength) return false;
    groups[i] = *group;
    end += group->length;
  }
  if (separator != U'-' && separator != U'.' && separator != U'/') return false;
  const char32_t next = scan.at(end);
  if ((next == U'.' || next == U'/') && is_ascii_digit(scan.at(end + 1))) return false;

  const auto [first, second, third] = groups;
  const std::optional<bool> two_digit_year = has_two_digit_year(groups, separator, scan.config);
  if (!two_digit_year) return false;
  const bool has_long_year =
      first.length == kYearLength || second.length == kYearLength || third.length == kYearLength;
  const LocaleProfile& locale = scan.config.locale;
  if (!has_long_year && !*two_digit_year && !has_short_years(locale.calendar)) return false;
  // "2024-03-05" is a date, while "2024-3-5" is left as a subtraction.
  if (separator == U'-' && first.length == kYearLength &&
      (second.length != 2 || third.length != 2)) {
    return false;
  }
  const bool may_begin_with_year = *two_digit_year && first.length == 2;
  const NumericDateParts parts{static_cast<std::int64_t>(first.value),
                               static_cast<std::int64_t>(second.value),
                               static_cast<std::int64_t>(third.value),
                               static_cast<char>(separator),
                               *two_digit_year,
                               may_begin_with_year};
  // Only tells whether the groups make a date; the token carries the parts and not this result.
  const auto date =
      date_from_numeric_parts(locale.date_style, locale.calendar, parts, *scan.config.clock);
  if (!date) return false;
  scan.emit(token::NumericDate{parts}, end);
  return true;
}

/// h:mm, h:mm:ss, also with a fraction of a second, and hh:mm:ss:ff.
Result<bool> read_clock_time(LineScan& scan) {
  constexpr std::size_t kMostGroups = 4;
  std::array<std::uint64_t, kMostGroups> groups{};
  std::size_t count = 0;
  std::size_t end = scan.position;
  // The loop's step passes over a colon that has a digit after it. The first group may have any
  // length, later ones need two digits, and a fifth ends the attempt.
  for (;; ++end) {
    const std::optional<DigitGroup> group = digit_group(scan, end);
    if (!group || count == kMostGroups || (count > 0 && group->length != 2)) return false;
    groups[count++] = group->value;
    end += group->length;
    if (scan.at(end) != U':' || !is_ascii_digit(scan.at(end + 1))) break;
  }
  if (count < 2) return false;

  std::optional<Decimal> fraction;
  const char32_t point = scan.at(end);
  if (count < kMostGroups && (point == U'.' || point == scan.config.locale.decimal_separator) &&
      is_ascii_digit(scan.at(end + 1))) {
    const std::size_t start = end + 1;
    for (end = start; is_ascii_digit(scan.at(end));) ++end;
    // Put together with a point of its own, because the line may have the locale's separator.
    fraction = Decimal::parse("0." + scan.text(start, end));
  }
  // A point left over here spoils the time: "1:30." or "1:30.5.2".
  if (scan.at(end) == U'.') return false;

  // Two groups with a fraction are the minutes and seconds of a lap.
  const bool lap = count == 2 && fraction;
  // The first group may fill 64 bits, so the product needs 128. "1:30" is 3600 + 1800 = 5400
  // seconds, but the lap "1:30.5" is 60 + 30 and the fraction. A missing third group is still 0.
  const uint128 first = uint128{groups[0]} * (lap ? 60 : 3600);
  const uint128 seconds = first + groups[1] * (lap ? 1 : 60) + groups[2];
  if (count == kMostGroups) {
    if (seconds > std::numeric_limits<std::uint64_t>::max()) return false;
    scan.emit(token::Timecode{static_cast<std::uint64_t>(seconds), groups[3]}, end);
    return true;
  }
  // "25:00" is emitted all the same, as 90000 seconds, but not marked as a valid clock time.
  const bool valid_clock = !fraction && groups[0] < 24 && groups[1] < 60 && groups[2] < 60;
  const Decimal whole = Decimal::from_parts(seconds, 0, false);
  scan.emit(token::ClockTime{TRY(checked_add(whole, fraction.value_or(Decimal()))),
                             static_cast<int>(count), fraction.has_value(), valid_clock},
            end);
  return true;
}

/// "9h30"
bool read_hour_h_minute(LineScan& scan) {
  const std::optional<DigitGroup> hour = digit_group(scan, scan.position);
  if (!hour || hour->length > 2) return false;
  const std::size_t mark = scan.position + hour->length;
  if (to_lower(scan.at(mark)) != U'h') return false;
  const std::optional<DigitGroup> minute = digit_group(scan, mark + 1);
  if (!minute || minute->length != 2 || hour->value > 23 || minute->value > 59) return false;
  // The mark and two digits, which the length check above guarantees. "9h30" gives 34200 seconds.
  const std::size_t end = mark + 3;
  if (is_letter_or_digit(scan.at(end))) return false;
  scan.emit(token::ClockTime{hour->value * 3600 + minute->value * 60, 2, false, true}, end);
  return true;
}

}  // namespace

/// Most numbers are none: what follows the first digits tells.
Result<bool> read_date_or_time(LineScan& scan) {
  const std::size_t end = end_of_digits(scan.characters, scan.position);
  if (!is_ascii_digit(scan.at(end + 1))) return false;
  const char32_t mark = scan.at(end);
  switch (mark) {
    case U'-':
    case U'.':
    case U'/':
      // The same mark has to follow the next digits too, so "3.14" and "10/2" drop out before any
      // group is read.
      if (scan.at(end_of_digits(scan.characters, end + 1)) != mark) return false;
      // The datestamp goes first: from "2024-03-05T14:30Z" the other reader could take the date
      // alone and leave "T14:30Z" behind.
      return (mark == U'-' && read_datestamp(scan)) || read_numeric_date(scan);
    case U':':
      return read_clock_time(scan);
    case U'h':
    case U'H':
      return read_hour_h_minute(scan);
    default:
      return false;
  }
}

}  // namespace calculator
