// Reads JSON value by value. A tree would lose members given twice and the place of a fault, and
// the launcher's log shows both.
#pragma once

#include <cstdint>
#include <expected>
#include <functional>
#include <string>
#include <string_view>

#include "base/try.h"

namespace docminer {

/// The error is a message that ends in " at line 1 column 7".
template <class T>
using Decoded = std::expected<T, std::string>;

class JsonReader {
 public:
  explicit JsonReader(std::string_view text) : text_(text) {}

  Decoded<std::string> text(std::string_view expected = "a string");
  Decoded<bool> boolean();
  /// A whole number; `type` names its range: "u16".
  Decoded<std::uint64_t> number(std::uint64_t most, std::string_view type);
  /// Steps over `null`, if it stands here.
  bool null();

  using Element = std::function<Decoded<void>()>;
  using Member = std::function<Decoded<void>(const std::string& name)>;
  /// The functions must read each value.
  Decoded<void> array(std::string_view expected, const Element& element);
  Decoded<void> object(std::string_view expected, const Member& member);

  /// The first character of the next value, or 0 at the end.
  char peek();
  /// Steps over any value.
  Decoded<void> skip();
  Decoded<void> end();

  std::unexpected<std::string> fail(std::string_view message) const;
  /// "invalid type: boolean `true`, expected a string", for the value that stands here.
  std::unexpected<std::string> fail_type(std::string_view expected);

 private:
  bool eat(char character);
  bool eat_word(std::string_view word);
  /// The text that begins here. Escapes can put half a surrogate pair into it.
  Decoded<std::string> any_text();
  Decoded<void> escape(std::string& text);
  Decoded<std::uint32_t> four_digits();
  /// The characters of a number, checked.
  Decoded<std::string_view> digits();
  /// A list up to `close`, its parts separated by commas.
  Decoded<void> list(char close, const Element& part);

  std::string_view text_;
  std::size_t at_ = 0;
  int depth_ = 0;
};

}  // namespace docminer
