// What a parse leaves behind beside its value: which question was asked, and how the answer is to
// be shown. The engine reads it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "calendar/date_difference.h"
#include "decimal/decimal.h"
#include "places/place.h"
#include "units/conversion.h"
#include "units/money.h"
#include "value/calc_value.h"

namespace calculator {

/// One side of a conversion: a unit, or a currency by code.
using ConversionUnit = std::variant<UnitRef, std::string>;

/// What kind of question a line asks. The first note of a parse wins.
namespace note {

struct Plain {};
struct DateSeeking {
  std::string_view unit;  // "weekOfYear"
  std::int64_t start_ms = 0;
  Decimal amount;
  bool backward = false;
};
struct UnitUntilDate {
  std::int64_t target_ms = 0;
  UnitRef unit;
};
struct IntervalBetweenDates {
  std::int64_t start_ms = 0;
  std::int64_t end_ms = 0;
  std::optional<UnitRef> unit;
};
struct DateInSystemZone {
  ZoneReference place;
};
struct TimeAtPlace {
  ZoneReference place;
};
struct TimeDifferenceBetweenPlaces {
  ZoneReference first;
  ZoneReference second;
};
struct TimeConversionToPlace {
  ZoneReference place;
  std::int64_t source_ms = 0;
};
struct Conversion {
  ConversionUnit from;
  ConversionUnit to;
  Decimal quantity;
  std::uint32_t operation_count = 0;
};

}  // namespace note

using ExpressionNote =
    std::variant<note::Plain, note::DateSeeking, note::UnitUntilDate, note::IntervalBetweenDates,
                 note::DateInSystemZone, note::TimeAtPlace, note::TimeDifferenceBetweenPlaces,
                 note::TimeConversionToPlace, note::Conversion>;

/// A typed "1 h 30 min": its first unit, for a division by that duration, and the work days in it.
struct CompoundUnitNote {
  Decimal seconds;
  UnitRef unit;
  Decimal work_days;
};

/// A duration and the unit in which it was meant.
struct RememberedDuration {
  Decimal seconds;
  std::int64_t months = 0;
  UnitRef unit;
  /// Written by a difference of dates, which is then shown in this unit; a range of times is not.
  bool date_difference = false;
};

/// Money that was converted into cents or pence.
struct ConversionTargetNote {
  MinorCurrencyUnit unit;
  std::string currency;
};

struct ParserNotes {
  std::optional<ExpressionNote> expression;
  std::optional<ZoneReference> place;
  std::optional<CalendarSpan> calendar_span;
  std::optional<RememberedDuration> remembered_duration;
  std::optional<CompoundUnitNote> compound_unit;
  std::optional<Decimal> dms_total;    // arcseconds of an angle typed in degrees, minutes, seconds
  std::optional<UnitRef> output_unit;  // the second unit of "5 ft 3 in"
  std::optional<UnitPair> output_unit_pair;
  std::optional<ConversionTargetNote> conversion_target;
};

/// How a token is highlighted; both texts are constants, the subtype may be empty.
struct Annotation {
  std::string_view type = {};
  std::string_view subtype = {};
};

}  // namespace calculator
