#include "log/error_chain.h"

#include <fmt/ranges.h>

namespace logging {

std::string ErrorChain::on_one_line() const { return fmt::format("{}", fmt::join(texts_, ": ")); }

std::string ErrorChain::with_causes() const {
  if (texts_.size() == 1) return text();
  return fmt::format("{}\n\nCaused by:\n{}", text(),
                     fmt::join(texts_.begin() + 1, texts_.end(), "\n"));
}

}  // namespace logging
