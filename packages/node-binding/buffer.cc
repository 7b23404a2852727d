#include "node-binding/buffer.h"

#include <memory>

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

Result<napi_value> Js<Bytes>::write(napi_env env, Bytes bytes) {
  auto held = std::make_unique<Bytes>(std::move(bytes));
  std::string& content = held->content;
  const auto drop = [](napi_env, void*, void* hint) { delete static_cast<Bytes*>(hint); };
  napi_value buffer;
  napi_status status =
      napi_create_external_buffer(env, content.size(), content.data(), drop, held.get(), &buffer);
  if (status == napi_no_external_buffers_allowed) {
    status = napi_create_buffer_copy(env, content.size(), content.data(), nullptr, &buffer);
  } else if (status == napi_ok) {
    held.release();
  }
  TRY(check(status, "Failed to create napi buffer"));
  return buffer;
}

}  // namespace binding
