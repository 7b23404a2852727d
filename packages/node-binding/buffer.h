// Node's Buffers.
#pragma once

#include "node-binding/convert.h"

namespace binding {

/// Bytes, which JavaScript sees as a Buffer.
struct Bytes {
  std::string content;
};

template <>
struct Js<Bytes> {
  static Result<Bytes> read(napi_env env, napi_value value);
  static Result<napi_value> write(napi_env env, std::string_view content);
};

}  // namespace binding
