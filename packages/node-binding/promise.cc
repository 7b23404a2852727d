#include "node-binding/promise.h"

#include <memory>

#include "node-binding/callback.h"
#include "node-binding/object.h"

namespace binding {
namespace {

/// Rejects the promise of `then`. What the error says was thrown isn't thrown again.
void reject(napi_env env, const Error& error) {
  clear_exception(env);
  const std::string& message = error.message;
  napi_throw(env,
             make_error(env, {error.status, message.empty() ? "Error in Promise.then" : message}));
}

napi_value run_continuation(napi_env env, napi_callback_info info) noexcept {
  return guarded(env, reject, [&]() -> Result<napi_value> {
    const auto call = TRY(Call<1>::from(env, info, "Get callback info from then callback failed"));
    return (*static_cast<Continuation*>(call.data))(env, call.arguments[0]);
  });
}

}  // namespace

Result<napi_value> rejected_promise(napi_env env, const Error& error) {
  clear_exception(env);
  napi_deferred deferred;
  napi_value promise;
  TRY(check(napi_create_promise(env, &deferred, &promise), "Failed to create promise"));
  const napi_value reason = error.thrown ? error.thrown : make_error(env, error);
  TRY(check(napi_reject_deferred(env, deferred, reason), "Failed to reject promise"));
  return promise;
}

Result<napi_value> join_promises(napi_env env, const std::vector<napi_value>& promises) {
  const napi_value constructor = TRY(get_function(env, TRY(global_object(env)), "Promise"));
  const napi_value all = TRY(get_function(env, constructor, "all"));
  const napi_value array = TRY(make_array(env, promises));
  return call(env, constructor, all, {array});
}

Result<napi_value> then(napi_env env, napi_value promise, Continuation next) {
  const napi_value attach = TRY(get_property(env, promise, "then", ""));
  auto holder = std::make_unique<Continuation>(std::move(next));
  const napi_value callback = TRY(create_function(env, "then", run_continuation, holder.get()));
  TRY(check(napi_wrap(env, callback, holder.get(), drop<Continuation>, nullptr, nullptr),
            "Failed to attach data to the callback of then"));
  holder.release();
  return call(env, promise, attach, {callback});
}

}  // namespace binding
