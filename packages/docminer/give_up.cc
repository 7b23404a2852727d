#include "docminer/give_up.h"

#include <cstdlib>

#include "log/print_error.h"

namespace docminer {

void give_up(std::string_view what_happened, std::string_view reason) {
  logging::print_error("ERROR extraction worker {}: {}", what_happened, reason);
  std::_Exit(EXIT_FAILURE);
}

}  // namespace docminer
