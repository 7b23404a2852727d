/*
 * Pins down the lookups by name and the price arithmetic with fixed expected values. Each test
 * calls the public functions directly, and the formula tests run tables of inputs whose text is
 * printed with a mismatch. Refusals are given as nullopt, so a lookup that becomes more lenient
 * shows up here as well.
 */
#include "facts/facts.h"

#include <gtest/gtest.h>

#include "units/catalog.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

TEST(Facts, PhysicalConstantsHaveTheirUnits) {
  EXPECT_EQ(find_physical_constant("speed of light"),
            CalcValue(CompoundQuantity{299792458, {{{"meters"_unit}, 1}, {{"seconds"_unit}, -1}}}));
  EXPECT_EQ(find_physical_constant("bohr radius"),
            CalcValue(Quantity{0.0000000000529177210544_dec, {"meters"_unit}}));
  EXPECT_EQ(find_physical_constant("fine structure constant"),
            CalcValue(Number{0.0072973525643_dec}));
  EXPECT_EQ(find_physical_constant("avogadro"),
            CalcValue(CompoundQuantity{602214076000000000000000_dec, {{{"moles"_unit}, -1}}}));
  EXPECT_EQ(find_physical_constant("speedoflight"), std::nullopt);
  // Unused name places in the constants table are empty strings, so an empty text would match one
  // without a check of its own.
  EXPECT_EQ(find_physical_constant(""), std::nullopt);
}

TEST(Facts, FormulasHaveAMolarMass) {
  // The limits sit between neighbouring cases: eight nested brackets are read and nine are not.
  // The last formula multiplies nine counts of 9999, about 10 to the 36th, and must yield nullopt
  // instead of a mass.
  const struct {
    std::string_view formula;
    std::optional<Decimal> mass;
  } kCases[] = {
      {"H2O", 18.015_dec},
      {"Ca(OH)2", 74.092_dec},
      {"CuSO4·5H2O", 249.677_dec},
      {"H0", 0},
      {"HH", 2.016_dec},
      {"CO", 28.010_dec},
      {"Co", 58.933_dec},
      {"((((((((H))))))))", 1.008_dec},
      {"(((((((((H)))))))))", std::nullopt},
      {"Nacl", std::nullopt},
      {"h2o", std::nullopt},
      {"H2O·", std::nullopt},
      {"·H2O", std::nullopt},
      {"H2O·5", std::nullopt},
      {"2H2O", std::nullopt},
      {"(H2O", std::nullopt},
      {"H2O)", std::nullopt},
      {"(", std::nullopt},
      {"()", std::nullopt},
      {"", std::nullopt},
      {"H 2O", std::nullopt},
      {"H12345", std::nullopt},
      {"((((((((H9999)9999)9999)9999)9999)9999)9999)9999)9999", std::nullopt},
  };
  for (const auto& [formula, mass] : kCases) {
    EXPECT_EQ(parse_chemical_formula(formula), mass) << formula;
  }
}

TEST(Facts, FormulasInSmallLettersAreRestoredWhereThereIsOneReading) {
  // The digit matters: nacl2 is restored, while nacl, which splits the same way, is refused.
  const struct {
    std::string_view typed;
    std::optional<std::string> formula;
  } kCases[] = {
      {"h2o", "H2O"},         {"ch4", "CH4"},        {"nacl2", "NaCl2"},
      {"ca(oh)2", "Ca(OH)2"}, {"co2", std::nullopt},  // or Co2
      {"nh3", std::nullopt},                          // or Nh3
      {"nacl", std::nullopt}, {"H2o", std::nullopt}, {"jj2", std::nullopt},
  };
  for (const auto& [typed, formula] : kCases) {
    EXPECT_EQ(restore_formula_case(typed), formula) << typed;
  }
}

TEST(Facts, SubstancesHaveADensity) {
  EXPECT_EQ(substance_density("water").value().to_string(), "1.00");
  EXPECT_EQ(substance_density("all-purpose flour"), 0.58_dec);
  EXPECT_EQ(substance_density("parmesan cheese, , grated"), 0.422675284_dec);
  EXPECT_EQ(substance_density("water "), std::nullopt);
  EXPECT_EQ(substance_name_max_words("all"), 3);
}

TEST(Facts, MoneyKeepsPaceWithPrices) {
  EXPECT_EQ(adjust_for_inflation(100, 1950, 2020), 1073.90456431535_dec);
  // Both years have a row, so this result comes from equal indices and not from the fallback that
  // 2027 takes.
  EXPECT_EQ(adjust_for_inflation(100, 2025, 2026), 100);
  EXPECT_EQ(adjust_for_inflation(100, 1912, 2020), 100);
  EXPECT_EQ(adjust_for_inflation(100, 1950, 2027), 100);
  // Four years at 3 percent give 1.03^4 = 1.12550881. Going forward divides by it; going back
  // makes the exponent -4, which multiplies.
  EXPECT_EQ(deflate_by_annual_rate(100, 2026, 2030, 0.03_dec), 88.8487047915689_dec);
  EXPECT_EQ(deflate_by_annual_rate(100, 2030, 2026, 0.03_dec), 112.550881_dec);
  // A rate of -1 makes the growth 0, and the infinite quotient is reported as out of range.
  EXPECT_EQ(deflate_by_annual_rate(100, 2026, 2030, -1), error_out_of_range());
}

}  // namespace
}  // namespace calculator
