/*
 * Runs the conversion functions over tables of cases and compares their results as text, so that
 * values and errors fit in one column. The fixture supplies the settings that some conversions
 * need, and unit names in its cases are looked up as a user would type them. Later tests call
 * functions that take no settings, with rows given by literals. The last two compare decimals
 * directly, to catch loss of digits that rounded text would hide.
 */
#include "units/conversion.h"
#include "units/convert_value.h"
#include "units/musical_note.h"
#include "units/unit_literal.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace calculator {
namespace {

// A failed expectation doesn't stop a test, so an unknown name is reported and then replaced by a
// placeholder unit instead of reading an empty result.
UnitRow row(std::string_view text) {
  const auto found = find_unit(text, MeasurementSystem::UsSystem);
  EXPECT_TRUE(found) << text;
  return found.value_or("undefined"_unit);
}

/// "3 km", "12 km/h" for a rate, "3 kg^1 m^2" for a product; an error's text.
std::string shown(const CalcResult& result) {
  if (!result) return result.error().message();
  const auto symbol = [](UnitRef unit) { return unit_at(unit.row).symbol; };
  // Ten places are kept, so 100 °F reads 37.7777777778 °C; a difference further down goes
  // unnoticed here.
  const auto number = [](const Decimal& value) { return value.round(10).normalized().to_string(); };
  // An alternative without a lambda of its own lands in the generic one, which prints a bare
  // magnitude and therefore needs the value to have one.
  return std::visit(Overloaded{
                        [&](const Quantity& quantity) {
                          return fmt::format("{} {}", number(quantity.value),
                                             symbol(quantity.unit));
                        },
                        [&](const UnitRate& rate) {
                          // The value of a rate is optional, and a rate shown here must have one.
                          return fmt::format("{} {}/{}", number(*rate.value),
                                             symbol(rate.numerator), symbol(rate.denominator));
                        },
                        [&](const CompoundQuantity& product) {
                          std::string text = number(product.value);
                          for (const auto& [unit, exponent] : product.factors) {
                            text += fmt::format(" {}^{}", symbol(unit), exponent);
                          }
                          return text;
                        },
                        [&](const Timespan& span) { return number(span.seconds) + " seconds"; },
                        [&](const auto& other) { return number(value_magnitude(other).value()); },
                    },
                    *result);
}

class Conversion : public testing::Test {
 protected:
  // Names are read in the US system, the same one that the settings hold, so "pints" and "gallons"
  // mean the US units on both sides.
  CalcResult convert(const CalcValue& value, std::string_view unit) const {
    return convert_to_unit(value, {row(unit)}, settings_);
  }

  const CurrencyRates rates_;
  const Decimal rem_to_px_ = 10;
  const Decimal work_hours_ = 8;
  // Stands last because members are initialised in the order of declaration and this one is built
  // from those above.
  const ConversionSettings settings_{rates_, rem_to_px_, work_hours_, MeasurementSystem::UsSystem};
};

// Some results traced: 30 dBm are 10^3 milliwatts, so 1 W. 5 L/100km are 0.05 litres per
// kilometer, whose reciprocal is 20 km/L, or about 47.04 MPG. 60 Hz are 60 turns a second, so 3600
// rpm. A microliter in gallons would round to zero at six places and is therefore left unrounded.
TEST_F(Conversion, OfQuantities) {
  const struct {
    std::string_view value, from, to, result;
  } cases[] = {
      {"100", "F", "C", "37.7777777778 °C"},
      {"-40", "C", "F", "-40 °F"},
      {"0", "K", "rankine", "0 °R"},
      {"30", "dbm", "W", "1 W"},
      {"1", "mW", "dbm", "0 dBm"},
      {"0", "W", "dbm", "The result is out of range"},
      {"5", "km", "kg", "Incompatible units"},
      {"10000000000000", "light years", "nm", "The result is out of range"},
      // A working day is its working hours, and otherwise a fifth of a week.
      {"2", "work days", "hours", "16 hr"},
      {"16", "hours", "work days", "2 workday"},
      {"5", "work days", "weeks", "1 week"},
      // Between types.
      {"2", "seconds", "hertz", "0.5 Hz"},
      {"0", "seconds", "hertz", "Division by zero"},
      {"5", "L/100km", "mpg", "47.0429166667 MPG"},
      {"60", "Hz", "rpm", "3600 rpm"},
      {"1", "degree", "nautical miles", "60 NM"},
      {"60", "nautical miles", "degrees", "1 °"},
      {"1", "degree", "miles", "Incompatible units"},
      {"1", "J", "newton meters", "Cannot convert energy to torque"},
      // Screens and kitchens.
      {"5", "rem", "px", "50 px"},
      {"32", "px", "em", "3.2 em"},
      {"3", "liters", "pints", "6.340129 pt"},
      {"1", "microliter", "gallons", "0.0000002642 gal"},
      {"16", "oz", "pints", "1 pt"},
      // The smallest units keep their digits.
      {"1.23456", "nm^3", "nm^3", "1.23456 nm³"},
      {"0.09290304", "foot candles", "ylx", "1000000000000000000000000 ylx"},
      {"1000000000000000000000", "daltons", "mg", "1.6605390672 mg"},
      {"0.0000000000000000000000000001", "mg", "kg", "The result is out of range"},
  };
  for (const auto& [value, from, to, result] : cases) {
    EXPECT_EQ(shown(convert(Quantity{*Decimal::parse(value), {row(from)}}, to)), result)
        << value << ' ' << from << " in " << to;
  }
}

// A result in ounces that came from grams is marked as a mass. Without the mark, the second
// conversion would take it for fluid ounces, as "16 oz" in pints is, and succeed.
TEST_F(Conversion, MarksOuncesThatAreAMass) {
  const CalcResult ounces = convert(Quantity{100, {"grams"_unit}}, "oz");
  // Stops the test on an error, because the next lines read the value.
  ASSERT_TRUE(ounces);
  EXPECT_TRUE(std::get<Quantity>(*ounces).unit.fixed);
  EXPECT_EQ(shown(convert(*ounces, "pints")), "Incompatible units");
}

TEST_F(Conversion, OfOtherValues) {
  const UnitRef km{"kilometers"_unit};
  const UnitRef minutes{"minutes"_unit};
  const UnitRef hours{"hours"_unit};
  const UnitRef liters{"liters"_unit};
  const struct {
    CalcValue value;
    std::string_view unit, result;
  } cases[] = {
      {UnitRate{5, minutes, km}, "km/h", "12 km/h"},
      {Pace{300, km}, "km/h", "12 km/h"},
      {UnitRate{50, km, hours}, "m/s", "13.8888888889 m/s"},
      {UnitRate{20, km, liters}, "L/100km", "5 L/100km"},
      {UnitRate{{}, km, minutes}, "km/h", "Division by zero"},
      {UnitRate{2.5_dec, {"moles"_unit}, liters}, "molar", "2.5 ᴍ"},
      {CompoundQuantity{36, {{km, 1}, {hours, -1}}}, "m/s", "10 m/s"},
      {CompoundQuantity{36, {{km, 2}}}, "m/s", "Incompatible units"},
      {Timespan{47336400, 18}, "years", "1.5 year"},
      {Timespan{86400}, "hours", "24 hr"},
      {Laptime{90}, "minutes", "1.5 min"},
      {Laptime{90}, "km", "Incompatible units"},
      {Frametime{48, 24}, "seconds", "2 s"},
      {Frametime{48, 24}, "frame", "48 frames"},
      {Number{3}, "km", "Incompatible units"},
  };
  for (const auto& [value, unit, result] : cases) {
    // The index tells in a failure which alternative the value held.
    EXPECT_EQ(shown(convert(value, unit)), result) << value.index() << " in " << unit;
  }
}

// The target's factors decide the kind of the result. One factor with exponent 1 gives a quantity,
// exponents 1 and -1 in either order give a rate, and others stay a product. So 5 J come out as
// 5000 g m² s^-2, while 5 L/100km, which are 20 km/L, become 20 / 1.609344 = 12.427 miles per
// litre even though the litres are listed first.
TEST(CompoundUnit, TakesTheShapeOfItsTarget) {
  const UnitRef meters{"meters"_unit};
  const UnitRef seconds{"seconds"_unit};
  const struct {
    CalcValue value;
    UnitFactors target;
    std::string_view result;
  } cases[] = {
      {Quantity{36, {"kilometersPerHour"_unit}}, {{meters, 1}, {seconds, -1}}, "10 m/s"},
      {Quantity{5, {"joules"_unit}},
       {{{"grams"_unit}, 1}, {meters, 2}, {seconds, -2}},
       "5000 g^1 m^2 s^-2"},
      {UnitRate{3, meters, seconds}, {{{"kilometersPerHour"_unit}, 1}}, "10.8 km/h"},
      {Quantity{5, {"litersPer100Kilometers"_unit}},
       {{{"liters"_unit}, -1}, {{"miles"_unit}, 1}},
       "12.4274238447 mi/L"},
      {Quantity{1, {"molar"_unit}}, {{{"moles"_unit}, 1}, {meters, -3}}, "1000 mol^1 m^-3"},
      {Quantity{5, {"joules"_unit}}, {{meters, 1}}, "Incompatible units"},
      {Quantity{5, {"degrees"_unit}}, {{meters, 1}}, "Incompatible units"},
  };
  for (const auto& [value, target, result] : cases) {
    EXPECT_EQ(shown(convert_to_compound_unit(value, target)), result);
  }
}

// The two functions differ on purpose in these cases: an optimal prefix is an error for miles,
// minutes and years, while an optimal unit leaves miles and years alone and turns minutes and
// seconds into a timespan, hence "5400 seconds". Three centimeters become 30 mm, since centi isn't
// offered as a readable prefix. Zero keeps its unit.
TEST(OptimalUnit, ReadsBest) {
  const struct {
    std::string_view value;
    UnitRow unit;
    std::string_view prefix, optimal;
  } cases[] = {
      {"1500000", "meters"_unit, "1.5 Mm", "1.5 Mm"},
      {"0.00002", "seconds"_unit, "20 μs", "0.00002 seconds"},
      {"-2500", "grams"_unit, "-2.5 kg", "-2.5 kg"},
      {"3", "centimeters"_unit, "30 mm", "30 mm"},
      {"0", "centimeters"_unit, "0 cm", "0 cm"},
      {"3", "miles"_unit, "Incompatible units", "3 mi"},
      {"90", "minutes"_unit, "Incompatible units", "5400 seconds"},
      {"3", "years"_unit, "Incompatible units", "3 year"},
  };
  for (const auto& [value, unit, prefix, optimal] : cases) {
    const Quantity quantity{*Decimal::parse(value), {unit}};
    EXPECT_EQ(shown(convert_to_optimal_prefix(quantity)), prefix);
    EXPECT_EQ(shown(convert_to_optimal_unit(quantity)), optimal);
  }
  const CompoundQuantity force{
      5000, {{{"kilograms"_unit}, 1}, {{"meters"_unit}, 1}, {{"seconds"_unit}, -2}}};
  // Kilograms times metres per second squared are newtons, so the product is first named and then
  // gets its prefix.
  EXPECT_EQ(shown(convert_to_optimal_unit(force)), "5 kN");
  EXPECT_EQ(shown(convert_to_optimal_unit(Number{1})), "Unrecognized expression near 'optimal'");
  EXPECT_EQ(shown(convert_to_optimal_unit(Boolean{true})), "Unrecognized expression near 'unit'");
}

// Each conversion takes one more number: pixels per inch, grams per mole, or kilograms per litre.
// So 2.54 cm at 100 pixels per inch are 100 px, 2 mol × 18.015 g are 0.03603 kg, and 0.5 kg at
// density 0.5 fill 1 L.
TEST_F(Conversion, WithWhatTheUnitsAloneDoNotSay) {
  const UnitRow inches = "inches"_unit, pixel = "pixel"_unit, grams = "grams"_unit;
  const UnitRow liters = "liters"_unit, moles = "moles"_unit, kilograms = "kilograms"_unit;
  EXPECT_EQ(shown(convert_with_pixel_density(Quantity{2.54_dec, {"centimeters"_unit}}, pixel, 100)),
            "100 px");
  EXPECT_EQ(shown(convert_with_pixel_density(Quantity{326, {pixel}}, inches, 326)), "1 in");
  EXPECT_EQ(shown(convert_with_pixel_density(Quantity{1, {inches}}, pixel, 0)), "Division by zero");
  EXPECT_EQ(shown(convert_with_molar_mass(Quantity{2, {moles}}, kilograms, 18.015_dec)),
            "0.03603 kg");
  EXPECT_EQ(shown(convert_with_molar_mass(Quantity{2, {moles}}, liters, 18.015_dec)),
            "Incompatible units");
  EXPECT_EQ(shown(convert_with_density(Quantity{500, {grams}}, liters, 0.5_dec, settings_)), "1 L");
  EXPECT_EQ(shown(convert_with_density(Quantity{500, {grams}}, liters, 0, settings_)),
            "Division by zero");
  // From mass to mass the density isn't needed, so a density of zero is no error here.
  EXPECT_EQ(shown(convert_with_density(Quantity{500, {grams}}, kilograms, 0, settings_)), "0.5 kg");
}

// A4 is 440 Hz and number 69, with twelve semitones to a doubling. 445 Hz lie about 0.2 of a
// semitone above it and still count as A4. C-1 is number 0, so the B below it belongs to octave -2
// and has number -1.
TEST(MusicalNotes, AreNamedAndNumbered) {
  const struct {
    std::string_view hertz, name;
    int number;
  } frequencies[] = {{"440", "A4", 69},    {"445", "A4", 69},  {"466.16", "A#4", 70},
                     {"261.63", "C4", 60}, {"8.18", "C-1", 0}, {"7.7", "B-2", -1}};
  for (const auto& [hertz, name, number] : frequencies) {
    const Quantity frequency{*Decimal::parse(hertz), {"hertz"_unit}};
    EXPECT_EQ(frequency_to_note_name(frequency), CalcResult(Pitch{std::string(name)}));
    EXPECT_EQ(frequency_to_midi_note(frequency), CalcResult(Number{number}));
  }
  EXPECT_EQ(shown(frequency_to_midi_note(Quantity{0, {"hertz"_unit}})),
            "Unrecognized expression near 'pitch'");

  // Accidentals may cross the octave: Cb4 is one below C4, at 59, and B#4 is 72, the C above. An
  // octave is required and can't be negative. The last name has 2^32 as its octave, which would
  // wrap to 0 in 32 bits.
  const std::pair<std::string_view, std::optional<int>> names[] = {
      {"A4", 69}, {"a4", 69}, {"C4", 60},  {"Db4", 61}, {"Cb4", 59},        {"B#4", 72},
      {"A", {}},  {"H4", {}}, {"A-1", {}}, {"", {}},    {"A4294967296", {}}};
  for (const auto& [name, number] : names) EXPECT_EQ(note_name_semitone(name), number) << name;
}

TEST(ConvertBetweenUnits, IsExactAcrossEndlessDecimals) {
  // These compare whole decimals without tolerance, so a factor rounded on the way, such as 1/3.6
  // for km/h, would show.
  EXPECT_EQ(convert_between_units(1, "degrees"_unit, "arcMinutes"_unit), Decimal(60));
  EXPECT_EQ(convert_between_units(18, "kilometersPerHour"_unit, "metersPerSecond"_unit),
            Decimal(5));
  EXPECT_EQ(convert_between_units(1, "inches"_unit, "pixel"_unit), Decimal(96));
}

// Converts there and back for each pair of units within a type, including a unit with itself.
TEST(ConvertBetweenUnits, ComesBackFromEveryUnitOfAType) {
  const Decimal value = 12.5_dec;
  int pairs = 0;
  for (UnitRow from = 0; from < units().size(); ++from) {
    for (UnitRow to = 0; to < units().size(); ++to) {
      if (unit_at(from).type != unit_at(to).type || unit_at(from).type == UnitType::Other) continue;
      const auto there = convert_between_units(value, from, to);
      // Too large, or so small that few digits are left.
      if (!there || there->abs() < 0.00000000000001_dec) continue;
      const auto back = convert_between_units(*there, to, from);
      ASSERT_TRUE(back) << unit_at(from).identifier << " to " << unit_at(to).identifier;
      // A small difference is allowed, since decibels pass through doubles and some quotients have
      // no end.
      EXPECT_LT((*checked_subtract(*back, value)).abs(), 0.00000000001_dec)
          << unit_at(from).identifier << " to " << unit_at(to).identifier;
      ++pairs;
    }
  }
  // Guards the loop itself: if the conditions above skipped too many pairs, the test would
  // otherwise pass without checking much.
  EXPECT_GT(pairs, 10000);
}

}  // namespace
}  // namespace calculator
