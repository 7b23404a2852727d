// Promises: joining them, and going on in C++ when they have settled.
#pragma once

#include <functional>
#include <vector>

#include "node-binding/convert.h"

namespace binding {

/// A promise that is rejected already, with what the error says was thrown.
Result<napi_value> rejected_promise(napi_env env, const Error& error);

/// `Promise.all`.
Result<napi_value> join_promises(napi_env env, const std::vector<napi_value>& promises);

/// What happens next with the value that a promise settled to. It is dropped when
/// JavaScript has forgotten the promise.
using Continuation = std::move_only_function<Result<napi_value>(napi_env env, napi_value settled)>;

/// `promise.then(next)`: the promise of what `next` returns. Its errors reject with an `Error`.
Result<napi_value> then(napi_env env, napi_value promise, Continuation next);

/// What a continuation uses up. Nothing hinders an object with a `then` of its own to call twice.
template <class T>
class Once {
 public:
  explicit Once(T value) : value_(std::move(value)) {}

  Result<T> take() {
    if (!value_) return failure("Promise then callback was called more than once");
    T value = *std::move(value_);
    value_.reset();
    return value;
  }

 private:
  std::optional<T> value_;
};

}  // namespace binding
