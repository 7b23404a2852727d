// The JSON tree in which the host's records are read, and its one writer.
#pragma once

#include <string>

#include <nlohmann/json.hpp>

#include "text/highlight.h"
#include "text/json_fwd.h"
#include "text/json_text.h"

namespace calculator {

/// Compact text. A double always shows that it is one ("7.0", "1e-7"), an integer stays "5", and a
/// number that is not finite is written "null".
std::string write_json(const Json& value);
JsonText json_text(const Json& value);
/// A list of objects.
Json highlights_to_json(HighlightList pieces);

}  // namespace calculator
