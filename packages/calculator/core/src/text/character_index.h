// Finds the characters of a text by their number: positions in a line count characters, not bytes.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace calculator {

class CharacterIndex {
 public:
  /// The text must outlive this.
  explicit CharacterIndex(std::string_view text);

  std::size_t size() const { return offsets_.empty() ? text_.size() : offsets_.size() - 1; }
  std::string_view slice(std::size_t start, std::size_t end) const {
    return text_.substr(offset(start), offset(end) - offset(start));
  }

 private:
  std::size_t offset(std::size_t index) const { return offsets_.empty() ? index : offsets_[index]; }

  std::string_view text_;
  std::vector<std::uint32_t> offsets_;  // of each character and the end; none for ASCII
};

}  // namespace calculator
