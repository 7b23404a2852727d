/*
 * Pins down facts of the built table: derived prefixed units, groups of readable prefixes and
 * currency codes. The counts and end rows follow the data, so new units or prefixes can change
 * them.
 */
#include "units/catalog.h"
#include "units/unit_literal.h"

#include <algorithm>

#include <gtest/gtest.h>

namespace calculator {
namespace {

TEST(Catalog, DerivesThePrefixedUnitsThatTheDataLacks) {
  const Unit& microjoules = unit_at("microjoules"_unit);
  EXPECT_EQ(microjoules.symbol, "μJ");
  EXPECT_EQ(microjoules.base_identifier, "joules");
  EXPECT_EQ(microjoules.base_value, 0.000001_dec);
  // Masses are counted in kilograms, so ten grams are 0.01.
  EXPECT_EQ(unit_at("decagrams"_unit).base_value, 0.01_dec);
  // "fL" is a foot-lambert.
  EXPECT_EQ(unit_index_by_identifier("femtoliters"), std::nullopt);
  EXPECT_EQ(unit_at("celsius"_unit).type, UnitType::Temperature);
}

TEST(Catalog, OffersReadablePrefixesOnly) {
  const auto forms = readable_prefix_forms("centimeters"_unit);
  EXPECT_EQ(forms.size(), 17);
  EXPECT_TRUE(std::ranges::is_sorted(forms));
  EXPECT_EQ(forms.front(), "megameters"_unit);
  EXPECT_EQ(forms.back(), "yottameters"_unit);
  // The family is found although its list leaves this unit out: centi is a prefix, but not a
  // readable one.
  EXPECT_FALSE(std::ranges::binary_search(forms, "centimeters"_unit));
  EXPECT_EQ(readable_prefix_forms("liters"_unit).size(), 16);
  EXPECT_TRUE(readable_prefix_forms("kilometersPerHour"_unit).empty());
  EXPECT_TRUE(readable_prefix_forms("hectokilometers"_unit).empty());
}

TEST(Catalog, KnowsCurrencyCodes) {
  EXPECT_TRUE(is_known_currency_code("EUR"));
  EXPECT_FALSE(is_crypto_currency("EUR"));
  EXPECT_TRUE(is_known_currency_code("BTC"));
  EXPECT_TRUE(is_crypto_currency("BTC"));
  EXPECT_FALSE(is_known_currency_code("eur"));
}

}  // namespace
}  // namespace calculator
