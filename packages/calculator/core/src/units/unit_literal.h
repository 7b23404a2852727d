// The rows of the units that the code names itself.
#pragma once

#include <cstddef>
#include <string_view>

#include "units/unit_identifiers.h"
#include "value/unit_ref.h"

namespace calculator {

/// The row of a unit that the code names, looked up while compiling: `"meters"_unit`.
consteval UnitRow operator""_unit(const char* identifier, std::size_t length) {
  for (UnitRow row = 0; row < kUnitIdentifiers.size(); ++row) {
    if (kUnitIdentifiers[row] == std::string_view(identifier, length)) return row;
  }
  throw "no unit has this identifier";
}

}  // namespace calculator
