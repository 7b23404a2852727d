/*
 * Describes to the generic JSON reader how a locale presentation is laid out, and runs that
 * reader. Each record lists its members with their JSON keys and what to do when one is absent.
 * The same list serves objects, matched by key, and arrays, matched by position, so its order is
 * part of the format.
 */
#include "locale/presentation_record.h"

namespace calculator {

// Stands before the presentation's record, whose month maps hold this type, because a
// specialization must be declared before it is first used.
template <>
struct JsonRecord<CalendarMonthNames> {
  // Appears word for word in error messages, as in "expected struct CalendarMonthNames".
  static constexpr std::string_view description = "struct CalendarMonthNames";
  // Either name may be left out of an object, but an array must hold both: [null] is refused with
  // "invalid length 1".
  static constexpr auto fields = std::to_array<RecordField<CalendarMonthNames>>({
      record_field<&CalendarMonthNames::common>("common", WhenAbsent::DefaultInObject),
      record_field<&CalendarMonthNames::leap>("leap", WhenAbsent::DefaultInObject),
  });
};

template <>
struct JsonRecord<LocalePresentation> {
  static constexpr std::string_view description = "struct LocalePresentation";
  // Entries without a WhenAbsent argument are required, and an object lacking one fails with
  // "missing field". Moving or inserting an entry shifts the positions in array input: padHour is
  // element 24 and shortWeekdays element 30 of 31, counting from 0.
  static constexpr auto fields = std::to_array<RecordField<LocalePresentation>>({
      record_field<&LocalePresentation::calendar>("calendar"),
      record_field<&LocalePresentation::calendar_months>("calendarMonths", WhenAbsent::Default),
      record_field<&LocalePresentation::eras>("eras", WhenAbsent::Default),
      record_field<&LocalePresentation::calendar_standalone_months>("calendarStandaloneMonths",
                                                                    WhenAbsent::Default),
      record_field<&LocalePresentation::calendar_short_months>("calendarShortMonths",
                                                               WhenAbsent::Default),
      record_field<&LocalePresentation::calendar_month_year_months>("calendarMonthYearMonths",
                                                                    WhenAbsent::Default),
      record_field<&LocalePresentation::year_names>("yearNames", WhenAbsent::Default),
      record_field<&LocalePresentation::tomorrow>("tomorrow"),
      record_field<&LocalePresentation::yesterday>("yesterday"),
      record_field<&LocalePresentation::digits>("digits"),
      record_field<&LocalePresentation::negative_prefix>("negativePrefix"),
      record_field<&LocalePresentation::negative_suffix>("negativeSuffix"),
      record_field<&LocalePresentation::negative_percent_prefix>("negativePercentPrefix"),
      record_field<&LocalePresentation::negative_percent_suffix>("negativePercentSuffix"),
      record_field<&LocalePresentation::percent_prefix>("percentPrefix"),
      record_field<&LocalePresentation::percent_suffix>("percentSuffix"),
      record_field<&LocalePresentation::date>("date"),
      record_field<&LocalePresentation::month_day>("monthDay"),
      record_field<&LocalePresentation::month_year>("monthYear"),
      record_field<&LocalePresentation::date_time>("dateTime"),
      record_field<&LocalePresentation::date_time_seconds>("dateTimeSeconds"),
      record_field<&LocalePresentation::time>("time"),
      record_field<&LocalePresentation::time_seconds>("timeSeconds"),
      record_field<&LocalePresentation::hour_cycle>("hourCycle"),
      record_field<&LocalePresentation::pad_hour>("padHour"),
      record_field<&LocalePresentation::day_periods>("dayPeriods"),
      record_field<&LocalePresentation::months>("months"),
      record_field<&LocalePresentation::standalone_months>("standaloneMonths"),
      record_field<&LocalePresentation::short_months>("shortMonths"),
      record_field<&LocalePresentation::weekdays>("weekdays"),
      record_field<&LocalePresentation::short_weekdays>("shortWeekdays"),
  });
};

// The records above are visible only in this source file, so other code has to come through this
// function to read a presentation by them.
JsonReading<LocalePresentation> read_presentation(const Json& value) {
  return read_json<LocalePresentation>(value);
}

}  // namespace calculator
