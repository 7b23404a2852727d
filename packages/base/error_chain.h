// An error as people read it: what failed, and behind it why.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include <fmt/format.h>

class ErrorChain {
 public:
  explicit ErrorChain(std::string text) : texts_{std::move(text)} {}
  ErrorChain(std::string text, ErrorChain cause) : texts_(std::move(cause.texts_)) {
    texts_.insert(texts_.begin(), std::move(text));
  }

  const std::string& text() const { return texts_.front(); }
  /// "Could not save: The disk is full"
  std::string on_one_line() const { return fmt::format("{}", fmt::join(texts_, ": ")); }
  /// The text, an empty line, "Caused by:" and the causes, one a line.
  std::string with_causes() const {
    if (texts_.size() == 1) return text();
    return fmt::format("{}\n\nCaused by:\n{}", text(),
                       fmt::join(texts_.begin() + 1, texts_.end(), "\n"));
  }

 private:
  std::vector<std::string> texts_;  // from the outside in
};
