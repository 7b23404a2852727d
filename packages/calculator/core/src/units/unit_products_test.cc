/*
 * Checks multiplication, division by screen units and the unit of a quotient with worked numbers.
 * The products are compared as text, so that one table can hold plain quantities, products of
 * units and errors alike.
 */
#include "units/unit_products.h"
#include "units/unit_literal.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

// Errors are shown by their message. Rounding to ten places and dropping trailing zeros keeps the
// expected texts short, as in 1.6666666667, and "combined" stands for any result that isn't a
// single quantity.
std::string shown(const CalcResult& result) {
  if (!result) return result.error().message();
  const auto* quantity = std::get_if<Quantity>(&*result);
  const std::string number = value_magnitude(*result).value().round(10).normalized().to_string();
  return number + " " + (quantity ? std::string(unit_at(quantity->unit.row).symbol) : "combined");
}

// The cases cover both orders of the factors and the fallback to a product of units. The last two
// pin down tiny amounts: yoctograms by nanometres keep their units, so 1 × 1 stays 1, while two
// femtometres are converted to metres first and give 10^-30 square metres, which is expected to be
// out of range.
TEST(MultiplyUnits, FollowsTheFirstRuleThatKnowsThem) {
  const struct {
    Quantity a, b;
    std::string_view result;
  } cases[] = {
      {{3, {"pixel"_unit}}, {4, {"pixel"_unit}}, "12 px²"},
      {{3, {"meters"_unit}}, {4, {"feet"_unit}}, "3.6576 m²"},
      {{3, {"feetPerSecondSquared"_unit}}, {2, {"pounds"_unit}}, "6 pdl"},
      {{2, {"kilograms"_unit}}, {3, {"feetPerSecondSquared"_unit}}, "1.8288 N"},
      {{2, {"inches"_unit}}, {96, {"ppi"_unit}}, "192 px"},
      {{2, {"molar"_unit}}, {500, {"milliliters"_unit}}, "1 mol"},
      {{5, {"litersPer100Kilometers"_unit}}, {300, {"kilometers"_unit}}, "15 L"},
      {{10, {"gallons"_unit}}, {30, {"milesPerGallon"_unit}}, "300 mi"},
      {{30, {"milesPerGallon"_unit}}, {2, {"kilograms"_unit}}, "Incompatible units"},
      {{2, {"kilowatts"_unit}}, {3, {"hours"_unit}}, "6 kWh"},
      {{2, {"kilowatts"_unit}}, {30, {"seconds"_unit}}, "60 kJ"},
      {{1, {"minutes"_unit}}, {100, {"watts"_unit}}, "1.6666666667 Wh"},
      {{10, {"metersPerSecond"_unit}}, {1, {"minutes"_unit}}, "600 m"},
      {{3, {"newtons"_unit}}, {2, {"meters"_unit}}, "6 J"},
      {{3, {"kilograms"_unit}}, {2, {"hours"_unit}}, "6 combined"},
      {{1, {"yoctograms"_unit}}, {1, {"nanometers"_unit}}, "1 combined"},
      {{1, {"femtometers"_unit}}, {1, {"femtometers"_unit}}, "The result is out of range"},
  };
  for (const auto& [a, b, result] : cases) {
    // The identifiers tell which row of the table failed.
    EXPECT_EQ(shown(multiply_units(a, b)), result)
        << unit_at(a.unit.row).identifier << " by " << unit_at(b.unit.row).identifier;
  }
}

TEST(DivideByScreenUnit, GivesADensityOrALength) {
  const auto quotient = [](Quantity divisor) {
    // An error would fail in value(), so an empty result below means that the function left the
    // division to others.
    return divide_by_screen_unit(1920, divisor).value();
  };
  EXPECT_EQ(quotient({20, {"inches"_unit}}), (Quantity{96, {"ppi"_unit}}));
  EXPECT_EQ(quotient({96, {"ppi"_unit}}), (Quantity{20, {"inches"_unit}}));
  // Points are a length on the screen and therefore make no density.
  EXPECT_EQ(quotient({20, {"point"_unit}}), std::nullopt);
  EXPECT_EQ(quotient({0, {"inches"_unit}}), std::nullopt);
}

TEST(UnitOfQuotient, UndoesARate) {
  EXPECT_EQ(unit_of_quotient("kilometers"_unit, "kilometersPerHour"_unit), "hours"_unit);
  EXPECT_EQ(unit_of_quotient("nauticalMiles"_unit, "knots"_unit), "hours"_unit);
  EXPECT_EQ(unit_of_quotient("wattHours"_unit, "watts"_unit), "hours"_unit);
  // The dividend has to be the very unit in the rate's numerator; being a length isn't enough. The
  // same goes for the kilowatt-hours by watts below.
  EXPECT_EQ(unit_of_quotient("miles"_unit, "kilometersPerHour"_unit), std::nullopt);
  EXPECT_EQ(unit_of_quotient("kilowattHours"_unit, "watts"_unit), std::nullopt);
}

}  // namespace
}  // namespace calculator
