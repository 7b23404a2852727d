#include "node-binding/json.h"

#include <cmath>
#include <cstdint>
#include <limits>

#include "node-binding/object.h"

namespace binding {
namespace {

using Json = nlohmann::json;

/// What one conversion may still use.
class Budget {
 public:
  Result<void> take_value() {
    if (values_-- > 0) return {};
    return failure(napi_invalid_arg, "Exceeded maximum JSON value count");
  }
  Result<void> enter() {
    if (levels_-- > 0) return {};
    return failure(napi_invalid_arg, "Exceeded maximum JSON nesting depth");
  }
  void leave() { ++levels_; }

 private:
  int values_ = 1'000'000;
  int levels_ = 128;
};

/// Lets go of the handles of one element before the next: an array may have a million.
class HandleScope {
 public:
  explicit HandleScope(napi_env env) : env_(env) { napi_open_handle_scope(env, &scope_); }
  ~HandleScope() { napi_close_handle_scope(env_, scope_); }
  HandleScope(const HandleScope&) = delete;

 private:
  napi_env env_;
  napi_handle_scope scope_;
};

Failure not_json(const char* kind) {
  return failure(napi_invalid_arg, std::string(kind) + " cannot be represented as a JSON value");
}

Result<Json> read_number(napi_env env, napi_value value) {
  const double number = TRY(from_js<double>(env, value));
  if (!std::isfinite(number)) {
    return failure(napi_invalid_arg, "Failed to convert a number that is not finite into JSON");
  }
  if (number == std::trunc(number)) {
    if (number >= 0 && number <= std::numeric_limits<std::uint32_t>::max()) {
      return static_cast<std::uint64_t>(number);
    }
    if (number < 0 && number >= std::numeric_limits<std::int32_t>::min()) {
      return static_cast<std::int64_t>(number);
    }
  }
  return number;
}

Result<Json> read_bigint(napi_env env, napi_value value) {
  int is_negative = 0;
  std::size_t words = 1;
  std::uint64_t magnitude = 0;
  TRY(check(napi_get_value_bigint_words(env, value, &is_negative, &words, &magnitude),
            "Failed to read a BigInt"));
  constexpr std::uint64_t kMostNegative = std::uint64_t{1} << 63;
  if (words <= 1 && !is_negative) return magnitude;
  if (words <= 1 && magnitude <= kMostNegative) return static_cast<std::int64_t>(-magnitude);
  return text_of(env, value).value_or("");
}

Result<Json> read(napi_env env, napi_value value, Budget& budget);

Result<Json> read_array(napi_env env, napi_value array, Budget& budget) {
  const std::uint32_t length = TRY(array_length(env, array));
  Json result = Json::array();
  for (std::uint32_t i = 0; i < length; ++i) {
    const HandleScope scope(env);
    result.push_back(TRY(read(env, TRY(array_element(env, array, i)), budget)));
  }
  return result;
}

Result<Json> read_object(napi_env env, napi_value object, Budget& budget) {
  const napi_value names = TRY(get_property_names(env, object, "Failed to get property names"));
  const std::uint32_t count = TRY(array_length(env, names));
  Json result = Json::object();
  for (std::uint32_t i = 0; i < count; ++i) {
    const HandleScope scope(env);
    const napi_value name = TRY(array_element(env, names, i));
    napi_value value;
    TRY(check(napi_get_property(env, object, name, &value), "Failed to get property"));
    if (TRY(type_of(env, value)) == napi_undefined) continue;
    const std::string key = TRY(from_js<std::string>(env, name));
    result[key] = TRY(read(env, value, budget));
  }
  return result;
}

Result<Json> read(napi_env env, napi_value value, Budget& budget) {
  TRY(budget.take_value());
  switch (TRY(type_of(env, value))) {
    case napi_null:
      return nullptr;
    case napi_boolean:
      return TRY(from_js<bool>(env, value));
    case napi_number:
      return read_number(env, value);
    case napi_bigint:
      return read_bigint(env, value);
    case napi_string:
      return TRY(from_js<std::string>(env, value));
    case napi_object: {
      bool is_array = false;
      TRY(check(napi_is_array(env, value, &is_array), "Failed to detect an array"));
      TRY(budget.enter());
      auto result = is_array ? read_array(env, value, budget) : read_object(env, value, budget);
      budget.leave();
      return result;
    }
    case napi_undefined:
      return not_json("undefined");
    case napi_symbol:
      return not_json("JS symbols");
    case napi_function:
      return not_json("JS functions");
    case napi_external:
      return not_json("External JS objects");
  }
  return not_json("Unknown JS variables");
}

Result<napi_value> write_integer(napi_env env, bool is_negative, std::uint64_t magnitude) {
  constexpr std::uint64_t kMaxSafeInteger = (std::uint64_t{1} << 53) - 1;
  napi_value value;
  if (magnitude <= kMaxSafeInteger) {
    const auto number = static_cast<std::int64_t>(magnitude);
    TRY(check(napi_create_int64(env, is_negative ? -number : number, &value),
              "Failed to convert an integer into a JavaScript number"));
  } else {
    TRY(check(napi_create_bigint_words(env, is_negative, 1, &magnitude, &value),
              "Failed to convert an integer into a BigInt"));
  }
  return value;
}

Result<napi_value> write(napi_env env, const Json& json, Budget& budget);

Result<napi_value> write_array(napi_env env, const Json& json, Budget& budget) {
  napi_value array;
  TRY(check(napi_create_array_with_length(env, json.size(), &array), "Failed to create an array"));
  for (std::uint32_t i = 0; i < json.size(); ++i) {
    const napi_value element = TRY(write(env, json[i], budget));
    TRY(check(napi_set_element(env, array, i, element), "Failed to set an element"));
  }
  return array;
}

Result<napi_value> write_object(napi_env env, const Json& json, Budget& budget) {
  napi_value object;
  TRY(check(napi_create_object(env, &object), "Failed to create an object"));
  for (const auto& [name, member] : json.items()) {
    const napi_value key = TRY(Js<std::string>::write(env, name));
    const napi_value value = TRY(write(env, member, budget));
    TRY(check(napi_set_property(env, object, key, value), "Failed to set a property"));
  }
  return object;
}

Result<napi_value> write(napi_env env, const Json& json, Budget& budget) {
  TRY(budget.take_value());
  napi_value value;
  switch (json.type()) {
    case Json::value_t::boolean:
      TRY(check(napi_get_boolean(env, json.get<bool>(), &value), "Failed to create a boolean"));
      return value;
    case Json::value_t::number_float:
      TRY(check(napi_create_double(env, json.get<double>(), &value), "Failed to create a number"));
      return value;
    case Json::value_t::number_unsigned:
      return write_integer(env, false, json.get<std::uint64_t>());
    case Json::value_t::number_integer: {
      const auto number = json.get<std::int64_t>();
      const auto bits = static_cast<std::uint64_t>(number);
      return write_integer(env, number < 0, number < 0 ? -bits : bits);
    }
    case Json::value_t::string:
      return Js<std::string>::write(env, json.get_ref<const std::string&>());
    case Json::value_t::array:
    case Json::value_t::object: {
      TRY(budget.enter());
      auto result = json.is_array() ? write_array(env, json, budget)  //
                                    : write_object(env, json, budget);
      budget.leave();
      return result;
    }
    default:
      return null(env);
  }
}

}  // namespace

Result<Json> Js<Json>::read(napi_env env, napi_value value) {
  Budget budget;
  return binding::read(env, value, budget);
}

Result<napi_value> Js<Json>::write(napi_env env, const Json& json) {
  Budget budget;
  return binding::write(env, json, budget);
}

}  // namespace binding
