/*
 * Checks the way from written dates to instants and back, with a fixed clock in Tokyo and New York
 * as the default zone. The cases centre on skipped and repeated hours, on which zone wins, and on
 * the limits of the range. Expected values are Unix milliseconds.
 */
#include "time/date_value.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

// 10 June 2026, 12:00 UTC, which is 21:00 in Tokyo.
const FixedClock kClock(absl::FromUnixSeconds(1781092800), *TimeZone::named("Asia/Tokyo"));

TEST(DateValue, BecomesAnInstantInItsZone) {
  const TimeZone new_york = *TimeZone::named("America/New_York");
  struct Row {
    DateValue value;
    Result<std::int64_t> millis;
  };
  const ZoneSpec berlin = ZoneSpec::named("Europe/Berlin");
  // On 8 March New York skips 2:30, which is read with the offset before the change and gives 7:30
  // UTC. On 1 November 1:30 comes twice and the first one counts. `ZoneSpec::system()` means the
  // clock's Tokyo, not the default zone. 93599 seconds is the largest offset allowed, one more
  // fails.
  const Row rows[] = {
      {{.date = {2026, 3, 8}}, 1772946000000},
      {{.time_of_day = TimeOfDay{2, 30}, .date = {2026, 3, 8}}, 1772955000000},
      {{.time_of_day = TimeOfDay{1, 30}, .date = {2026, 11, 1}}, 1793511000000},
      {{.zone = berlin, .date = {2026, 6, 10}}, 1781042400000},
      {{.zone = ZoneSpec::system(), .date = {2026, 6, 10}}, 1781017200000},
      {{.zone = ZoneSpec::fixed(93599), .date = {2026, 6, 10}}, 1781049600000 - 93599000},
      {{.instant_ms = 7, .zone = berlin, .date = {2026, 6, 10}}, 7},
      {{.zone = ZoneSpec::fixed(93600), .date = {2026, 6, 10}}, error_out_of_range()},
      {{.zone = ZoneSpec::named("../../../etc/hostname")}, error_unrecognized("timezone")},
      {{.date = {9999, 12, 31}}, error_unrecognized("date")},
  };
  for (const Row& row : rows) {
    EXPECT_EQ(date_value_to_unix_millis(row.value, new_york, kClock), row.millis);
  }
}

TEST(DateValue, OfTwoInstantsTheReferenceDecides) {
  const TimeZone new_york = *TimeZone::named("America/New_York");
  constexpr std::int64_t kFirst = 1793511000000;
  // The second 1:30 comes an hour later, after the clocks went back.
  constexpr std::int64_t kSecond = kFirst + 3600000;
  const DateValue value{
      .time_of_day = TimeOfDay{1, 30}, .date = {2026, 11, 1}, .display = DateDisplay::DateTime};
  struct Row {
    std::int64_t reference;
    bool prefer_earlier_if_ahead;
    std::int64_t chosen;
  };
  // Tests both sides of each switch: with true the later instant is chosen from the first one on,
  // with false only from the second one on.
  for (const Row& row : {Row{kFirst - 1, true, kFirst}, Row{kFirst, true, kSecond},
                         Row{kSecond - 1, false, kFirst}, Row{kSecond, false, kSecond}}) {
    const ZonedTime reference{absl::FromUnixMillis(row.reference), new_york};
    EXPECT_EQ(date_value_to_unix_millis_near(value, reference, row.prefer_earlier_if_ahead, kClock),
              row.chosen);
  }
}

TEST(DateValue, InstantsHaveAFirstAndALast) {
  EXPECT_EQ(format_unix_millis_iso(0), "1970-01-01T00:00:00.000Z");
  // One millisecond before 1970 must round down into the previous second, not towards zero.
  EXPECT_EQ(format_unix_millis_iso(-1), "1969-12-31T23:59:59.999Z");
  EXPECT_EQ(format_unix_millis_iso(kMaxUnixMillis), "9999-12-30T22:00:00.000Z");
  EXPECT_EQ(format_unix_millis_iso(kMaxUnixMillis + 1), "");
  EXPECT_EQ(format_unix_millis_iso(kMinUnixMillis), "-9999-01-02T01:59:59.000Z");
  EXPECT_EQ(format_unix_millis_iso(kMinUnixMillis - 1), "");

  const auto last = date_value_from_unix_millis(kMaxUnixMillis, DateDisplay::DateTime, kClock);
  ASSERT_TRUE(last);
  EXPECT_EQ(last->date, (CivilDate{9999, 12, 31}));
  // 22:00 UTC is 7:00 of the next day in Tokyo, so the local date is the last one there is.
  EXPECT_EQ(last->time_of_day, TimeOfDay{7});
  EXPECT_EQ(date_value_from_unix_millis(kMaxUnixMillis + 1, DateDisplay::Date, kClock),
            error_out_of_range());
}

}  // namespace
}  // namespace calculator
