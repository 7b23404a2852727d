// JSON as the text that is sent. Results are put together from a few parts that nobody reads again:
// a tree of them would cost more than the calculation. A tree for what is read is in json.h.
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace calculator {

/// Appends in quotes, escaped.
void append_json_string(std::string& text, std::string_view value);
/// Always shows that the number is no integer ("7.0", "1e-7"); "null" when it is not finite.
void append_json_double(std::string& text, double value);

class JsonText {
 public:
  struct Member;

  JsonText() : text_("null") {}
  JsonText(std::same_as<bool> auto value) : text_(value ? "true" : "false") {}
  JsonText(double value) { append_json_double(text_, value); }
  JsonText(std::int64_t value) : text_(std::to_string(value)) {}
  JsonText(int value) : text_(std::to_string(value)) {}
  JsonText(std::string_view value) { append_json_string(text_, value); }
  JsonText(const std::string& value) : JsonText(std::string_view(value)) {}
  JsonText(const char* value) : JsonText(std::string_view(value)) {}
  /// An object: {{"value", 5.0}, {"unit", unit}}.
  JsonText(std::initializer_list<Member> members);

  /// Members are written in the order of their names.
  static JsonText object(std::span<const Member> members);
  static JsonText array(std::span<const JsonText> elements);
  /// Of text that is JSON already.
  static JsonText raw(std::string json);

  const std::string& str() const { return text_; }
  bool is_null() const { return text_ == "null"; }

 private:
  std::string text_;
};

struct JsonText::Member {
  std::string_view name;  // needs no escapes
  JsonText value;
};

}  // namespace calculator
