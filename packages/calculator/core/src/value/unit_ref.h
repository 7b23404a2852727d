// How a value names its units.
#pragma once

#include <cstdint>
#include <vector>

namespace calculator {

/// A row of the unit catalogue.
using UnitRow = std::uint32_t;

struct UnitRef {
  UnitRow row = 0;
  /// These "ounces" are known to be a mass; otherwise they may turn out to be fluid ounces.
  bool fixed = false;

  friend bool operator==(const UnitRef&, const UnitRef&) = default;
};

/// One factor of a product of units: m·s⁻² has two.
struct UnitFactor {
  UnitRef unit;
  std::int8_t exponent = 1;

  friend bool operator==(const UnitFactor&, const UnitFactor&) = default;
};
using UnitFactors = std::vector<UnitFactor>;

}  // namespace calculator
