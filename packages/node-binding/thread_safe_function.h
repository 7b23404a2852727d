// A JavaScript function that other threads have called.
#pragma once

#include <functional>
#include <memory>

#include "node-binding/convert.h"

namespace binding {

/// Keeps the environment running as long as it exists, unless it is told not to. The environment
/// may end all the same, and first: calls are then dropped.
class ThreadSafeFunction {
 public:
  /// Runs on the thread of JavaScript and calls the function. Errors and what JavaScript throws
  /// count as uncaught exceptions.
  using Call = std::move_only_function<Result<void>(napi_env env, napi_value function)>;

  ThreadSafeFunction() = default;
  ThreadSafeFunction(ThreadSafeFunction&&) noexcept = default;
  ThreadSafeFunction& operator=(ThreadSafeFunction&& other) noexcept;
  ~ThreadSafeFunction();

  /// Only on the thread of JavaScript.
  Result<void> let_environment_end() const;
  /// Returns at once; calls happen in their order.
  void call(Call call) const;

 private:
  friend struct Js<ThreadSafeFunction>;
  struct Shared;

  std::shared_ptr<Shared> shared_;
};

template <>
struct Js<ThreadSafeFunction> {
  static Result<ThreadSafeFunction> read(napi_env env, napi_value function);
};

}  // namespace binding
