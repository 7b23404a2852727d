/*
 * Checks that words after the unit are ignored, that two-word work days report 2, and that a
 * singular or half-written name gives no unit.
 */
#include "parser/dates/counting_unit.h"

#include <vector>

#include <gtest/gtest.h>

#include "units/catalog.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

TEST(CountingUnit, IsReadFromWords) {
  using Words = std::vector<std::string_view>;
  const auto read = [](const Words& words) {
    const auto unit = counting_unit(words);
    // A match takes at least one word, so a count of 0 stands for nullopt here.
    return unit ? std::pair(unit->unit, unit->words) : std::pair(UnitRow{0}, 0);
  };
  EXPECT_EQ(read({"business", "days", "in"}), std::pair("weekdays"_unit, 2));
  EXPECT_EQ(read({"weekday"}), std::pair("weekdays"_unit, 1));
  EXPECT_EQ(read({"months", "since"}), std::pair("months"_unit, 1));
  EXPECT_EQ(read({"month"}).second, 0);
  EXPECT_EQ(read({"work"}).second, 0);
}

}  // namespace
}  // namespace calculator
