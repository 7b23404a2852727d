#include "docminer/give_up.h"

#include <cstdio>
#include <cstdlib>

#include <fmt/format.h>

namespace docminer {

void give_up(std::string_view what_happened, std::string_view reason) {
  // Not printed by the library, which would throw where nobody reads any more.
  std::fputs(fmt::format("ERROR extraction worker {}: {}\n", what_happened, reason).c_str(),
             stderr);
  std::_Exit(EXIT_FAILURE);
}

}  // namespace docminer
