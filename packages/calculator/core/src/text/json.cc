/*
 * Writes a JSON tree as compact text by recursion: append_json chooses the form by the value's
 * type, and arrays and objects call it again for what they hold. Everything is appended to the one
 * string that write_json owns. Strings and doubles go through the functions that JsonText uses
 * too, so both ways of making JSON agree.
 */
#include "text/json.h"

namespace calculator {
namespace {

void append_json(std::string& text, const Json& value);

void append_array(std::string& text, const Json& array) {
  text += '[';
  for (const Json& element : array) {
    append_json(text, element);
    text += ',';
  }
  if (array.empty()) {
    text += ']';
  } else {
    // Overwrites the comma after the last element. An empty array has no comma, and this would
    // destroy its '['.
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
      text += std::to_string(value.get<std::int64_t>());
      return;
    case Json::value_t::number_unsigned:
      text += std::to_string(value.get<std::uint64_t>());
      return;
    case Json::value_t::number_float:
      return append_json_double(text, value.get<double>());
    default:
      text += "null";
  }
}

}  // namespace

std::string write_json(const Json& value) {
  std::string text;
  text.reserve(256);
  append_json(text, value);
  return text;
}

JsonText json_text(const Json& value) { return JsonText::raw(write_json(value)); }

Json highlights_to_json(HighlightList pieces) {
  // The pieces come without brackets, so an empty list is parsed as "[]".
  return Json::parse("[" + std::move(pieces).json() + "]");
}

}  // namespace calculator
