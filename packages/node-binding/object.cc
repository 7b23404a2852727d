#include "node-binding/object.h"

#include "node-binding/convert.h"

namespace binding {
namespace {

/// Asked for a property of `undefined` or `null`, the host would throw an exception of its own.
Result<void> check_has_properties(napi_env env, napi_value value, const char* message) {
  const napi_valuetype type = TRY(type_of(env, value));
  if (type == napi_undefined || type == napi_null) return failure(napi_object_expected, message);
  return {};
}

}  // namespace

Result<napi_value> get_property(napi_env env, napi_value object, const char* name,
                                const char* message) {
  TRY(check_has_properties(env, object, message));
  napi_value value;
  TRY(check(napi_get_named_property(env, object, name, &value), message));
  return value;
}

Result<napi_value> get_property_names(napi_env env, napi_value object, const char* message) {
  TRY(check_has_properties(env, object, message));
  napi_value names;
  TRY(check(napi_get_property_names(env, object, &names), message));
  return names;
}

Result<napi_value> get_function(napi_env env, napi_value object, const char* name) {
  const napi_value value = TRY(get_property(env, object, name, "get_named_property error"));
  const napi_valuetype type = TRY(type_of(env, value));
  if (type == napi_function) return value;
  return failure(napi_invalid_arg,
                 std::string("Object property '") + name +
                     "' type mismatch. Expect value to be Function, but received " +
                     std::string(type_name(type)));
}

Result<napi_value> global_object(napi_env env) {
  napi_value global;
  TRY(check(napi_get_global(env, &global), "Get global object from Env failed"));
  return global;
}

Result<napi_value> create_function(napi_env env, const char* name, napi_callback callback,
                                   void* data) {
  napi_value function;
  const napi_status status =
      napi_create_function(env, name, NAPI_AUTO_LENGTH, callback, data, &function);
  if (status == napi_ok) return function;
  return failure(status, std::string("Failed to create function `") + name + "`");
}

Result<napi_value> call(napi_env env, napi_value receiver, napi_value function,
                        std::initializer_list<napi_value> arguments) {
  napi_value result;
  TRY(check(
      napi_call_function(env, receiver, function, arguments.size(), arguments.begin(), &result),
      "Call Function failed"));
  return result;
}

}  // namespace binding
