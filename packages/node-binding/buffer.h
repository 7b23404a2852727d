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
  /// Hands the bytes over without copying them, where the host allows that.
  static Result<napi_value> write(napi_env env, Bytes bytes);
};

}  // namespace binding
