// JSON as the text that is sent. Results are put together from a few parts that nobody reads again:
// a tree of them would cost more than the calculation. A tree for what is read is in json.h.
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

namespace calculator {

/// Appends in quotes, escaped.
void append_json_string(std::string& text, std::string_view value);
/// Always shows that the number is no integer ("7.0", "1e-7"); "null" when it is not finite.
void append_json_double(std::string& text, double value);

class JsonText {
 public:
  struct Member;

  JsonText() = default;  // null
  JsonText(std::same_as<bool> auto value) : constant_(value ? "true" : "false") {}
  JsonText(double value) { append_json_double(own_, value); }
  JsonText(std::int64_t value) : own_(std::to_string(value)) {}
  JsonText(int value) : own_(std::to_string(value)) {}
  JsonText(std::string_view value) { append_json_string(own_, value); }
  JsonText(const std::string& value) : JsonText(std::string_view(value)) {}
  JsonText(const char* value) : JsonText(std::string_view(value)) {}
  /// An object: {{"unit", unit}, {"value", 5.0}}.
  JsonText(std::initializer_list<Member> members);

  /// The members must stand in the order of their names.
  static JsonText object(std::span<const Member> members);
  static JsonText array(std::span<const JsonText> elements);
  /// Of text that is JSON already.
  static JsonText raw(std::string&& json) { return JsonText({}, std::move(json)); }
  /// As above, of text that lives as long as the program.
  static JsonText constant(std::string_view json) { return JsonText(json, {}); }

  std::string_view str() const { return own_.empty() ? constant_ : own_; }
  bool is_null() const { return str() == "null"; }

 private:
  JsonText(std::string_view constant, std::string&& own)
      : constant_(constant), own_(std::move(own)) {}

  std::string_view constant_ = "null";  // stands where there is no text of its own
  std::string own_;
};

struct JsonText::Member {
  std::string_view name;  // needs no escapes
  JsonText value;
};

}  // namespace calculator
