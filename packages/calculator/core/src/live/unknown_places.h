// Places that only the host can find: "time in Smallville".
#pragma once

#include <optional>
#include <string_view>

#include "context/calculator_config.h"
#include "live/rewritten_line.h"

namespace calculator {

/// The line with a ProviderRecord token for each name that must be a place and isn't in the
/// gazetteer. Nothing when the line can be read without.
std::optional<RewrittenLine> find_unknown_places(std::string_view line,
                                                 const CalculatorConfig& config);

}  // namespace calculator
