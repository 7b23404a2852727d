/*
 * Turns decimals into text for percentages, labelled amounts and money. Money takes one of two
 * routes: format_currency_amount rounds to the currency's usual places and writes at once, while
 * round_currency_amount first picks how many digits an amount needs and format_currency_display
 * writes that choice. Both end in attach_sign, which asks find_sign for the sign and its place.
 * Money digits are produced without a minus, which attach_sign adds according to where the sign
 * stands.
 */
#include "format/money.h"

#include <algorithm>
#include <iterator>

#include <fmt/format.h>

#include "format/number.h"
#include "text/append_all.h"
#include "units/catalog.h"

namespace calculator {
namespace {

constexpr std::string_view kDollars[] = {"USD", "CAD", "AUD", "NZD", "MXN", "HKD", "SGD"};
constexpr std::string_view kWithoutDecimals[] = {"JPY", "KRW", "VND", "CLP",    "ISK",
                                                 "IDR", "HUF", "TWD", "Satoshi"};

enum class Placement : std::uint8_t { Before, BeforeWithSpace, AfterWithSpace };

// The views don't own their text: the table's rows point at literals, but find_sign can also put
// the caller's code here.
struct CurrencySign {
  std::string_view code;
  std::string_view sign;
  Placement placement = Placement::Before;
  bool at_home_only = false;  // elsewhere the sign means another currency
};
constexpr CurrencySign kSigns[] = {
    {"USD", "$"},
    {"EUR", "€"},
    {"GBP", "£"},
    {"JPY", "¥"},
    {"CNY", "¥", Placement::Before, true},
    {"ZAR", "R", Placement::BeforeWithSpace, true},
    {"CAD", "C$"},
    {"AUD", "A$"},
    {"NZD", "NZ$"},
    {"HKD", "HK$"},
    {"SGD", "S$"},
    {"BRL", "R$"},
    {"KRW", "₩"},
    {"RUB", "₽"},
    {"TRY", "₺"},
    {"ILS", "₪"},
    {"THB", "฿"},
    {"BTC", "₿"},
    {"INR", "₹", Placement::BeforeWithSpace},
    {"CHF", "CHF", Placement::BeforeWithSpace},
    {"DKK", "kr", Placement::AfterWithSpace},
    {"SEK", "kr", Placement::AfterWithSpace, true},
    {"NOK", "kr", Placement::AfterWithSpace, true},
    {"ISK", "kr", Placement::AfterWithSpace, true},
    {"PLN", "zł", Placement::AfterWithSpace},
    {"Satoshi", "丰"},
};

bool is_dollar(std::string_view code) {
  return std::ranges::find(kDollars, code) != std::end(kDollars);
}

/// The sign to use in this locale; a currency without one is written with its code.
CurrencySign find_sign(std::string_view code, const LocaleProfile& locale) {
  const std::string_view home = locale.currency_code;
  // The dollar rules come before the table, which has only one sign per code. With CAD at home,
  // CAD is "$" and USD is "US$"; with EUR at home they are "C$" and "$".
  if (is_dollar(code) && code == home) return {code, "$"};
  if (code == "USD" && is_dollar(home)) return {code, "US$"};
  if (code == "EUR" && locale.euro_symbol_after) return {code, "€", Placement::AfterWithSpace};
  const auto* row = std::ranges::find(kSigns, code, &CurrencySign::code);
  // A row for home use only is skipped elsewhere: SEK is "kr" in a SEK locale but "SEK" in a DKK
  // one. MXN has no row, so away from home it is written with its code too.
  if (row == std::end(kSigns) || (row->at_home_only && code != home)) {
    return {code, code, Placement::AfterWithSpace};
  }
  return *row;
}

/// The digits with the currency's sign. A sign that touches the number is enclosed by the negative
/// form ("-$5"), any other stands outside ("CHF -5").
std::string attach_sign(bool negative, const std::string& digits, std::string_view code,
                        const LocaleProfile& locale) {
  const CurrencySign sign = find_sign(code, locale);
  std::string text = negative ? "-" : "";
  // The minus goes in first, so that "-$5.00" is localized as a whole. For the other placements
  // only the signed number is localized, and the sign is added afterwards.
  if (sign.placement == Placement::Before) {
    append_all(text, sign.sign, digits);
    return localize_number_text(locale, std::move(text));
  }
  text = localize_number_text(locale, std::move(text.append(digits)));
  if (sign.placement == Placement::AfterWithSpace) {
    append_all(text, " ", sign.sign);
    return text;
  }
  return std::string(sign.sign).append(" ").append(text);
}

}  // namespace

std::string format_percent(const Decimal& fraction, const LocaleProfile& locale) {
  const auto& presentation = locale.presentation_override;
  // The override has its own affixes for negative values, so the number goes in without its minus.
  const Decimal shown = presentation ? fraction.abs() : fraction;
  // A product that leaves the range of Decimal falls back to a double with an exponent.
  const auto percent = checked_multiply(shown, 100);
  std::string text = percent ? format_plain_decimal(*percent, locale)
                             : format_float_exponent(shown.to_double() * 100, locale);
  if (!presentation) return text + (locale.decimal_comma ? "\u00A0%" : "%");
  if (fraction.is_negative()) {
    return presentation->negative_percent_prefix + text + presentation->negative_percent_suffix;
  }
  return presentation->percent_prefix + text + presentation->percent_suffix;
}

std::string format_amount(const Decimal& value, std::string_view label,
                          const LocaleProfile& locale) {
  Decimal rounded = value.round(0, Rounding::HalfAwayFromZero);
  int places = 0;
  // 0.4 would round to 0, so it is shown as "0.40"; 0.5 already rounds to 1 and stays whole.
  if (rounded.is_zero() && !value.is_zero()) {
    places = 2;
    rounded = value.round(places, Rounding::HalfAwayFromZero);
  }
  std::string text = format_fixed_decimals(rounded, places, locale);
  // format_fixed_decimals drops the minus, so it is put back here.
  if (rounded.is_negative()) text = localize_number_text(locale, "-" + text);
  return fmt::format("{} {}", text, label);
}

int currency_decimal_places(std::string_view code) {
  return std::ranges::find(kWithoutDecimals, code) == std::end(kWithoutDecimals) ? 2 : 0;
}

// For a currency without a sign the result is a view of `code` itself, so the caller's text must
// outlive it.
std::string_view currency_sign(std::string_view code, const LocaleProfile& locale) {
  return find_sign(code, locale).sign;
}

std::string format_currency_amount(const Decimal& amount, std::string_view code,
                                   const LocaleProfile& locale) {
  const int places = currency_decimal_places(code);
  const Decimal rounded = amount.round(places, Rounding::HalfAwayFromZero);
  return attach_sign(rounded.is_negative(), format_fixed_decimals(rounded, places, locale), code,
                     locale);
}

CurrencyDisplay round_currency_amount(const Decimal& amount, std::string_view code) {
  using enum CurrencyDisplay::Digits;
  if (is_crypto_currency(code)) return {amount, General};
  const int places = currency_decimal_places(code);
  // The least amount the usual places can show: 0.01 for USD, 1 for JPY.
  const Decimal smallest_unit = places == 0 ? 1 : 0.01_dec;
  const bool keeps_amount = code == "Satoshi";
  const auto rounded = [&](int to_places) {
    return amount.round(to_places, Rounding::HalfAwayFromZero);
  };
  // JPY 5.4 becomes 5 with the usual digits, 0.3 gets two places, and 0.004, which two places
  // would turn into zero, keeps general digits. USD 0.004 goes straight to general digits. A
  // Satoshi amount is passed on unrounded.
  if (amount.is_zero() || amount.abs() >= smallest_unit) {
    return {keeps_amount ? amount : rounded(places), Usual};
  }
  if (places == 0 && !rounded(2).is_zero()) {
    return {keeps_amount ? amount : rounded(2), Places};
  }
  return {amount, General};
}

std::string format_currency_display(const CurrencyDisplay& display, std::string_view code,
                                    const LocaleProfile& locale) {
  std::string digits;
  switch (display.digits) {
    case CurrencyDisplay::Digits::Usual:
      return format_currency_amount(display.amount, code, locale);
    case CurrencyDisplay::Digits::Places:
      // The amount may arrive unrounded, and format_fixed_decimals pads but doesn't cut.
      digits = format_fixed_decimals(
          display.amount.round(display.places, Rounding::HalfAwayFromZero), display.places, locale);
      break;
    case CurrencyDisplay::Digits::General:
      // attach_sign adds the minus, so the number must come without one.
      digits = format_number(display.amount.abs(), locale);
  }
  return attach_sign(display.amount.is_negative(), digits, code, locale);
}

}  // namespace calculator
