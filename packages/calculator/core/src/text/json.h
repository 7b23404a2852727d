// The JSON tree in which results, metadata and fetched records travel, and its one writer.
#pragma once

#include <string>
#include <string_view>

#include <nlohmann/json.hpp>

#include "text/json_fwd.h"

namespace calculator {

/// Appends compact text. A double always shows that it is one ("7.0", "1e-7"), an integer stays "5", and a
/// number that is not finite is written "null".
void append_json(std::string& text, const Json& value);
void append_json_string(std::string& text, std::string_view value);

std::string write_json(const Json& value);

}  // namespace calculator
