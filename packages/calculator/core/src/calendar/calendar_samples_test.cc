/*
 * Checks for several calendars which months, eras and cycle years get a sample date, and that the
 * first sample tried is the one kept.
 */
#include "calendar/calendar_samples.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

TEST(CalendarSamples, OneForEachMonthEraAndCyclicYear) {
  const Json gregory = calendar_samples("gregory");
  EXPECT_EQ(gregory["months"].size(), 12);
  EXPECT_EQ(gregory["months"]["M02"],
            Json({{"leap", "2020-02-15T12:00:00Z"}, {"common", "2021-02-15T12:00:00Z"}}));
  EXPECT_EQ(gregory["eras"],
            Json({{"ce", "2020-01-15T12:00:00Z"}, {"bce", "-000001-01-15T12:00:00Z"}}));
  EXPECT_EQ(gregory["years"], Json::object());

  EXPECT_EQ(calendar_samples("hebrew")["months"]["M05L"], Json({{"leap", "2000-02-15T12:00:00Z"}}));
  EXPECT_EQ(calendar_samples("chinese")["years"].size(), 60);
  // Five named eras, plus bce from the year -1. No sample falls between year 1 and Meiji, so ce is
  // missing.
  EXPECT_EQ(calendar_samples("japanese")["eras"].size(), 6);
  EXPECT_EQ(calendar_samples("ethiopic")["months"]["M13"],
            Json({{"common", "2020-09-08T12:00:00Z"}}));
}

}  // namespace
}  // namespace calculator
