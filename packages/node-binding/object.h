// JavaScript objects as they are: their properties, and functions to call.
#pragma once

#include <initializer_list>

#include "node-binding/error.h"

namespace binding {

/// `undefined` where the object has no such property. `undefined` and `null` fail without leaving
/// an exception of the host.
Result<napi_value> get_property(napi_env env, napi_value object, const char* name,
                                const char* message = "Failed to get property");
/// The names of an object's enumerable properties, inherited ones too.
Result<napi_value> get_property_names(napi_env env, napi_value object, const char* message);
/// A property that must be a function.
Result<napi_value> get_function(napi_env env, napi_value object, const char* name);
Result<napi_value> global_object(napi_env env);

Result<napi_value> create_function(napi_env env, const char* name, napi_callback callback,
                                   void* data = nullptr);
/// An exception that the function throws stays pending.
Result<napi_value> call(napi_env env, napi_value receiver, napi_value function,
                        std::initializer_list<napi_value> arguments);

}  // namespace binding
