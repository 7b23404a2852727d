// The kinds of units, with the names that results give them and what they measure.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

namespace calculator {

// The enumerators have no values of their own, so they count up from 0, and that number is the row
// in kUnitTypes: Area is 1 and finds "area" there. A new kind must go to the same place in both
// lists, and the size of the array must grow with it. If only this list gained an entry in the
// middle, the kinds after it would take the name and dimension of a neighbour, and the compiler
// wouldn't notice.
enum class UnitType : std::uint8_t {
  Angle,
  Area,
  FuelConsumption,
  FuelEconomy,
  ConcentrationMass,
  Duration,
  Energy,
  Frequency,
  FrameRate,
  AngularVelocity,
  Length,
  Period,
  Illuminance,
  Mass,
  Power,
  Pressure,
  Speed,
  Temperature,
  Volume,
  ScreenDensity,
  Frames,
  Dispersion,
  AmountOfSubstance,
  SubstanceConcentraion,
  Force,
  Torque,
  Acceleration,
  ElectricCharge,
  ElectricCurrent,
  ElectricPotential,
  ElectricResistance,
  ElectricConductance,
  ElectricalInductance,
  ElectricalCapacitance,
  MagneticFlux,
  MagneticFluxDensity,
  DataStorage,
  DataTransfer,
  Other,
  LuminousIntensity,
  LuminousFlux,
  SolidAngle,
  Radioactivity,
  AbsorbedDose,
  DoseEquivalent,
  CatalyticActivity,
  Ratio,
  VolumetricFlowRate,
  DynamicViscosity,
  KinematicViscosity,
  Luminance,
  MagneticFieldStrength,
  Exposure,
};

/// Exponents of length, mass, time, current, temperature, amount, luminous intensity, information.
using Dimension = std::array<std::int8_t, 8>;

// A row of kUnitTypes. An array that is given too few rows still compiles: the missing ones at the
// end would have an empty name and no dimension.
struct UnitTypeInfo {
  std::string_view name;
  // Having no dimension differs from having one of zeros: {} for angle leaves this empty, while
  // Dimension{} for period and frames holds eight zeros. Exponents left out at the end are 0, so
  // energy's {2, 1, -2} is length² · mass · time⁻². Types can share a dimension, as energy and
  // torque do, so it doesn't tell which type a unit has.
  std::optional<Dimension> dimension;  // without one, units only convert within their type
};

/// In the order of `UnitType`. Hosts know the names as they are, "substanceConcentraion" too.
inline constexpr std::array<UnitTypeInfo, 53> kUnitTypes = {{
    // clang-format off
    {"angle",                 {}},
    {"area",                  Dimension{2}},
    {"fuelConsumption",       {}},
    {"fuelEconomy",           {}},
    {"concentrationMass",     Dimension{-3, 1}},
    {"duration",              Dimension{0, 0, 1}},
    {"energy",                Dimension{2, 1, -2}},
    {"frequency",             Dimension{0, 0, -1}},
    {"frameRate",             Dimension{0, 0, -1}},
    {"angularVelocity",       {}},
    {"length",                Dimension{1}},
    {"period",                Dimension{}},
    {"illuminance",           Dimension{-2, 0, 0, 0, 0, 0, 1}},
    {"mass",                  Dimension{0, 1}},
    {"power",                 Dimension{2, 1, -3}},
    {"pressure",              Dimension{-1, 1, -2}},
    {"speed",                 Dimension{1, 0, -1}},
    {"temperature",           Dimension{0, 0, 0, 0, 1}},
    {"volume",                Dimension{3}},
    {"screenDensity",         {}},
    {"frames",                Dimension{}},
    {"dispersion",            {}},
    {"amountOfSubstance",     Dimension{0, 0, 0, 0, 0, 1}},
    {"substanceConcentraion", Dimension{-3, 0, 0, 0, 0, 1}},
    {"force",                 Dimension{1, 1, -2}},
    {"torque",                Dimension{2, 1, -2}},
    {"acceleration",          Dimension{1, 0, -2}},
    {"electricCharge",        Dimension{0, 0, 1, 1}},
    {"electricCurrent",       Dimension{0, 0, 0, 1}},
    {"electricPotential",     Dimension{2, 1, -3, -1}},
    {"electricResistance",    Dimension{2, 1, -3, -2}},
    {"electricConductance",   Dimension{-2, -1, 3, 2}},
    {"electricalInductance",  Dimension{2, 1, -2, -2}},
    {"electricalCapacitance", Dimension{-2, -1, 4, 2}},
    {"magneticFlux",          Dimension{2, 1, -2, -1}},
    {"magneticFluxDensity",   Dimension{0, 1, -2, -1}},
    {"dataStorage",           Dimension{0, 0, 0, 0, 0, 0, 0, 1}},
    {"dataTransfer",          Dimension{0, 0, -1, 0, 0, 0, 0, 1}},
    {"other",                 {}},
    {"luminousIntensity",     Dimension{0, 0, 0, 0, 0, 0, 1}},
    {"luminousFlux",          Dimension{0, 0, 0, 0, 0, 0, 1}},
    {"solidAngle",            {}},
    {"radioactivity",         Dimension{0, 0, -1}},
    {"absorbedDose",          Dimension{2, 0, -2}},
    {"doseEquivalent",        Dimension{2, 0, -2}},
    {"catalyticActivity",     Dimension{0, 0, -1, 0, 0, 1}},
    {"ratio",                 {}},
    {"volumetricFlowRate",    Dimension{3, 0, -1}},
    {"dynamicViscosity",      Dimension{-1, 1, -1}},
    {"kinematicViscosity",    Dimension{2, 0, -1}},
    {"luminance",             Dimension{-2, 0, 0, 0, 0, 0, 1}},
    {"magneticFieldStrength", Dimension{-1, 0, 0, 1}},
    {"exposure",              Dimension{0, -1, 1, 1}},
    // clang-format on
}};

/// "length", as results name it.
constexpr std::string_view unit_type_name(UnitType type) {
  // There is no range check, so the type must be one of the enumerators; a number cast from
  // elsewhere could point past the table. The view refers to a string literal and stays valid as
  // long as the program runs.
  return kUnitTypes[static_cast<std::size_t>(type)].name;
}
// Returns a copy of the row's dimension, which callers must test before use: speed gives {1, 0,
// -1} and five zeros, but ratio gives nothing.
constexpr std::optional<Dimension> unit_type_dimension(UnitType type) {
  return kUnitTypes[static_cast<std::size_t>(type)].dimension;
}

}  // namespace calculator
