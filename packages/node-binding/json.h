// JavaScript values as JSON and back. Both ways take at most 1,000,000 values and 128 levels of
// nesting, so that no object, however it refers to itself, exhausts memory or the stack.
#pragma once

#include <nlohmann/json.hpp>

#include "node-binding/convert.h"

namespace binding {

/// Whole numbers of 32 bits and BigInts of 64 bits are integers, all other numbers are doubles.
/// Properties that are `undefined` are left out. Back in JavaScript, integers that a number can't
/// hold exactly are BigInts.
template <>
struct Js<nlohmann::json> {
  static Result<nlohmann::json> read(napi_env env, napi_value value);
  static Result<napi_value> write(napi_env env, const nlohmann::json& json);
};

}  // namespace binding
