/*
 * Checks rate completion, conversion through the dollar, and the lookup of currencies and minor
 * units by text. Each test passes its own small rate table, which shows where a result depends on
 * the rates and where the catalogue is enough.
 */
#include "units/money.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

// The host's 7 satoshis stay, though a bitcoin rate of 1 would yield 100,000,000. Keys are
// case-sensitive, so "usd" does not stand in for "USD".
TEST(Money, CompletesTheHostsRates) {
  const struct {
    CurrencyRates host;
    CurrencyRates completed;
  } kCases[] = {
      {{}, {{"USD", 1}}},
      {{{"BTC", 0.00001_dec}}, {{"BTC", 0.00001_dec}, {"USD", 1}, {"Satoshi", 1000}}},
      {{{"BTC", 1}, {"Satoshi", 7}, {"USD", 2}}, {{"BTC", 1}, {"Satoshi", 7}, {"USD", 2}}},
      {{{"usd", 2}}, {{"usd", 2}, {"USD", 1}}},
  };
  for (const auto& [host, completed] : kCases) EXPECT_EQ(complete_currency_rates(host), completed);
}

TEST(Money, ConvertsThroughTheDollar) {
  const CurrencyRates rates = {{"USD", 1}, {"EUR", 0.5_dec}, {"XXX", 0}};
  EXPECT_EQ(convert_currency(10, "EUR", "USD", rates), 20);
  EXPECT_EQ(convert_currency(10, "USD", "EUR", rates), 5);
  EXPECT_EQ(convert_currency(10, "USD", "XXX", rates), 0);
  EXPECT_EQ(convert_currency(10, "GBP", "GBP", rates), 10);
  EXPECT_EQ(convert_currency(10, "XXX", "USD", rates), error_division_by_zero());
  // With both codes unknown, the source is the one reported.
  EXPECT_EQ(convert_currency(10, "GBP", "JPY", rates), error_unknown_currency("GBP"));
  EXPECT_EQ(convert_currency(10, "USD", "JPY", rates), error_unknown_currency("JPY"));
}

// "eur" is found without a rate because the catalogue knows the code. "satoshi" and "cup" get a
// code only once the rates hold one, as the calls after the loop show.
TEST(Money, FindsCurrenciesByNameAndCode) {
  const CurrencyRates rates = {{"USD", 1}};
  const struct {
    std::string_view text;
    std::optional<std::string> code;
  } kCases[] = {
      {"eur", "EUR"},
      {"Euros", "EUR"},
      {"$AUD", "AUD"},
      {"dólar canadiense", "CAD"},
      {"DOLAR CANADIENSE", "CAD"},
      {"DÓLAR canadiense", "CAD"},
      {"호주 달러", "AUD"},
      {"satoshi", std::nullopt},
      {"cent", std::nullopt},
      {"cup", std::nullopt},
      {"a1b", std::nullopt},
      {"dollarss", std::nullopt},
  };
  for (const auto& [text, code] : kCases) {
    EXPECT_EQ(currency_code_from_text(text, rates), code) << text;
  }
  EXPECT_EQ(currency_code_from_text("SATOSHI", {{"Satoshi", 1}}), "Satoshi");
  EXPECT_EQ(currency_code_from_text("cup", {{"CUP", 1}}), "CUP");
  EXPECT_EQ(currency_alias_lookup(std::string(79, 'a')), std::nullopt);
}

// "dollars" has an alias too, but it leads to a currency code, which matches no minor unit's word.
TEST(Money, KnowsMinorUnits) {
  const MinorCurrencyUnit kPence = {"currencyBritishPence", "pence", "GBP"};
  EXPECT_EQ(currency_minor_unit_word("Euro Cent"),
            (MinorCurrencyUnit{"currencyEuroCents", "euro cents", "EUR"}));
  EXPECT_EQ(currency_minor_unit_word("céntimo"),
            (MinorCurrencyUnit{"currencyDollarCents", "cents", ""}));
  EXPECT_EQ(currency_minor_unit_word("pennies"), kPence);
  EXPECT_EQ(currency_minor_unit_word("gbx"), kPence);
  EXPECT_EQ(currency_minor_unit_word("dollars"), std::nullopt);
}

}  // namespace
}  // namespace calculator
