// The typed line cut into pieces, each with the kind of thing it is, for the host to colour.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace calculator {

struct HighlightToken {
  std::string_view type;     // both are the names of constants
  std::string_view subtype;  // empty where the type says it all
  std::string text;
};
using HighlightList = std::vector<HighlightToken>;

}  // namespace calculator
