#include "node-binding/error.h"

#include <array>
#include <utility>

#include "node-binding/convert.h"

namespace binding {
namespace {

/// In the order of `napi_status`.
constexpr std::array<std::string_view, 23> kStatusNames = {
    "Ok",
    "InvalidArg",
    "ObjectExpected",
    "StringExpected",
    "NameExpected",
    "FunctionExpected",
    "NumberExpected",
    "BooleanExpected",
    "ArrayExpected",
    "GenericFailure",
    "PendingException",
    "Cancelled",
    "EscapeCalledTwice",
    "HandleScopeMismatch",
    "CallbackScopeMismatch",
    "QueueFull",
    "Closing",
    "BigintExpected",
    "DateExpected",
    "ArrayBufferExpected",
    "DetachableArraybufferExpected",
    "WouldDeadlock",
    "NoExternalBuffersAllowed",
};

std::string_view status_name(napi_status status) {
  const auto number = static_cast<std::size_t>(status);
  return number < kStatusNames.size() ? kStatusNames[number] : "Unknown";
}

}  // namespace

Failure failure(napi_status status, std::string message) {
  return Failure(Error{status, std::move(message)});
}

Failure failure(std::string message) { return failure(napi_generic_failure, std::move(message)); }

void clear_exception(napi_env env) {
  napi_value exception;
  napi_get_and_clear_last_exception(env, &exception);
}

Error take_exception(napi_env env) {
  napi_value thrown = nullptr;
  napi_get_and_clear_last_exception(env, &thrown);
  return {napi_generic_failure, text_of(env, thrown).value_or("Unknown exception"), thrown};
}

napi_value make_error(napi_env env, const Error& error) {
  const auto code = Js<std::string>::write(env, status_name(error.status));
  const auto message = Js<std::string>::write(env, error.message);
  napi_value object = nullptr;
  if (code && message) napi_create_error(env, *code, *message, &object);
  return object;
}

void throw_error(napi_env env, const Error& error) {
  bool is_pending = true;
  if (napi_is_exception_pending(env, &is_pending) != napi_ok || is_pending) return;
  bool is_error = false;
  if (error.thrown) napi_is_error(env, error.thrown, &is_error);
  napi_throw(env, is_error ? error.thrown : make_error(env, error));
}

}  // namespace binding
