// Values that cross the border between JavaScript and C++. `Js<T>` says how a type does: `read`
// makes the C++ value, `write` the JavaScript one. A type of the program's own gets its own `Js`.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "node-binding/error.h"

namespace binding {

template <class T>
struct Js;

template <class T>
Result<T> from_js(napi_env env, napi_value value) {
  return Js<T>::read(env, value);
}

template <>
struct Js<std::string> {
  static Result<std::string> read(napi_env env, napi_value value);
  static Result<napi_value> write(napi_env env, std::string_view text);
};

template <>
struct Js<double> {
  static Result<double> read(napi_env env, napi_value value);
};

/// As JavaScript converts numbers to 32 bits: 3.9 gives 3, and -1 gives 4294967295.
template <>
struct Js<std::uint32_t> {
  static Result<std::uint32_t> read(napi_env env, napi_value value);
  static Result<napi_value> write(napi_env env, std::uint32_t number);
};

template <>
struct Js<std::int32_t> {
  static Result<std::int32_t> read(napi_env env, napi_value value);
};

/// Larger numbers are refused.
template <>
struct Js<std::uint16_t> {
  static Result<std::uint16_t> read(napi_env env, napi_value value);
};

template <>
struct Js<bool> {
  static Result<bool> read(napi_env env, napi_value value);
  static Result<napi_value> write(napi_env env, bool truth);
};

template <>
struct Js<void> {
  static Result<napi_value> write(napi_env env);
};

/// Already a JavaScript value.
template <>
struct Js<napi_value> {
  static Result<napi_value> write(napi_env, napi_value value) { return value; }
};

Result<napi_valuetype> type_of(napi_env env, napi_value value);
/// "Undefined", "Object".
std::string_view type_name(napi_valuetype type);
Result<napi_value> null(napi_env env);

/// `undefined` and `null` are no value.
template <class T>
struct Js<std::optional<T>> {
  static Result<std::optional<T>> read(napi_env env, napi_value value) {
    const napi_valuetype type = TRY(type_of(env, value));
    if (type == napi_undefined || type == napi_null) return std::nullopt;
    return TRY(from_js<T>(env, value));
  }
  static Result<napi_value> write(napi_env env, const std::optional<T>& value) {
    return value ? Js<T>::write(env, *value) : null(env);
  }
};

Result<std::uint32_t> array_length(napi_env env, napi_value array);
Result<napi_value> array_element(napi_env env, napi_value array, std::uint32_t index);
Result<napi_value> make_array(napi_env env, const std::vector<napi_value>& elements);

/// Grows with the elements that are there: the length is whatever JavaScript claims.
template <class T>
struct Js<std::vector<T>> {
  static Result<std::vector<T>> read(napi_env env, napi_value array) {
    const std::uint32_t length = TRY(array_length(env, array));
    std::vector<T> elements;
    for (std::uint32_t i = 0; i < length; ++i) {
      elements.push_back(TRY(from_js<T>(env, TRY(array_element(env, array, i)))));
    }
    return elements;
  }
  static Result<napi_value> write(napi_env env, const std::vector<T>& elements) {
    std::vector<napi_value> values;
    for (const T& element : elements) values.push_back(TRY(Js<T>::write(env, element)));
    return make_array(env, values);
  }
};

/// Takes the properties of an object that are not `undefined`, inherited ones too, one by one.
Result<void> read_properties(
    napi_env env, napi_value object,
    const std::function<Result<void>(napi_value name, napi_value value)>& take);

template <class T, class Order>
struct Js<std::map<std::string, T, Order>> {
  static Result<std::map<std::string, T, Order>> read(napi_env env, napi_value object) {
    std::map<std::string, T, Order> members;
    const auto take = [&](napi_value name, napi_value value) -> Result<void> {
      T member = TRY(from_js<T>(env, value));
      members.emplace(TRY(from_js<std::string>(env, name)), std::move(member));
      return {};
    };
    TRY(read_properties(env, object, take));
    return members;
  }
};

/// What `String(value)` gives; nothing for values that refuse, such as symbols.
std::optional<std::string> text_of(napi_env env, napi_value value);

}  // namespace binding
