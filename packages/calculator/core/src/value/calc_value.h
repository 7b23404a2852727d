// The calculator's values: everything that a line or a part of it can stand for.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <type_traits>
#include <variant>

#include "calc_error.h"
#include "color/color.h"
#include "decimal/decimal.h"
#include "time/date_value.h"
#include "value/unit_ref.h"

namespace calculator {

struct Number {
  Decimal value;
  friend bool operator==(const Number&, const Number&) = default;
};

/// Held as a fraction: 10 % is 0.1.
struct Percentage {
  Decimal value;
  friend bool operator==(const Percentage&, const Percentage&) = default;
};

/// A factor, shown as "3x".
struct Multiplier {
  Decimal value;
  friend bool operator==(const Multiplier&, const Multiplier&) = default;
};

/// A number to be shown as a fraction, with a whole part unless it is `improper`.
struct FlaggedDecimal {
  Decimal value;
  bool improper = false;
  friend bool operator==(const FlaggedDecimal&, const FlaggedDecimal&) = default;
};

/// A number that was rounded to the nearest 1/`denominator` and is shown as such a fraction.
struct MarkedNumber {
  Decimal value;
  std::int64_t denominator = 1;
  friend bool operator==(const MarkedNumber&, const MarkedNumber&) = default;
};

/// A musical note with its octave: "A4".
struct Pitch {
  std::string name;
  friend bool operator==(const Pitch&, const Pitch&) = default;
};

struct RawString {
  std::string text;
  friend bool operator==(const RawString&, const RawString&) = default;
};

struct GpsCoordinates {
  Decimal latitude;
  Decimal longitude;
  friend bool operator==(const GpsCoordinates&, const GpsCoordinates&) = default;
};

/// An angle, or hours, minutes and seconds when `as_time` is set.
struct DegreesMinutesSeconds {
  std::int64_t degrees = 0;
  std::int64_t minutes = 0;
  Decimal seconds;
  bool as_time = false;
  friend bool operator==(const DegreesMinutesSeconds&, const DegreesMinutesSeconds&) = default;
};

struct Quantity {
  Decimal value;
  UnitRef unit;
  friend bool operator==(const Quantity&, const Quantity&) = default;
};

/// A magnitude in a product of units: 3 kg·m.
struct CompoundQuantity {
  Decimal value;
  UnitFactors factors;
  friend bool operator==(const CompoundQuantity&, const CompoundQuantity&) = default;
};

/// An amount of money; `unit` is a currency code.
struct TextUnitQuantity {
  Decimal value;
  std::string unit;
  friend bool operator==(const TextUnitQuantity&, const TextUnitQuantity&) = default;
};

struct UnitRate {
  std::optional<Decimal> value;
  UnitRef numerator;
  UnitRef denominator;
  friend bool operator==(const UnitRate&, const UnitRate&) = default;
};

/// Money per one unit.
struct TextUnitRate {
  Decimal value;
  std::string currency;
  UnitRef per;
  friend bool operator==(const TextUnitRate&, const TextUnitRate&) = default;
};

struct CurrencyPairRate {
  Decimal value;
  std::string first;
  std::string second;
  friend bool operator==(const CurrencyPairRate&, const CurrencyPairRate&) = default;
};

struct Timespan {
  Decimal seconds;
  /// The same span as whole calendar months, which date arithmetic then uses; 0 when it is none.
  std::int64_t months = 0;
  /// Read as a time of day: a plain number added to it counts as hours.
  bool clock = false;
  friend bool operator==(const Timespan&, const Timespan&) = default;
};

struct Laptime {
  Decimal seconds;
  friend bool operator==(const Laptime&, const Laptime&) = default;
};

struct Frametime {
  Decimal frames;
  Decimal frame_rate;
  friend bool operator==(const Frametime&, const Frametime&) = default;
};

/// Seconds per one unit.
struct Pace {
  Decimal seconds;
  UnitRef per;
  friend bool operator==(const Pace&, const Pace&) = default;
};

struct Date {
  DateValue date;
  friend bool operator==(const Date&, const Date&) = default;
};

struct Datespan {
  DateValue start;
  DateValue end;
  friend bool operator==(const Datespan&, const Datespan&) = default;
};

struct NamedDate {
  DateValue date;
  std::string name;
  friend bool operator==(const NamedDate&, const NamedDate&) = default;
};

/// Time since 1970 in seconds or milliseconds.
struct Timestamp {
  std::int64_t count = 0;
  bool milliseconds = false;
  friend bool operator==(const Timestamp&, const Timestamp&) = default;
};

/// A result that the decimal type can't hold, or is not to show as exact.
struct Float {
  double value = 0;
  friend bool operator==(const Float&, const Float&) = default;
};

enum class Radix : std::uint8_t { Binary, Octal, Hexadecimal };

struct BasedInteger {
  int128 value = 0;
  Radix radix = Radix::Hexadecimal;
  friend bool operator==(const BasedInteger&, const BasedInteger&) = default;
};

struct Boolean {
  bool value = false;
  friend bool operator==(const Boolean&, const Boolean&) = default;
};

using AnyValue = std::variant<Number, Percentage, Multiplier, FlaggedDecimal, MarkedNumber, Pitch,
                              RawString, Color, GpsCoordinates, DegreesMinutesSeconds, Quantity,
                              CompoundQuantity, TextUnitQuantity, UnitRate, TextUnitRate,
                              CurrencyPairRate, Timespan, Laptime, Frametime, Pace, Date, Datespan,
                              NamedDate, Timestamp, Float, BasedInteger, Boolean>;

template <class T, class Variant>
inline constexpr bool is_kind_of = false;
template <class T, class... Kinds>
inline constexpr bool is_kind_of<T, std::variant<Kinds...>> = (std::is_same_v<T, Kinds> || ...);
template <class T>
concept KindOfValue = is_kind_of<T, AnyValue>;

/// One of the kinds above. Making and copying 27 kinds is much code, which is compiled once, not in
/// every file that hands a value on.
struct CalcValue : AnyValue {
  CalcValue();
  template <KindOfValue Kind>
  CalcValue(Kind kind);
  CalcValue(const CalcValue& other);
  CalcValue(CalcValue&& other) noexcept;
  CalcValue& operator=(const CalcValue& other);
  CalcValue& operator=(CalcValue&& other) noexcept;
  ~CalcValue();
};
using CalcResult = Result<CalcValue>;

/// For visits that treat a few kinds apart: `std::visit(Overloaded{...}, value)`.
template <class... Functions>
struct Overloaded : Functions... {
  using Functions::operator()...;
};

/// The decimal that makes up the size of a value, where it has one. That of a `Float` has fewer
/// digits.
std::optional<Decimal> value_magnitude(const CalcValue& value);

/// A mere duration: no calendar months, and not a time of day.
const Timespan* plain_timespan(const CalcValue& value);

/// A value of the same kind around another magnitude. Kinds without a magnitude stay as they are.
CalcValue value_with_magnitude(const CalcValue& model, const Decimal& magnitude);

}  // namespace calculator
