#include "node-binding/buffer.h"

namespace binding {

Result<Bytes> Js<Bytes>::read(napi_env env, napi_value value) {
  // Asked for the bytes of something else, the host ends.
  bool is_buffer = false;
  TRY(check(napi_is_buffer(env, value, &is_buffer), "Failed to detect a Buffer"));
  if (!is_buffer) return failure(napi_invalid_arg, "Value is not a Buffer");
  void* data = nullptr;
  std::size_t size = 0;
  TRY(check(napi_get_buffer_info(env, value, &data, &size), "Failed to read a Buffer"));
  return Bytes{std::string(static_cast<const char*>(data), size)};
}

Result<napi_value> Js<Bytes>::write(napi_env env, std::string_view content) {
  napi_value buffer;
  TRY(check(napi_create_buffer_copy(env, content.size(), content.data(), nullptr, &buffer),
            "Failed to create napi buffer"));
  return buffer;
}

}  // namespace binding
