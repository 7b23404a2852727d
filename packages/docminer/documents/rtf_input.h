/*
 * Hands out a file's bytes one at a time from a 64 KiB buffer, with a look ahead of one. Whatever
 * moves forward asks peek first, which refills the used-up buffer and gives bytes as 0 to 255, so
 * kEnd can't be one.
 */
#pragma once

#include <optional>
#include <vector>

#include "platform/files.h"

namespace docminer {

/// A file read character by character.
class RtfInput {
 public:
  static constexpr int kEnd = -1;

  explicit RtfInput(const platform::Descriptor& file) : file_(file), buffer_(64 << 10) {}

  int peek() { return at_ < size_ || refill() ? static_cast<unsigned char>(buffer_[at_]) : kEnd; }
  int next() {
    const int character = peek();
    ++at_;
    return character;
  }
  bool eat(char character) {
    if (peek() != character) return false;
    ++at_;
    return true;
  }
  /// Set when the end came early.
  const std::optional<platform::Error>& error() const { return error_; }

 private:
  bool refill() {
    // After an error nothing more is read, and the first error stays.
    const auto count = error_ ? 0 : platform::read_some(file_, buffer_.data(), buffer_.size());
    if (!count) error_ = count.error();
    at_ = 0;
    size_ = count.value_or(0);
    return size_ > 0;
  }

  // Not owned: the descriptor must outlive this object.
  const platform::Descriptor& file_;
  std::vector<char> buffer_;
  std::size_t at_ = 0;
  std::size_t size_ = 0;
  std::optional<platform::Error> error_;
};

}  // namespace docminer
