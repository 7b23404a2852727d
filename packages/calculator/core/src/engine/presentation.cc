/*
 * Turns a calculated value into its text, the data behind the text and the name of its kind. The
 * public present visits the value, and overload resolution picks the function for the kind it
 * holds, either from this namespace or from those declared in the header. The overloads read the
 * locale and the flags of the parse but leave the parse unchanged. Numeric data goes out without
 * the locale, so that only the text varies with it.
 */
#include "engine/presentation.h"

#include <array>

#include <fmt/format.h>

#include "engine/descriptions.h"
#include "format/money.h"
#include "format/number.h"

namespace calculator {
namespace {

ResultPresentation present_decimal(const Decimal& value, const ParserContext& parsed) {
  return {format_number(value, parsed.config().locale), describe_number(value), "decimal"};
}

ResultPresentation present(const Number& number, const ParserContext& parsed) {
  // A chosen output format means scientific notation for a plain number.
  if (!parsed.output_format_chosen) return present_decimal(number.value, parsed);
  return {format_scientific(number.value, parsed.config().locale), describe_number(number.value),
          "scientificNotation"};
}

ResultPresentation present(const Percentage& percentage, const ParserContext& parsed) {
  return {format_percent(percentage.value, parsed.config().locale),
          describe_number(percentage.value), "percentage"};
}

ResultPresentation present(const Multiplier& multiplier, const ParserContext& parsed) {
  return {format_plain_decimal(multiplier.value, parsed.config().locale) + "x",
          describe_number(multiplier.value), "multiplier"};
}

ResultPresentation present(const Float& number, const ParserContext& parsed) {
  return {format_float_exponent(number.value, parsed.config().locale), number.value, "decimal"};
}

struct RadixNotation {
  std::string_view prefix;
  std::string_view kind;
  int bits;  // of one digit
};
// Indexed by the radix of the integer, so the rows must stay in the order of that enumeration.
constexpr std::array<RadixNotation, 3> kRadixNotations = {{
    {"0b", "binary", 1},
    {"0o", "octal", 3},
    {"0x", "hexadecimal", 4},
}};

/// The digits of the two's complement, so that -1 shows all 128 bits.
std::string based_text(const BasedInteger& integer, const RadixNotation& notation) {
  std::string digits;
  // Unsigned, so that shifting brings in zeros. With a negative signed value the rest would settle
  // at -1 and the loop would never end.
  auto rest = static_cast<uint128>(integer.value);
  // Runs at least once, so zero still gets a digit. Digits come out lowest first and are reversed
  // at the end: 26 in hexadecimal yields "A", then "1", and reads "0x1A".
  do {
    digits += "0123456789ABCDEF"[static_cast<unsigned>(rest) & ((1U << notation.bits) - 1)];
    rest >>= notation.bits;
  } while (rest != 0);
  return std::string(notation.prefix).append(digits.rbegin(), digits.rend());
}

/// A typed 0xFF is a number like any other; what was computed or converted keeps its base.
Result<ResultPresentation> present(const BasedInteger& integer, const ParserContext& parsed) {
  if (parsed.operation_count != 0 || parsed.conversion_requested) {
    const RadixNotation& notation = kRadixNotations[static_cast<std::size_t>(integer.radix)];
    // The text is exact, but the number beside it is a double and loses low digits of large
    // integers.
    return ResultPresentation{based_text(integer, notation), static_cast<double>(integer.value),
                              notation.kind};
  }
  const std::optional<Decimal> number = Decimal::from_int128(integer.value);
  // A 128-bit integer may not fit a Decimal.
  if (!number) return error_out_of_range();
  return present_decimal(*number, parsed);
}

ResultPresentation present(const Boolean& truth, const ParserContext&) {
  return {truth.value ? "true" : "false", truth.value, "boolean"};
}

ResultPresentation present(const RawString& string, const ParserContext&) {
  return {string.text, string.text, "rawString"};
}

ResultPresentation present(const Pitch& pitch, const ParserContext&) {
  return {pitch.name, pitch.name, "pitch"};
}

ResultPresentation present(const Timestamp& timestamp, const ParserContext&) {
  // A plain count, without the locale's grouping or digits.
  return {fmt::to_string(timestamp.count), timestamp.count, "timestamp"};
}

ResultPresentation present(const GpsCoordinates& position, const ParserContext& parsed) {
  const LocaleProfile& locale = parsed.config().locale;
  return {fmt::format("{}°, {}°", format_number(position.latitude, locale),
                      format_number(position.longitude, locale)),
          {{"latitude", describe_number(position.latitude)},
           {"longitude", describe_number(position.longitude)}},
          "gpsCoordinates"};
}

ResultPresentation present(const DegreesMinutesSeconds& angle, const ParserContext& parsed) {
  const LocaleProfile& locale = parsed.config().locale;
  // Any of the three parts can carry the sign, since zero degrees can't: minus 30 minutes has 0
  // degrees and -30 minutes. The text shows one leading minus and absolute parts, while the data
  // keeps the signs.
  const bool negative = angle.degrees < 0 || angle.minutes < 0 || angle.seconds.is_negative();
  const auto whole = [&](std::int64_t count) {
    // The absolute value is taken as a Decimal because the lowest std::int64_t has no positive
    // counterpart in its own type.
    return localize_digits(locale, Decimal(count).abs().to_string());
  };
  // The format string is chosen at run time, so fmt can't check it during compilation and needs
  // the runtime wrapper.
  return {fmt::format(fmt::runtime(angle.as_time ? "{}{}h {}m {}s" : "{}{}° {}′ {}″"),
                      negative ? "-" : "", whole(angle.degrees), whole(angle.minutes),
                      format_number(angle.seconds.abs(), locale)),
          {{"degrees", angle.degrees},
           {"minutes", angle.minutes},
           {"seconds", describe_number(angle.seconds)}},
          "degreesMinutesSeconds"};
}

}  // namespace

Result<ResultPresentation> present(const CalcValue& value, const ParserContext& parsed) {
  // The explicit return type lets overloads that can fail and those that can't share one visitor.
  // A new kind needs its own overload: without one it could convert back to CalcValue and call
  // this function again without end.
  return std::visit(
      [&](const auto& kind) -> Result<ResultPresentation> { return present(kind, parsed); }, value);
}

}  // namespace calculator
