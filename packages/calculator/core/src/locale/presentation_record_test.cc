/*
 * Checks that a presentation can be read from a JSON object or array, and pins the exact text of
 * each kind of error. Most cases start from a record holding just the required fields and then add
 * or replace one value, so the outcome can be traced to that value.
 */
#include "locale/presentation_record.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

/// Every field that must be there.
Json required_fields() {
  Json record;
  for (const char* name : {"calendar", "tomorrow", "yesterday", "digits", "negativePrefix",
                           "negativeSuffix", "negativePercentPrefix", "negativePercentSuffix",
                           "percentPrefix", "percentSuffix", "date", "monthDay", "monthYear",
                           "dateTime", "dateTimeSeconds", "time", "timeSeconds", "hourCycle"}) {
    // Each text field holds its own key, so a value that lands in the wrong member shows up in a
    // comparison.
    record[name] = name;
  }
  record["padHour"] = true;
  for (const char* name :
       {"dayPeriods", "months", "standaloneMonths", "shortMonths", "weekdays", "shortWeekdays"}) {
    record[name] = {name};
  }
  return record;
}

// An empty string means that the record was read without error.
std::string fault(const Json& record) {
  const auto presentation = read_presentation(record);
  return presentation ? "" : presentation.error().message;
}
std::string fault_with(const char* name, Json value) {
  Json record = required_fields();
  record[name] = std::move(value);
  return fault(record);
}

TEST(PresentationRecord, ReadsObjectsAndArrays) {
  Json record = required_fields();
  // Keys that no field claims are ignored.
  record["unknown"] = 5;
  // Order within an object does not matter, and null gives an empty optional.
  record["calendarMonths"] = {{"M05L", {{"leap", "Adar I"}, {"common", nullptr}}}};
  const auto presentation = read_presentation(record);
  ASSERT_TRUE(presentation);
  EXPECT_EQ(presentation->month_day, "monthDay");
  EXPECT_EQ(presentation->short_weekdays, std::vector<std::string>{"shortWeekdays"});
  EXPECT_TRUE(presentation->pad_hour);
  EXPECT_TRUE(presentation->eras.empty());
  EXPECT_EQ(presentation->calendar_months.at("M05L").leap, "Adar I");
  EXPECT_EQ(presentation->calendar_months.at("M05L").common, std::nullopt);

  Json array = {"gregory",      {{"M01", {nullptr, "x"}}},
                {{"ce", "AD"}}, Json::object(),
                Json::object(), Json::object(),
                Json::object()};
  EXPECT_EQ(fault(array), "invalid length 7, expected struct LocalePresentation with 31 elements");
  // The filler elements hold their own index, so finding "30" in short_weekdays proves that the
  // last position maps to the last field. Element 24 is the boolean padHour, and lists follow it.
  for (int i = 7; i < 24; ++i) array.push_back(std::to_string(i));
  array.push_back(false);
  for (int i = 25; i < 31; ++i) array.push_back({std::to_string(i)});
  EXPECT_EQ(read_presentation(array)->eras.at("ce"), "AD");
  EXPECT_EQ(read_presentation(array)->short_weekdays.front(), "30");
  array.push_back(1);
  EXPECT_EQ(fault(array), "invalid length 32, expected fewer elements in array");
}

TEST(PresentationRecord, NamesTheFirstFault) {
  EXPECT_EQ(fault(nullptr), "invalid type: null, expected struct LocalePresentation");
  EXPECT_EQ(fault(Json::array()),
            "invalid length 0, expected struct LocalePresentation with 31 elements");
  // Keys are case-sensitive: "Calendar" counts as unknown, which leaves the required field
  // missing.
  EXPECT_EQ(fault({{"Calendar", "gregory"}}), "missing field `calendar`");
  // A wrong type in a field that is present is reported before the fields that are missing.
  EXPECT_EQ(fault({{"digits", 1.5}}), "invalid type: floating point `1.5`, expected a string");
  EXPECT_EQ(fault_with("padHour", "true"), "invalid type: string \"true\", expected a boolean");
  // Null is accepted for an optional name but not for a list.
  EXPECT_EQ(fault_with("months", nullptr), "invalid type: null, expected a sequence");
  EXPECT_EQ(fault_with("months", {7}), "invalid type: integer `7`, expected a string");
  EXPECT_EQ(fault_with("eras", Json::array()), "invalid type: sequence, expected a map");
  EXPECT_EQ(fault_with("calendarMonths", {{"M01", true}}),
            "invalid type: boolean `true`, expected struct CalendarMonthNames");
  EXPECT_EQ(fault_with("calendarMonths", {{"M01", Json::array({nullptr})}}),
            "invalid length 1, expected struct CalendarMonthNames with 2 elements");
}

}  // namespace
}  // namespace calculator
