// The name of the JSON tree, for headers that need no more; it is slow to compile.
#pragma once

#include <nlohmann/json_fwd.hpp>

namespace calculator {

/// Objects keep their keys in ascending byte order.
using Json = nlohmann::json;

}  // namespace calculator
