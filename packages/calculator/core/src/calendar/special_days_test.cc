/*
 * Checks the holiday rules against known dates, then the search for the nearest occurrence, which
 * combines those rules across years. The rows favour the places where a rule can slip: extreme
 * Easters, a change in the gap between calendars, feasts that cross New Year and Islamic eves that
 * occur twice in a year.
 */
#include "calendar/special_days.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

TEST(SpecialDays, DatesInAYear) {
  struct Row {
    const char* phrase;
    int year;
    // Holds a date, an error or `not_mine`, so one column covers all three outcomes.
    Reading<CivilDate> date;
  };
  // 22 March and 25 April are the earliest and latest Easter possible. Orthodox Christmas moves
  // from 6 to 8 January between 1900 and 2101, because 1900 and 2100 are leap years only in the
  // Julian calendar. Year 10000 fails with a different error depending on the rule.
  const Row rows[] = {
      {"xmas", 2024, CivilDate{2024, 12, 25}},
      {"Christmas", 2024, not_mine},
      {"easter", 1818, CivilDate{1818, 3, 22}},
      {"easter", 2000, CivilDate{2000, 4, 23}},
      {"easter", 2038, CivilDate{2038, 4, 25}},
      {"good friday", 2024, CivilDate{2024, 3, 29}},
      {"easter monday", 2024, CivilDate{2024, 4, 1}},
      {"orthodox easter", 2023, CivilDate{2023, 4, 16}},
      {"orthodox easter", 2024, CivilDate{2024, 5, 5}},
      {"orthodox good friday", 2025, CivilDate{2025, 4, 18}},
      {"orthodox christmas", 1900, CivilDate{1900, 1, 6}},
      {"orthodox christmas", 2024, CivilDate{2024, 1, 7}},
      {"orthodox christmas", 2101, CivilDate{2101, 1, 8}},
      {"thanksgiving day", 2023, CivilDate{2023, 11, 23}},
      {"black friday", 2024, CivilDate{2024, 11, 29}},
      {"chinese new year", 1912, CivilDate{1912, 2, 18}},
      {"chinese new year", 1954, CivilDate{1954, 2, 3}},
      {"chinese new year", 2025, CivilDate{2025, 1, 29}},
      {"chinese new year", 2027, CivilDate{2027, 2, 6}},
      {"chinese new year", 2030, CivilDate{2030, 2, 3}},
      {"lunar new year's eve", 2024, CivilDate{2024, 2, 9}},
      {"hanukkah", 2024, CivilDate{2024, 12, 25}},
      {"end of hanukkah", 2024, CivilDate{2025, 1, 2}},
      {"ramadan", 2024, CivilDate{2024, 3, 10}},
      {"end of ramadan", 2024, CivilDate{2024, 4, 9}},
      {"ramadan", 2030, CivilDate{2030, 1, 4}},
      {"ramadan", 2000, CivilDate{2000, 11, 26}},
      {"end of ramadan", 2000, CivilDate{2000, 1, 7}},
      {"christmas", 10000, error_no_value()},
      {"chinese new year", 10000, error_out_of_range()},
      {"hanukkah", 10000, error_no_value()},
  };
  for (const Row& row : rows) {
    EXPECT_EQ(special_day_date(row.phrase, row.year), row.date) << row.phrase << " " << row.year;
  }
}

TEST(SpecialDays, NearestOccurrence) {
  // Needs the second rule of the row, as the first one gives January for 2030.
  EXPECT_EQ(next_special_day("ramadan", {2030, 6, 1}), (CivilDate{2030, 12, 25}));
  EXPECT_EQ(next_special_day("end of hanukkah", {2025, 1, 1}), (CivilDate{2025, 1, 2}));
  EXPECT_EQ(next_special_day("christmas", {2026, 12, 25}), (CivilDate{2026, 12, 25}));
  EXPECT_EQ(next_special_day("christmas", {2026, 12, 26}), (CivilDate{2027, 12, 25}));
  EXPECT_EQ(previous_special_day("ramadan", {2031, 1, 1}), (CivilDate{2030, 12, 25}));
  // The end that belongs to 2024 is still a day ahead, so the answer lies two calendar years back.
  EXPECT_EQ(previous_special_day("end of hanukkah", {2025, 1, 1}), (CivilDate{2023, 12, 15}));
  EXPECT_EQ(next_special_day("christmas", {9999, 12, 26}), error_no_value());
  EXPECT_EQ(next_special_day("monday", {2025, 1, 1}), not_mine);
}

}  // namespace
}  // namespace calculator
