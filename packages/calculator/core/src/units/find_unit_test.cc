/*
 * Pins down which catalogue unit a text means under each measurement system, and how many words a
 * unit name may span. Units are compared by identifier, so a failure prints names instead of row
 * numbers. The cases fix the precedence in find_unit: the text as written decides first, and only
 * a text with a capital gets a second lookup in lower case.
 */
#include <gtest/gtest.h>

#include "units/catalog.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

constexpr auto kMetric = MeasurementSystem::Metric;
constexpr auto kUs = MeasurementSystem::UsSystem;
constexpr auto kUk = MeasurementSystem::UkSystem;

// A missing unit becomes the empty string, so cases that expect none fit in the same table.
std::string_view identifier_of(std::optional<UnitRow> row) {
  return row ? unit_at(*row).identifier : "";
}

// "pa" is entered only among the texts as written, so "PA", lowered and sought in the lower-case
// map, finds nothing. "gal" varies with the system because its symbol is erased and the name's row
// per system decides.
TEST(FindUnit, AsksSymbolsAliasesAndSpellingsInOrder) {
  const struct {
    std::string_view text;
    MeasurementSystem system;
    std::string_view identifier;  // empty: no unit
  } cases[] = {
      {"G", kMetric, "grams"},
      {"g", kMetric, "grams"},
      {"W", kMetric, "watts"},
      {"w", kMetric, "watts"},
      {"PA", kMetric, ""},
      {"pa", kMetric, "pascals"},
      {"mah", kMetric, "milliampereHours"},
      {"Mm", kMetric, "megameters"},
      {"mm", kMetric, "millimeters"},
      {"KM", kMetric, "kilometers"},
      {"M", kMetric, "meters"},
      {"kb", kMetric, "kilobytes"},
      {"Kb", kMetric, "kilobits"},
      {"KB", kMetric, "kilobytes"},
      {"Mb", kMetric, "megabits"},
      {"mb", kMetric, "megabytes"},
      {"kib", kMetric, "kibibytes"},
      {"Kib", kMetric, "kibibits"},
      {"gbps", kMetric, "gigabitsPerSecond"},
      {"mHz", kMetric, "millihertz"},
      {"mhz", kMetric, "megahertz"},
      {"\u00b5m", kMetric, "micrometers"},
      {"\u03bcm", kMetric, "micrometers"},
      {"um", kMetric, "micrometers"},
      {"uA", kMetric, "microamperes"},
      {"pt", kMetric, "point"},
      {"T", kMetric, "metricTons"},
      {"u", kMetric, "daltons"},
      {"U", kMetric, "rackUnits"},
      {"au", kMetric, "astronomicalUnits"},
      {"mo", kMetric, "months"},
      {"K", kMetric, "kelvin"},
      {"C", kMetric, "celsius"},
      {"gal", kMetric, "gallons"},
      {"gal", kUk, "imperialGallons"},
      {"cup", kMetric, "metricCups"},
      {"cup", kUs, "cups"},
      {"tsp", kMetric, "metricTeaspoons"},
      {"tsp", kUs, "teaspoons"},
      {"tsp", kUk, "imperialTeaspoons"},
      {"MPG", kUs, "milesPerGallon"},
      {"MPG", kUk, "milesPerImperialGallon"},
      {"fl oz", kUk, "fluidOunces"},
      {"fluid ounce", kUk, "imperialFluidOunces"},
      {"sq m", kMetric, "squareMeters"},
      {"sq meters", kMetric, ""},
      {"Sq Meters", kMetric, ""},
      {"kilohm", kMetric, "kiloohms"},
      {"KiloWeber", kMetric, "kilowebers"},
      {"decagrams", kMetric, "decagrams"},
      {"femtolitre", kMetric, ""},
      {"mega", kMetric, ""},
      {"m s ^ - 2", kMetric, "metersPerSecondSquared"},
      {"pounds of force per square inch", kMetric, "poundsForcePerSquareInch"},
      {"parsnip", kMetric, ""},
      {"", kMetric, ""},
  };
  for (const auto& [text, system, identifier] : cases) {
    EXPECT_EQ(identifier_of(find_unit(text, system)), identifier) << text;
  }
  // Six is the length of "pounds of force per square inch". "light years" is cut at its space and
  // measured by "light"; "parsnip" begins no name, and the result is raised to 1.
  EXPECT_EQ(max_unit_name_words(), 6);
  EXPECT_EQ(max_unit_name_words("cubic"), 4);
  EXPECT_EQ(max_unit_name_words("light years"), 2);
  EXPECT_EQ(max_unit_name_words("parsnip"), 1);
}

// The joined text is sought among symbols alone, so two known units can still give nothing.
TEST(FindUnit, NamesAQuotientByItsSymbol) {
  EXPECT_EQ(find_unit_by_symbol_quotient("meters"_unit, "seconds"_unit), "metersPerSecond"_unit);
  EXPECT_EQ(find_unit_by_symbol_quotient("kilometers"_unit, "hours"_unit), std::nullopt);
}

}  // namespace
}  // namespace calculator
