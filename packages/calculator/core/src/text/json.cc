#include "text/json.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace calculator {
namespace {

/// Exponents of the first digit for which a double is written without one.
constexpr int kLowestPlainExponent = -5;
constexpr int kHighestPlainExponent = 15;

template <class Integer>
void append_integer(std::string& text, Integer value) {
  char buffer[20];
  text.append(buffer, std::to_chars(buffer, std::end(buffer), value).ptr);
}

void append_double(std::string& text, double value) {
  if (!std::isfinite(value)) {
    text += "null";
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
    append_integer(text, std::abs(exponent));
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

/// The letter of a two-character escape, 'u' for characters that need their number, else 0.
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
      return static_cast<unsigned char>(c) < 0x20 ? 'u' : '\0';
  }
}

}  // namespace

void append_json_string(std::string& text, std::string_view value) {
  text += '"';
  std::size_t copied = 0;
  for (std::size_t i = 0; i < value.size(); ++i) {
    const char letter = escape_letter(value[i]);
    if (letter == '\0') continue;
    text += value.substr(copied, i - copied);
    copied = i + 1;
    text += '\\';
    text += letter;
    if (letter == 'u') {
      text += "00";
      text += "01"[value[i] >> 4];
      text += "0123456789abcdef"[value[i] & 15];
    }
  }
  text += value.substr(copied);
  text += '"';
}

namespace {

void append_array(std::string& text, const Json& array) {
  text += '[';
  for (const Json& element : array) {
    append_json(text, element);
    text += ',';
  }
  if (array.empty()) {
    text += ']';
  } else {
    text.back() = ']';
  }
}

void append_object(std::string& text, const Json& object) {
  text += '{';
  for (const auto& [key, element] : object.get_ref<const Json::object_t&>()) {
    append_json_string(text, key);
    text += ':';
    append_json(text, element);
    text += ',';
  }
  if (object.empty()) {
    text += '}';
  } else {
    text.back() = '}';
  }
}

}  // namespace

void append_json(std::string& text, const Json& value) {
  switch (value.type()) {
    case Json::value_t::object:
      return append_object(text, value);
    case Json::value_t::array:
      return append_array(text, value);
    case Json::value_t::string:
      return append_json_string(text, value.get_ref<const std::string&>());
    case Json::value_t::boolean:
      text += value.get<bool>() ? "true" : "false";
      return;
    case Json::value_t::number_integer:
      return append_integer(text, value.get<std::int64_t>());
    case Json::value_t::number_unsigned:
      return append_integer(text, value.get<std::uint64_t>());
    case Json::value_t::number_float:
      return append_double(text, value.get<double>());
    default:
      text += "null";
  }
}

std::string write_json(const Json& value) {
  std::string text;
  text.reserve(256);
  append_json(text, value);
  return text;
}

}  // namespace calculator
