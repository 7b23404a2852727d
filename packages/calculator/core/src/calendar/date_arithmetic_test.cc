/*
 * Checks that calendar units keep the wall-clock time while clock units count real seconds, and
 * what the result then shows. The fixed clock makes this visible: the next day in New York has
 * only 23 hours, so a day and 24 hours end an hour apart. Moves of a given date and moves from a
 * base time are tested separately, with errors of unit and range for both kinds of amount.
 */
#include "calendar/date_arithmetic.h"

#include <gtest/gtest.h>

#include "units/catalog.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

absl::Time parse_time(const char* text) {
  absl::Time time;
  EXPECT_TRUE(absl::ParseTime(absl::RFC3339_full, text, &time, nullptr)) << text;
  return time;
}

/// Noon in New York, the day before clocks go forward.
const FixedClock kClock(parse_time("2026-03-07T12:00:00-05:00"),
                        *TimeZone::named("America/New_York"));

// Takes text so that amounts beyond 64 bits can be written; the text must be a valid number, as
// the result is dereferenced unchecked.
Quantity quantity(std::string_view value, UnitRow unit) {
  return {*Decimal::parse(value), {.row = unit}};
}

DateValue now() { return *now_in_zone(ZoneSpec::system(), kClock); }

TEST(DateArithmetic, DaysMoveTheDateAndHoursTheInstant) {
  struct Row {
    CalcValue duration;
    const char* instant;
  };
  // The clock stands at 17:00 UTC. One day later noon is 16:00 UTC, but 24 hours later it is 17:00
  // again. 1.5 days go to noon on 8 March and 12 hours on, to midnight. The start is a Saturday,
  // so one weekday leads to Monday, and the plain number counts days.
  const Row rows[] = {
      {quantity("1", "days"_unit), "2026-03-08T16:00:00.000Z"},
      {quantity("24", "hours"_unit), "2026-03-08T17:00:00.000Z"},
      {Timespan{86400}, "2026-03-08T17:00:00.000Z"},
      {quantity("1.5", "days"_unit), "2026-03-09T04:00:00.000Z"},
      {quantity("-1", "months"_unit), "2026-02-07T17:00:00.000Z"},
      {quantity("1", "weekdays"_unit), "2026-03-09T16:00:00.000Z"},
      {quantity("2", "fortnights"_unit), "2026-04-04T16:00:00.000Z"},
      {Number{3}, "2026-03-10T16:00:00.000Z"},
  };
  DateValue start = now();
  // With a zone of its own the value would stay a mere time after a move by hours, and the check
  // of `time_if_today` would fail for those rows.
  start.zone.reset();
  for (const Row& row : rows) {
    const auto moved = add_quantity_to_date(start, row.duration, false, kClock);
    ASSERT_TRUE(moved) << row.instant;
    const DateValue& date = std::get<Date>(*moved).date;
    EXPECT_EQ(format_unix_millis_iso(date.instant_ms.value()), row.instant);
    // The start was an exact instant, so `finish_move` has to undo the mark that moving the date
    // leaves.
    EXPECT_EQ(date.civil_override, CivilOverride::AsWritten);
    EXPECT_FALSE(date.time_if_today);
  }
}

TEST(DateArithmetic, WhatIsShownFollowsTheUnit) {
  const auto add = [](const DateValue& date, const CalcValue& duration) {
    return std::get<Date>(add_quantity_to_date(date, duration, false, kClock).value()).date;
  };
  const DateValue monday{.date = {2026, 3, 9}, .weekday_only = true};
  const DateValue next_monday = add(monday, quantity("1", "weeks"_unit));
  EXPECT_EQ(next_monday.date, (CivilDate{2026, 3, 16}));
  EXPECT_TRUE(next_monday.with_weekday && !next_monday.weekday_only);
  EXPECT_EQ(next_monday.display, DateDisplay::Date);

  // Without a time of day the hours count from midnight, which gives 02:00.
  const DateValue today{.date = {2026, 3, 7}};
  const DateValue two_hours_on = add(today, quantity("2", "hours"_unit));
  EXPECT_EQ(two_hours_on.time_of_day, TimeOfDay{2});
  EXPECT_EQ(two_hours_on.civil_override, CivilOverride::TimePutOnDate);
  EXPECT_EQ(two_hours_on.display, DateDisplay::DateTime);

  // 14:00 is still the same day, so the time alone is enough. The next two leave the day: whole
  // days show a date, and a part of a day adds the time.
  EXPECT_TRUE(add(now(), quantity("2", "hours"_unit)).time_if_today);
  EXPECT_EQ(add(now(), quantity("2", "days"_unit)).display, DateDisplay::Date);
  EXPECT_EQ(add(now(), quantity("1.5", "days"_unit)).display, DateDisplay::DateTime);
}

TEST(DateArithmetic, CalendarPartsAreAppliedOneAfterAnother) {
  // The total of 1 second contradicts the parts on purpose: the dates below come out only if the
  // parts are used.
  const CalendarSpan span{.total_seconds = 1, .remaining_seconds = 3600, .years = 1, .months = 1};
  const DateValue date{.date = {2023, 1, 31}};
  EXPECT_EQ(std::get<Date>(*add_calendar_span_to_date(date, span, false, kClock)).date.date,
            (CivilDate{2024, 2, 29}));
  // Back to 31 January 2022, then 31 December 2021, and the hour before its midnight falls on 30
  // December.
  EXPECT_EQ(std::get<Date>(*add_calendar_span_to_date(date, span, true, kClock)).date.date,
            (CivilDate{2021, 12, 30}));
}

TEST(DateArithmetic, Errors) {
  const auto add = [](const CalcValue& duration) {
    return add_quantity_to_date({.date = {2026, 3, 7}}, duration, false, kClock);
  };
  const auto no_duration = error_unrecognized("date arithmetic");
  // The start is a mere day, so metres are not taken for minutes as they would be beside a time.
  EXPECT_EQ(add(quantity("1", "meters"_unit)), no_duration);
  EXPECT_EQ(add(quantity("1", "workhours"_unit)), no_duration);
  EXPECT_EQ(add(Percentage{1}), no_duration);
  // Each amount fails at another point: 8000 years pass the limit on counts but end after 9999,
  // the next two exceed that limit, and the last does not fit 64 bits.
  for (const char* amount :
       {"8000", "4294967296", "9223372036854775807", "79228162514264337593543"}) {
    EXPECT_EQ(add(quantity(amount, "years"_unit)), error_out_of_range()) << amount;
    EXPECT_EQ(add(quantity(amount, "millennia"_unit)), error_out_of_range()) << amount;
  }
  // These seconds fit 64 bits, but their milliseconds don't.
  EXPECT_EQ(add(quantity("9223372036854775807", "seconds"_unit)), error_out_of_range());
  EXPECT_EQ(add(Timespan{INT64_MAX}), error_out_of_range());
}

TEST(DateArithmetic, AfterADuration) {
  struct Row {
    const char* amount;
    UnitRow unit;
    const char* instant;
    DateDisplay display;
  };
  using enum DateDisplay;
  // Zero weekdays stay on the Saturday. 1.5 months are 3,944,619 seconds of mean length: 45 days
  // lead to noon on 21 April, and the other 56,619 seconds to 03:43:39 the next morning, 07:43:39
  // UTC.
  const Row rows[] = {
      {"3", "months"_unit, "2026-06-07T16:00:00.000Z", Date},
      {"-2", "years"_unit, "2024-03-07T17:00:00.000Z", Date},
      {"2", "weeks"_unit, "2026-03-21T16:00:00.000Z", Date},
      {"0", "weekdays"_unit, "2026-03-07T17:00:00.000Z", Date},
      {"24", "hours"_unit, "2026-03-08T17:00:00.000Z", DateTime},
      {"1.5", "days"_unit, "2026-03-09T04:00:00.000Z", DateTime},
      {"1.5", "months"_unit, "2026-04-22T07:43:39.000Z", DateTime},
  };
  const auto after = [](const char* amount, UnitRow unit) {
    return date_after_duration(*Decimal::parse(amount), unit, kClock.now_in_system_zone(),
                               CalendarId::Gregorian, kClock);
  };
  for (const Row& row : rows) {
    const auto date = after(row.amount, row.unit);
    ASSERT_TRUE(date) << row.amount;
    EXPECT_EQ(format_unix_millis_iso(date->instant_ms.value()), row.instant) << row.amount;
    EXPECT_EQ(date->display, row.display) << row.amount;
  }
  // The years exceed the limit on counts, and the hours are too many for 64 bits once they are
  // seconds.
  EXPECT_EQ(after("2147483648", "years"_unit), error_out_of_range());
  EXPECT_EQ(after("99999999999999999999", "hours"_unit), error_out_of_range());
}

}  // namespace
}  // namespace calculator
