/*
 * Turns a numeric result into fraction text and the structured data that goes with it, through two
 * overloads of `present`. One searches for the simplest fraction behind a decimal and writes it
 * mixed or improper; the other rounds to a denominator that is given. Both compute with the
 * absolute value and add the sign at the end, then hand over to `fraction_parts` and `fraction`
 * for the JSON. If the search finds nothing, the result falls back to a plain decimal.
 */
#include <array>
#include <optional>
#include <string>

#include <fmt/format.h>

#include "engine/descriptions.h"
#include "engine/presentation.h"
#include "format/number.h"

namespace calculator {
namespace {

struct Fraction {
  Decimal numerator;
  Decimal denominator;
};

/// Whether the quotient is the value, or as near as the roundings of a short calculation leave it:
/// 1/3 + 1/3 ends in a six, and 1/3 * 1000 has three threes fewer.
bool is_quotient(const Decimal& quotient, const Decimal& value) {
  // Shorter decimals must match exactly, so 0.3333 is not taken for 1/3. The length is judged by
  // the scale of `value`, which the caller has normalized.
  constexpr int kPlacesOfEndless = 20;
  if (quotient == value) return true;
  const auto difference = checked_subtract(quotient, value);
  // The tolerance is 100 units in the last place of `value`. A zero quotient is refused because
  // the first convergent of a number below one is 0/1, which would otherwise pass for a tiny
  // value.
  return value.scale() >= kPlacesOfEndless && !quotient.is_zero() && difference &&
         difference->abs() <= Decimal::from_parts(100, value.scale(), false);
}

/// The simplest fraction that divides to this value: the first convergent of its continued fraction
/// that does. 28 threes are 1/3, four of them are 3333/10000.
std::optional<Fraction> simplest_fraction(const Decimal& magnitude) {
  const Decimal value = magnitude.normalized();
  // The value becomes the integer ratio n/d, so 0.75 starts as 75/100. An int128 holds powers of
  // ten up to 10^38, which bounds the scale this loop can take.
  auto n = static_cast<int128>(value.mantissa());
  int128 d = 1;
  for (int i = 0; i < value.scale(); ++i) d *= 10;

  // These seeds make the recurrence below yield the first convergent as whole/1. For 0.75 the
  // whole parts are 0, 1 and 3, and the convergents 0/1, 1/1 and 3/4, where the search stops.
  int128 numerator = 1;
  int128 previous_numerator = 0;
  int128 denominator = 0;
  int128 previous_denominator = 1;
  while (d != 0) {
    const int128 whole = n / d;
    int128 next_numerator = 0;
    int128 next_denominator = 0;
    // Each new term is whole * latest + the one before, for numerator and denominator alike. An
    // overflow ends the search, and the caller then shows a decimal.
    if (__builtin_mul_overflow(whole, numerator, &next_numerator) ||
        __builtin_add_overflow(next_numerator, previous_numerator, &next_numerator) ||
        __builtin_mul_overflow(whole, denominator, &next_denominator) ||
        __builtin_add_overflow(next_denominator, previous_denominator, &next_denominator)) {
      return std::nullopt;
    }
    const std::optional<Decimal> h = Decimal::from_int128(next_numerator);
    const std::optional<Decimal> k = Decimal::from_int128(next_denominator);
    if (!h || !k) return std::nullopt;
    const Result<Decimal> quotient = checked_divide(*h, *k);
    if (!quotient) return std::nullopt;
    if (is_quotient(*quotient, value)) return Fraction{*h, *k};

    previous_numerator = std::exchange(numerator, next_numerator);
    previous_denominator = std::exchange(denominator, next_denominator);
    // One step of Euclid's algorithm: the remainder becomes the new divisor. It shrinks each time,
    // so the loop ends.
    n = std::exchange(d, n - whole * d);
  }
  return std::nullopt;
}

struct Glyph {
  int numerator;
  int denominator;
  std::string_view text;
};
// Lowest terms suffice here, since the convergents looked up are already reduced: 0.5 arrives as
// 1/2, not 2/4.
constexpr std::array<Glyph, 15> kGlyphs = {{
    {1, 2, "½"},
    {1, 3, "⅓"},
    {1, 4, "¼"},
    {1, 5, "⅕"},
    {1, 6, "⅙"},
    {1, 8, "⅛"},
    {2, 3, "⅔"},
    {2, 5, "⅖"},
    {3, 4, "¾"},
    {3, 5, "⅗"},
    {3, 8, "⅜"},
    {4, 5, "⅘"},
    {5, 6, "⅚"},
    {5, 8, "⅝"},
    {7, 8, "⅞"},
}};

std::string fraction_text(const Decimal& numerator, const Decimal& denominator) {
  for (const Glyph& glyph : kGlyphs) {
    if (numerator == glyph.numerator && denominator == glyph.denominator) {
      return std::string(glyph.text);
    }
  }
  return fmt::format("{}/{}", numerator.to_string(), denominator.to_string());
}

/// The pieces that the host sets as a built-up fraction; `whole` may be empty.
JsonText fraction_parts(bool negative, const std::string& whole, std::string numerator,
                        std::string denominator, const LocaleProfile& locale) {
  // The sign and the whole part share the prefix, so -1.5 gives "-1" there, with 1 and 2 as
  // numerator and denominator. A locale with its own presentation may also put something after the
  // fraction.
  const bool own_affixes = locale.presentation_override.has_value();
  std::string prefix;
  std::string suffix;
  if (negative) {
    prefix = own_affixes ? locale.presentation_override->negative_prefix : "-";
    if (own_affixes) suffix = locale.presentation_override->negative_suffix;
  }
  return {{"denominator", std::move(denominator)},
          {"numerator", std::move(numerator)},
          {"prefix", prefix + whole},
          {"suffix", std::move(suffix)}};
}

ResultPresentation fraction(std::string text, const Decimal& value, JsonText parts = JsonText()) {
  // Without parts the data holds just unit and value, as for a whole number. The kind stays
  // "fraction" in both cases.
  JsonText data = parts.is_null()
                      ? JsonText{{"unit", JsonText()}, {"value", describe_number(value)}}
                      : JsonText{{"parts", std::move(parts)},
                                 {"unit", JsonText()},
                                 {"value", describe_number(value)}};
  return {std::move(text), std::move(data), "fraction"};
}

}  // namespace

/// "1 ½", or "3/2"
ResultPresentation present(const FlaggedDecimal& flagged, const ParserContext& parsed) {
  const LocaleProfile& locale = parsed.config().locale;
  const Decimal& value = flagged.value;
  const std::optional<Fraction> simplest = simplest_fraction(value.abs());
  if (!simplest) return {format_number(value, locale), describe_number(value), "decimal"};

  Decimal numerator = simplest->numerator;
  std::string whole;
  std::string text;
  // The improper form keeps the full numerator and leaves `whole` empty, and it uses no glyphs.
  if (flagged.improper) {
    text = fmt::format("{}/{}", numerator.to_string(), simplest->denominator.to_string());
  } else {
    if (simplest->denominator == 1) return fraction(format_plain_decimal(value, locale), value);
    // For 1.5 the fraction 3/2 leaves the remainder 1, the text becomes "½", and the truncated
    // value puts "1 " before it. Below one there is no whole part to write.
    numerator = checked_remainder(numerator, simplest->denominator).value_or(numerator);
    text = fraction_text(numerator, simplest->denominator);
    if (const Decimal units = value.abs().truncated(); !units.is_zero()) {
      whole = format_plain_decimal(units, locale);
      text = fmt::format("{} {}", whole, text);
    }
  }
  return fraction(
      localize_number_text(locale, (value.is_negative() ? "-" : "") + text), value,
      fraction_parts(value.is_negative(), whole, localize_digits(locale, numerator.to_string()),
                     localize_digits(locale, simplest->denominator.to_string()), locale));
}

/// "2 3/16", also "4/4": the denominator was asked for.
ResultPresentation present(const MarkedNumber& marked, const ParserContext& parsed) {
  const LocaleProfile& locale = parsed.config().locale;
  const Decimal& value = marked.value;
  const std::string_view sign = value.is_negative() ? "-" : "";
  const Decimal units = value.abs().truncated();
  const std::string whole = format_plain_decimal(units, locale);
  // 2.1875 in sixteenths gives 0.1875 * 16 = 3. The count is neither reduced nor carried over: 0.5
  // in sixteenths stays 8/16, and 0.95 in quarters rounds 3.8 up to 4/4.
  const Decimal parts = checked_multiply(value.abs().fraction(), marked.denominator)
                            .value_or(0)
                            .round(0, Rounding::HalfAwayFromZero);
  // Too small a remainder for one part leaves the whole number alone: 2.01 in sixteenths is 0.16
  // parts, which rounds to none. A failed multiplication ends here as well.
  if (parts.is_zero()) {
    return fraction(localize_number_text(locale, fmt::format("{}{}", sign, whole)), value);
  }
  const std::string numerator = format_plain_decimal(parts, locale);
  const std::string text =
      units.is_zero() ? fmt::format("{}{}/{}", sign, numerator, marked.denominator)
                      : fmt::format("{}{} {}/{}", sign, whole, numerator, marked.denominator);
  return fraction(
      localize_number_text(locale, text), value,
      fraction_parts(value.is_negative(), units.is_zero() ? "" : whole, numerator,
                     localize_digits(locale, fmt::to_string(marked.denominator)), locale));
}

}  // namespace calculator
