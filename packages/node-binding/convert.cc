#include "node-binding/convert.h"

#include <array>

#include "base/is_ascii.h"
#include "node-binding/object.h"

namespace binding {
namespace {

/// In the order of `napi_valuetype`.
constexpr std::array<std::string_view, 10> kTypeNames = {
    "Undefined", "Null",   "Boolean",  "Number",   "String",
    "Symbol",    "Object", "Function", "External", "BigInt",
};

/// Most texts fit into a small buffer, which spares asking for their length.
Result<std::string> read_text(napi_env env, napi_value value) {
  std::array<char, 256> buffer;
  constexpr std::size_t kLongestCharacter = 4;
  std::size_t length = 0;
  TRY(check(napi_get_value_string_utf8(env, value, buffer.data(), buffer.size(), &length),
            "Not a string"));
  if (length + kLongestCharacter < buffer.size()) return std::string(buffer.data(), length);

  TRY(check(napi_get_value_string_utf8(env, value, nullptr, 0, &length), "Not a string"));
  std::string text(length, '\0');
  // Node writes a terminator, for which std::string has room.
  TRY(check(napi_get_value_string_utf8(env, value, text.data(), length + 1, &length),
            "Failed to read a string"));
  return text;
}

Result<std::string> json_text_of(napi_env env, napi_value object) {
  const napi_value global = TRY(global_object(env));
  const napi_value json = TRY(get_property(env, global, "JSON"));
  const napi_value stringify = TRY(get_property(env, json, "stringify"));
  return read_text(env, TRY(call(env, json, stringify, {object})));
}

Result<std::string> function_name_of(napi_env env, napi_value function) {
  return read_text(env, TRY(get_property(env, function, "name")));
}

/// A refused value as messages show it. Asking an object or function about itself may run
/// JavaScript code that throws: then its type has to do.
std::string describe(napi_env env, napi_value value) {
  const napi_valuetype type = type_of(env, value).value_or(napi_undefined);
  std::string description(type_name(type));
  if (type == napi_boolean || type == napi_number || type == napi_bigint) {
    description += " " + text_of(env, value).value_or("");
  } else if (type == napi_object) {
    if (const auto text = json_text_of(env, value)) description += " " + *text;
  } else if (type == napi_function) {
    const std::string name = function_name_of(env, value).value_or("");
    description = "function " + (name.empty() ? "anonymous" : name) + "(..)";
  }
  clear_exception(env);
  return description;
}

Result<void> check_type(napi_env env, napi_status status, napi_value value, const char* expected) {
  if (status == napi_ok) return {};
  const auto type = TRY(type_of(env, value));
  return failure(status, "Failed to convert JavaScript value of type " +
                             std::string(type_name(type)) + " into " + expected);
}

}  // namespace

Result<std::string> Js<std::string>::read(napi_env env, napi_value value) {
  auto text = read_text(env, value);
  if (text) return text;
  return failure(text.error().status,
                 "Failed to convert JavaScript value `" + describe(env, value) + "` into a string");
}

Result<napi_value> Js<std::string>::write(napi_env env, std::string_view text) {
  const auto create =
      is_ascii(text) ? napi_create_string_latin1 : napi_create_string_utf8;  // the faster
  napi_value value;
  TRY(check(create(env, text.data(), text.size(), &value),
            "Failed to convert a string into a JavaScript value"));
  return value;
}

Result<double> Js<double>::read(napi_env env, napi_value value) {
  double number = 0;
  TRY(check_type(env, napi_get_value_double(env, value, &number), value, "a 64-bit float"));
  return number;
}

Result<std::uint32_t> Js<std::uint32_t>::read(napi_env env, napi_value value) {
  std::uint32_t number = 0;
  TRY(check_type(env, napi_get_value_uint32(env, value, &number), value,
                 "an unsigned 32-bit integer"));
  return number;
}

Result<napi_value> Js<std::uint32_t>::write(napi_env env, std::uint32_t number) {
  napi_value value;
  TRY(check(napi_create_uint32(env, number, &value),
            "Failed to convert an integer into a JavaScript number"));
  return value;
}

Result<std::int32_t> Js<std::int32_t>::read(napi_env env, napi_value value) {
  std::int32_t number = 0;
  TRY(check_type(env, napi_get_value_int32(env, value, &number), value, "a 32-bit integer"));
  return number;
}

Result<std::uint16_t> Js<std::uint16_t>::read(napi_env env, napi_value value) {
  const std::uint32_t number = TRY(from_js<std::uint32_t>(env, value));
  if (number <= 0xFFFF) return static_cast<std::uint16_t>(number);
  return failure(napi_invalid_arg, "Failed to convert u32 to u16");
}

Result<bool> Js<bool>::read(napi_env env, napi_value value) {
  bool truth = false;
  TRY(check_type(env, napi_get_value_bool(env, value, &truth), value, "a boolean"));
  return truth;
}

Result<napi_value> Js<bool>::write(napi_env env, bool truth) {
  napi_value value;
  TRY(check(napi_get_boolean(env, truth, &value), "Failed to create a boolean"));
  return value;
}

Result<napi_value> Js<void>::write(napi_env env) {
  napi_value value;
  TRY(check(napi_get_undefined(env, &value), "Failed to create napi undefined value"));
  return value;
}

Result<napi_valuetype> type_of(napi_env env, napi_value value) {
  napi_valuetype type;
  TRY(check(napi_typeof(env, value, &type), "Failed to detect napi value type"));
  return type;
}

std::string_view type_name(napi_valuetype type) { return kTypeNames[type]; }

Result<napi_value> null(napi_env env) {
  napi_value value;
  TRY(check(napi_get_null(env, &value), "Failed to create a null for an optional value"));
  return value;
}

Result<std::uint32_t> array_length(napi_env env, napi_value array) {
  std::uint32_t length = 0;
  TRY(check(napi_get_array_length(env, array, &length), "Failed to get Array length"));
  return length;
}

Result<napi_value> array_element(napi_env env, napi_value array, std::uint32_t index) {
  napi_value element;
  const napi_status status = napi_get_element(env, array, index, &element);
  if (status == napi_ok) return element;
  return failure(status, "Failed to get element with index `" + std::to_string(index) + "`");
}

Result<napi_value> make_array(napi_env env, const std::vector<napi_value>& elements) {
  napi_value array;
  TRY(check(napi_create_array_with_length(env, elements.size(), &array),
            "Failed to create napi Array"));
  for (std::uint32_t i = 0; i < elements.size(); ++i) {
    const napi_status status = napi_set_element(env, array, i, elements[i]);
    if (status == napi_ok) continue;
    return failure(status, "Failed to set element with index `" + std::to_string(i) + "`");
  }
  return array;
}

Result<void> read_properties(
    napi_env env, napi_value object,
    const std::function<Result<void>(napi_value name, napi_value value)>& take) {
  const napi_value names =
      TRY(get_property_names(env, object, "Failed to get property names of given object"));
  std::uint32_t count = 0;
  TRY(check(napi_get_array_length(env, names, &count),
            "Failed to get the length of property names"));
  for (std::uint32_t i = 0; i < count; ++i) {
    napi_value name, value;
    if (const auto status = napi_get_element(env, names, i, &name); status != napi_ok) {
      return failure(status, "Failed to get property name at index " + std::to_string(i));
    }
    if (const auto status = napi_get_property(env, object, name, &value); status != napi_ok) {
      return failure(status, "Failed to get property at index " + std::to_string(i));
    }
    if (TRY(type_of(env, value)) != napi_undefined) TRY(take(name, value));
  }
  return {};
}

std::optional<std::string> text_of(napi_env env, napi_value value) {
  napi_value text;
  if (napi_coerce_to_string(env, value, &text) == napi_ok) {
    if (auto read = read_text(env, text)) return *std::move(read);
  }
  clear_exception(env);
  return std::nullopt;
}

}  // namespace binding
