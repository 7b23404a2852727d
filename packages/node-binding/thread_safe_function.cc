/*
 * Lets other threads queue calls of a JavaScript function through Node-API's thread-safe
 * functions. `call` puts a call on the heap and hands it to the host, and `run_call` takes it back
 * on the JavaScript thread. `read` sets this up so that the object and the host's finalizer both
 * own one `Shared`: its mutex outlives whichever goes first, and a null `host_side` tells the
 * other that the host's side is gone.
 */
#include "node-binding/thread_safe_function.h"

#include <mutex>

namespace binding {

/// The host frees its side with the environment, even while threads want to call it: every use
/// takes the lock, and the side is null from then on.
struct ThreadSafeFunction::Shared {
  napi_env env;
  std::mutex mutex = {};
  napi_threadsafe_function host_side = nullptr;
};

namespace {

/// Without an environment the call only has to be dropped.
void run_call(napi_env env, napi_value function, void*, void* data) {
  // Takes back what `call` released, so the call is freed on each way out, also without an
  // environment.
  const std::unique_ptr<ThreadSafeFunction::Call> call(
      static_cast<ThreadSafeFunction::Call*>(data));
  if (!env) return;
  const auto done = caught([&] { return (*call)(env, function); });
  if (done) return;
  napi_value thrown = nullptr;
  // What JavaScript threw is pending and is passed on as it is; other failures have no exception
  // yet and get one made.
  if (done.error().status == napi_pending_exception) {
    napi_get_and_clear_last_exception(env, &thrown);
  } else {
    thrown = make_error(env, done.error());
  }
  napi_fatal_exception(env, thrown);
}

}  // namespace

Result<ThreadSafeFunction> Js<ThreadSafeFunction>::read(napi_env env, napi_value function) {
  using Shared = ThreadSafeFunction::Shared;
  const auto forget = [](napi_env, void* data, void*) {
    // Declared before the lock, so the mutex is unlocked before this pointer, perhaps the last
    // one, destroys it.
    const std::unique_ptr<std::shared_ptr<Shared>> shared(
        static_cast<std::shared_ptr<Shared>*>(data));
    const std::lock_guard lock((*shared)->mutex);
    (*shared)->host_side = nullptr;
  };
  ThreadSafeFunction result;
  result.shared_ = std::make_shared<Shared>(env);
  auto for_host = std::make_unique<std::shared_ptr<Shared>>(result.shared_);
  const napi_value name = TRY(Js<std::string>::write(env, "callback"));
  // A queue size of 0 sets no limit. The 1 is the thread count at the start: this object's own
  // share, which the destructor releases.
  TRY(check(napi_create_threadsafe_function(env, function, nullptr, name, 0, 1, for_host.get(),
                                            forget, nullptr, run_call, &result.shared_->host_side),
            "Failed to create a thread-safe function"));
  // From here on `forget` frees the pointer. When creation fails, the host hasn't taken it and it
  // is freed on return.
  for_host.release();
  return result;
}

ThreadSafeFunction& ThreadSafeFunction::operator=(ThreadSafeFunction&& other) noexcept {
  // The former function isn't released here but when `other` is destroyed.
  std::swap(shared_, other.shared_);
  return *this;
}

ThreadSafeFunction::~ThreadSafeFunction() {
  if (!shared_) return;
  const std::lock_guard lock(shared_->mutex);
  if (shared_->host_side) napi_release_threadsafe_function(shared_->host_side, napi_tsfn_release);
}

Result<void> ThreadSafeFunction::let_environment_end() const {
  const std::lock_guard lock(shared_->mutex);
  return check(napi_unref_threadsafe_function(shared_->env, shared_->host_side),
               "Failed to unreference a thread-safe function");
}

void ThreadSafeFunction::call(Call call) const {
  // Made before the lock is taken, so a call that is dropped is destroyed after the mutex is free
  // again.
  auto data = std::make_unique<Call>(std::move(call));
  const std::lock_guard lock(shared_->mutex);
  if (!shared_->host_side) return;
  const napi_status status =
      napi_call_threadsafe_function(shared_->host_side, data.get(), napi_tsfn_nonblocking);
  // Only a queued call belongs to `run_call`; after another status it is freed here.
  if (status == napi_ok) data.release();
  if (status == napi_closing) shared_->host_side = nullptr;  // which counts as releasing it
}

}  // namespace binding
