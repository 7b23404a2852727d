// An object of options that the host passes in, read property by property. Messages about a value
// name the record and the property.
#pragma once

#include <string_view>

#include "node-binding/convert.h"
#include "node-binding/object.h"

namespace binding {

class Record {
 public:
  Record(napi_env env, napi_value object, std::string_view name)
      : env_(env), object_(object), name_(name) {}

  /// `undefined` is no value; `null` is one.
  template <class T>
  Result<std::optional<T>> optional(const char* property) const {
    const napi_value value = TRY(get_property(env_, object_, property));
    if (TRY(type_of(env_, value)) == napi_undefined) return std::nullopt;
    auto result = from_js<T>(env_, value);
    if (result) return *std::move(result);
    Error& error = result.error();
    error.message.append(" on ").append(name_).append(".").append(property);
    return Failure(std::move(error));
  }

  template <class T>
  Result<T> required(const char* property) const {
    std::optional<T> value = TRY(optional<T>(property));
    if (value) return *std::move(value);
    return failure(napi_invalid_arg, std::string("Missing field `") + property + "`");
  }

 private:
  napi_env env_;
  napi_value object_;
  std::string_view name_;
};

}  // namespace binding
