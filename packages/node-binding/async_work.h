// Work that would keep JavaScript waiting, done on one of the host's threads.
#pragma once

#include <concepts>
#include <memory>

#include "node-binding/convert.h"

namespace binding {

/// A function that returns such work returns a promise to JavaScript. The work's class has
///   static constexpr const char* kClassName;
class AsyncWork {
 public:
  virtual ~AsyncWork() = default;
  /// Runs on the other thread.
  virtual Result<void> run() = 0;
  /// Runs on the thread of JavaScript when `run` has succeeded; returns what the promise becomes.
  virtual Result<napi_value> finish(napi_env env) = 0;
};

/// The work is dropped on the thread of JavaScript, just before the promise is settled.
Result<napi_value> begin(napi_env env, const char* name, std::unique_ptr<AsyncWork> work);

template <std::derived_from<AsyncWork> Work>
struct Js<std::unique_ptr<Work>> {
  static Result<napi_value> write(napi_env env, std::unique_ptr<Work> work) {
    return begin(env, Work::kClassName, std::move(work));
  }
};

}  // namespace binding
