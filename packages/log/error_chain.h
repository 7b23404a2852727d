// An error as people read it: what failed, and behind it why.
#pragma once

#include <expected>
#include <string>
#include <vector>

namespace logging {

class ErrorChain {
 public:
  explicit ErrorChain(std::string text) : texts_{std::move(text)} {}
  ErrorChain(std::string text, ErrorChain cause) : texts_(std::move(cause.texts_)) {
    texts_.insert(texts_.begin(), std::move(text));
  }

  const std::string& text() const { return texts_.front(); }
  /// "Could not save: The disk is full"
  std::string on_one_line() const;
  /// The text, an empty line, "Caused by:" and the causes, one a line.
  std::string with_causes() const;

 private:
  std::vector<std::string> texts_;  // from the outside in
};

}  // namespace logging
