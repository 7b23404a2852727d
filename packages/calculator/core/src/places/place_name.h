// Place names in the form in which they are compared.
#pragma once

#include <string>
#include <string_view>

namespace calculator {

/// Lower case, no accents, single spaces; "St." before a further word is "saint". Empty when the
/// text has no letter or digit.
std::string normalize_place_name(std::string_view text);

}  // namespace calculator
