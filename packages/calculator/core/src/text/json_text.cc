/*
 * Makes JSON by appending text, without a tree. Strings are copied whole unless some byte needs an
 * escape, and doubles get their digits from std::to_chars. Objects and arrays join the finished
 * texts of their parts; they start from raw() so that the text lies in own_, which str() prefers
 * to the constant.
 */
#include "text/json_text.h"

#include <algorithm>
#include <array>
#include <cassert>
#include <charconv>
#include <cmath>

#include "text/append_all.h"

namespace calculator {
namespace {

/// By byte: what a JSON string can't hold as it is.
constexpr auto kNeedsEscape = [] {
  // Bytes from 0x80 on stay false, so UTF-8 passes through unchanged.
  std::array<bool, 256> needs_escape{};
  std::fill_n(needs_escape.begin(), 0x20, true);
  needs_escape['"'] = needs_escape['\\'] = true;
  return needs_escape;
}();
// Where char is signed, a byte of UTF-8 would be a negative index without the cast.
constexpr bool needs_escape(char c) { return kNeedsEscape[static_cast<unsigned char>(c)]; }

/// 'u' for characters that are written as their number.
constexpr char escape_letter(char c) {
  switch (c) {
    case '"':
    case '\\':
      return c;
    case '\b':
      return 'b';
    case '\t':
      return 't';
    case '\n':
      return 'n';
    case '\f':
      return 'f';
    case '\r':
      return 'r';
    default:
      return 'u';
  }
}

std::string escape(std::string_view text) {
  std::string escaped;
  for (const char c : text) {
    if (!needs_escape(c)) {
      escaped += c;
      continue;
    }
    escaped += '\\';
    escaped += escape_letter(c);
    if (escape_letter(c) == 'u') {
      escaped += "00";
      escaped += "01"[c >> 4];
      escaped += "0123456789abcdef"[c & 15];
    }
  }
  return escaped;
}

}  // namespace

void append_json_string(std::string& text, std::string_view value) {
  if (std::ranges::any_of(value, needs_escape)) return append_all(text, "\"", escape(value), "\"");
  append_all(text, "\"", value, "\"");
}

void append_json_double(std::string& text, double value) {
  if (!std::isfinite(value)) {
    text += "null";
    return;
  }
  const double magnitude = std::abs(value);
  const bool is_plain = magnitude == 0 || (magnitude >= 1e-5 && magnitude < 1e16);
  // The shortest digits that read back as the same value: "123.45", "1.2345e-07".
  char buffer[32];
  const char* const end =
      std::to_chars(buffer, std::end(buffer), magnitude,
                    is_plain ? std::chars_format::fixed : std::chars_format::scientific)
          .ptr;
  const std::string_view digits(buffer, end);
  // Negative zero is not less than 0 and is written "0.0".
  if (value < 0) text += '-';
  if (is_plain) return append_all(text, digits, digits.contains('.') ? "" : ".0");
  // The first index after 'e' and the sign. std::to_chars writes at least two digits of exponent,
  // so one leading zero is dropped: "1e-07" becomes "1e-7", while "1e+16" stays.
  std::size_t exponent = digits.find('e') + 2;
  text += digits.substr(0, exponent);
  if (digits[exponent] == '0') ++exponent;
  text += digits.substr(exponent);
}

JsonText::JsonText(std::initializer_list<Member> members)
    : JsonText(object({members.begin(), members.size()})) {}

JsonText JsonText::object(std::span<const Member> members) {
  // Tested only in builds with asserts; in others the members are written in whatever order they
  // come.
  assert(std::ranges::is_sorted(members, {}, &Member::name));
  // Two braces, and for each member two quotes, a colon and a comma.
  std::size_t size = 2;
  for (const auto& [name, value] : members) size += name.size() + value.str().size() + 4;
  JsonText object = raw("{");
  object.own_.reserve(size);
  for (const auto& [name, value] : members) {
    append_all(object.own_, "\"", name, "\":", value.str(), ",");
  }
  // Removes the last comma. Without members this would remove the opening brace.
  if (!members.empty()) object.own_.pop_back();
  object.own_ += '}';
  return object;
}

JsonText JsonText::array(std::span<const JsonText> elements) {
  JsonText array = raw("[");
  for (const JsonText& element : elements) append_all(array.own_, element.str(), ",");
  if (!elements.empty()) array.own_.pop_back();
  array.own_ += ']';
  return array;
}

}  // namespace calculator
