/*
 * Puts the messages of faults into words for the record readers. Each function returns a
 * std::unexpected, which converts to the JsonReading of whatever type the caller was reading, so a
 * reader can return it directly.
 */
#include "text/json_record.h"

namespace calculator {
namespace {

std::string describe(const Json& value) {
  switch (value.type()) {
    case Json::value_t::object:
      return "map";
    case Json::value_t::array:
      return "sequence";
    case Json::value_t::string:
      // write_json adds the quotes and escapes: where a boolean was wanted, the text abc gives
      // `invalid type: string "abc", expected a boolean`.
      return "string " + write_json(value);
    case Json::value_t::boolean:
      return "boolean `" + write_json(value) + "`";
    case Json::value_t::number_integer:
    case Json::value_t::number_unsigned:
      return "integer `" + write_json(value) + "`";
    case Json::value_t::number_float:
      return "floating point `" + write_json(value) + "`";
    default:
      return "null";
  }
}

}  // namespace

std::unexpected<JsonFault> invalid_type(const Json& found, std::string_view expected) {
  return std::unexpected(
      JsonFault{fmt::format("invalid type: {}, expected {}", describe(found), expected)});
}

std::unexpected<JsonFault> invalid_length(std::size_t length, std::string_view expected) {
  return std::unexpected(
      JsonFault{fmt::format("invalid length {}, expected {}", length, expected)});
}

std::unexpected<JsonFault> missing_field(std::string_view name) {
  return std::unexpected(JsonFault{fmt::format("missing field `{}`", name)});
}

std::string element_count(std::size_t count) {
  return fmt::format("{} element{}", count, count == 1 ? "" : "s");
}

}  // namespace calculator
