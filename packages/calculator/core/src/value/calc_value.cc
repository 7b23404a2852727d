/*
 * Reads the size of a value as a decimal, and builds a value of another size from a model. Both
 * directions share one private lookup that finds the decimal inside a kind. Kinds that hold their
 * size as an integer or a double, or may lack it, have branches of their own beside it. The
 * constructors, copies and moves of CalcValue are compiled here too.
 */
#include "value/calc_value.h"

#include <utility>

namespace calculator {
namespace {

/// The decimal that holds the size of a value; null where the size is no decimal, or there is none.
const Decimal* magnitude_field(const CalcValue& value) {
  return std::visit(Overloaded{
                        [](const Timespan& span) { return &span.seconds; },
                        [](const Laptime& lap) { return &lap.seconds; },
                        [](const Pace& pace) { return &pace.seconds; },
                        [](const Frametime& time) { return &time.frames; },
                        [](const UnitRate& rate) { return rate.value ? &*rate.value : nullptr; },
                        [](const auto& other) -> const Decimal* {
                          // Takes the kinds whose member value is itself a Decimal, such as
                          // Percentage or Quantity. Boolean and BasedInteger have a value of
                          // another type and Date has none, so they end at the null pointer.
                          // UnitRate holds an optional, which fails this test too, hence its own
                          // lambda above.
                          if constexpr (requires {
                                          { &other.value } -> std::same_as<const Decimal*>;
                                        }) {
                            return &other.value;
                          }
                          return nullptr;
                        },
                    },
                    value);
}

}  // namespace

CalcValue::CalcValue() = default;
template <KindOfValue Kind>
CalcValue::CalcValue(Kind kind) : AnyValue(std::move(kind)) {}
// The constructor template is defined only in this file, so a kind added to AnyValue needs a line
// here, or code that makes a CalcValue of it won't link.
template CalcValue::CalcValue(Number);
template CalcValue::CalcValue(Percentage);
template CalcValue::CalcValue(Multiplier);
template CalcValue::CalcValue(FlaggedDecimal);
template CalcValue::CalcValue(MarkedNumber);
template CalcValue::CalcValue(Pitch);
template CalcValue::CalcValue(RawString);
template CalcValue::CalcValue(Color);
template CalcValue::CalcValue(GpsCoordinates);
template CalcValue::CalcValue(DegreesMinutesSeconds);
template CalcValue::CalcValue(Quantity);
template CalcValue::CalcValue(CompoundQuantity);
template CalcValue::CalcValue(TextUnitQuantity);
template CalcValue::CalcValue(UnitRate);
template CalcValue::CalcValue(TextUnitRate);
template CalcValue::CalcValue(CurrencyPairRate);
template CalcValue::CalcValue(Timespan);
template CalcValue::CalcValue(Laptime);
template CalcValue::CalcValue(Frametime);
template CalcValue::CalcValue(Pace);
template CalcValue::CalcValue(Date);
template CalcValue::CalcValue(Datespan);
template CalcValue::CalcValue(NamedDate);
template CalcValue::CalcValue(Timestamp);
template CalcValue::CalcValue(Float);
template CalcValue::CalcValue(BasedInteger);
template CalcValue::CalcValue(Boolean);
CalcValue::CalcValue(const CalcValue& other) = default;
CalcValue::CalcValue(CalcValue&& other) noexcept = default;
CalcValue& CalcValue::operator=(const CalcValue& other) = default;
CalcValue& CalcValue::operator=(CalcValue&& other) noexcept = default;
CalcValue::~CalcValue() = default;

std::optional<Decimal> value_magnitude(const CalcValue& value) {
  if (const auto* number = std::get_if<Number>(&value)) return number->value;
  if (const Decimal* field = magnitude_field(value)) return *field;
  if (const auto* timestamp = std::get_if<Timestamp>(&value)) return Decimal(timestamp->count);
  if (const auto* integer = std::get_if<BasedInteger>(&value)) {
    return Decimal::from_int128(integer->value);
  }
  if (const auto* number = std::get_if<Float>(&value)) {
    const Result<Decimal> decimal = decimal_from_f64(number->value);
    // A Float whose decimal is zero gives no magnitude, just like one that can't be converted.
    if (decimal && !decimal->is_zero()) return *decimal;
  }
  return std::nullopt;
}

const Timespan* plain_timespan(const CalcValue& value) {
  const auto* span = std::get_if<Timespan>(&value);
  return span != nullptr && span->months == 0 && !span->clock ? span : nullptr;
}

CalcValue value_with_magnitude(const CalcValue& model, const Decimal& magnitude) {
  // These three turn into a plain Number, so a Timestamp also loses its choice of seconds or
  // milliseconds.
  if (std::holds_alternative<Number>(model) || std::holds_alternative<Float>(model) ||
      std::holds_alternative<Timestamp>(model)) {
    return Number{magnitude};
  }
  CalcValue value = model;
  if (auto* integer = std::get_if<BasedInteger>(&value)) {
    // A based integer can't hold a fraction: 0x10 with the magnitude 2.5 becomes the plain number
    // 2.5, but with 32 it stays hexadecimal as 0x20.
    if (!magnitude.is_integer()) return Number{magnitude};
    integer->value = magnitude.to_int128();
  } else if (auto* rate = std::get_if<UnitRate>(&value)) {
    rate->value = magnitude;
  } else if (const Decimal* field = magnitude_field(value)) {
    auto* span = std::get_if<Timespan>(&value);
    // Must run before the write below, as it compares the old seconds with the new. Once the
    // seconds change, the old count of months no longer describes the span.
    if (span != nullptr && span->seconds != magnitude) span->months = 0;
    // The field lies inside the local copy, which isn't const, so the cast is allowed and the
    // model stays untouched.
    const_cast<Decimal&>(*field) = magnitude;
  }
  return value;
}

}  // namespace calculator
