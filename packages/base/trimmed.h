#pragma once

#include <string_view>

/// A valid text without the white space at both ends.
std::string_view trimmed(std::string_view text);
