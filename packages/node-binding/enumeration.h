// An enumeration that JavaScript sees as an object: a key and a text for each choice.
#pragma once

#include <cstddef>
#include <span>

#include "node-binding/convert.h"

namespace binding {

struct Choice {
  const char* key;
  std::string_view text;
};

struct Enumeration {
  const char* name;
  std::span<const Choice> choices;

  /// The frozen object, its keys not enumerable.
  Result<napi_value> to_object(napi_env env) const;
  /// The position of the choice that a text names.
  Result<std::size_t> position_of(napi_env env, napi_value text) const;
};

}  // namespace binding
