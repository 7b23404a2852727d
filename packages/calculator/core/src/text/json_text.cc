#include "text/json_text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include <absl/container/inlined_vector.h>

namespace calculator {
namespace {

/// Exponents of the first digit for which a double is written without one.
constexpr int kLowestPlainExponent = -5;
constexpr int kHighestPlainExponent = 15;

constexpr bool needs_escape(char c) {
  return static_cast<unsigned char>(c) < 0x20 || c == '"' || c == '\\';
}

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

}  // namespace

void append_json_string(std::string& text, std::string_view value) {
  text += '"';
  for (;;) {
    const auto special = std::ranges::find_if(value, needs_escape);
    text.append(value.begin(), special);
    if (special == value.end()) break;
    text += '\\';
    text += escape_letter(*special);
    if (escape_letter(*special) == 'u') {
      text += "00";
      text += "01"[*special >> 4];
      text += "0123456789abcdef"[*special & 15];
    }
    value = {special + 1, value.end()};
  }
  text += '"';
}

void append_json_double(std::string& text, double value) {
  if (!std::isfinite(value)) {
    text += "null";
    return;
  }
  constexpr double kMostPlainInteger = 1e15;
  if (std::abs(value) < kMostPlainInteger && value == std::trunc(value) && value != 0) {
    text += std::to_string(static_cast<std::int64_t>(value));
    text += ".0";
    return;
  }
  if (value < 0) text += '-';
  // The shortest digits that read back as the same value: "1.2345e+02".
  char buffer[32];
  char* const end =
      std::to_chars(buffer, std::end(buffer), std::abs(value), std::chars_format::scientific).ptr;
  char* const mark = std::find(buffer, end, 'e');
  int exponent = 0;
  for (const char* digit = mark + 2; digit != end; ++digit) {
    exponent = exponent * 10 + (*digit - '0');
  }
  if (mark[1] == '-') exponent = -exponent;
  if (exponent < kLowestPlainExponent || exponent > kHighestPlainExponent) {
    text += std::string_view(buffer, mark + 2);
    text += std::to_string(std::abs(exponent));
    return;
  }

  buffer[1] = buffer[0];  // in place of the point, so that the digits stand together
  const std::string_view digits(buffer + 1, std::max(mark - buffer - 1, std::ptrdiff_t{1}));
  if (exponent < 0) {
    text += "0.";
    text.append(-exponent - 1, '0');
    text += digits;
    return;
  }
  const std::size_t whole = exponent + 1;
  text += digits.substr(0, whole);
  if (digits.size() <= whole) {
    text.append(whole - digits.size(), '0');
    text += ".0";
  } else {
    text += '.';
    text += digits.substr(whole);
  }
}

JsonText JsonText::object(std::span<const Member> members) {
  absl::InlinedVector<const Member*, 8> sorted;
  std::size_t length = 2;
  for (const Member& member : members) {
    sorted.push_back(&member);
    length += member.name.size() + member.value.text_.size() + 4;
  }
  std::ranges::sort(sorted, {}, &Member::name);

  JsonText object = raw("{");
  object.text_.reserve(length);
  for (const Member* member : sorted) {
    object.text_ += '"';
    object.text_ += member->name;
    object.text_ += "\":";
    object.text_ += member->value.text_;
    object.text_ += ',';
  }
  if (!members.empty()) object.text_.pop_back();
  object.text_ += '}';
  return object;
}

JsonText::JsonText(std::initializer_list<Member> members)
    : JsonText(object({members.begin(), members.size()})) {}

JsonText JsonText::array(std::span<const JsonText> elements) {
  JsonText array = raw("[");
  for (const JsonText& element : elements) {
    array.text_ += element.text_;
    array.text_ += ',';
  }
  if (!elements.empty()) array.text_.pop_back();
  array.text_ += ']';
  return array;
}

JsonText JsonText::raw(std::string json) {
  JsonText result;
  result.text_ = std::move(json);
  return result;
}

}  // namespace calculator
