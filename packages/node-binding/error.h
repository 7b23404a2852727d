// Failures on the way between JavaScript and C++, and how they become JavaScript exceptions.
#pragma once

#include <exception>
#include <expected>
#include <string>

#include <node_api.h>

#include "base/try.h"

namespace binding {

struct Error {
  napi_status status;  // its name becomes the exception's `code`
  std::string message;
  napi_value thrown = nullptr;  // what JavaScript code threw; valid until the callback returns
};

template <class T>
using Result = std::expected<T, Error>;
using Failure = std::unexpected<Error>;

Failure failure(napi_status status, std::string message);
/// An error of the program itself, not of Node-API.
Failure failure(std::string message);

/// Fails when a call of Node-API did.
inline Result<void> check(napi_status status, const char* message) {
  if (status == napi_ok) return {};
  return failure(status, message);
}

/// What a body returns, with an exception of C++ as an error: one that got out of a callback would
/// end the host.
template <class Body>
auto caught(Body body) noexcept -> decltype(body()) {
  try {
    return body();
  } catch (const std::exception& exception) {
    return failure(exception.what());
  }
}

/// Forgets an exception that is pending; until then no call that can run JavaScript works.
void clear_exception(napi_env env);
/// The pending exception as an error that carries the thrown value.
Error take_exception(napi_env env);

/// An `Error` object with the status as `code`.
napi_value make_error(napi_env env, const Error& error);
/// Throws the error. An exception that JavaScript code left pending wins over it, and an `Error`
/// that the error carries is thrown as it is.
void throw_error(napi_env env, const Error& error);

}  // namespace binding
