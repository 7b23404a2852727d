#include "node-binding/async_work.h"

namespace binding {
namespace {

struct Begun {
  ~Begun() { napi_delete_async_work(env, handle); }

  napi_env env;
  std::unique_ptr<AsyncWork> work;
  napi_deferred promise = nullptr;
  napi_async_work handle = nullptr;
  Result<void> outcome = {};
};

void run(napi_env, void* data) {
  auto& begun = *static_cast<Begun*>(data);
  begun.outcome = caught([&] { return begun.work->run(); });
}

void settle(napi_env env, napi_status, void* data) {
  const std::unique_ptr<Begun> begun(static_cast<Begun*>(data));
  const auto result = caught([&]() -> Result<napi_value> {
    TRY(begun->outcome);
    return begun->work->finish(env);
  });
  begun->work.reset();
  if (result) {
    napi_resolve_deferred(env, begun->promise, *result);
  } else {
    napi_reject_deferred(env, begun->promise, make_error(env, result.error()));
  }
}

}  // namespace

Result<napi_value> begin(napi_env env, const char* name, std::unique_ptr<AsyncWork> work) {
  auto begun = std::make_unique<Begun>(env, std::move(work));
  const napi_value resource_name = TRY(Js<std::string>::write(env, name));
  TRY(check(
      napi_create_async_work(env, nullptr, resource_name, run, settle, begun.get(), &begun->handle),
      "Failed to create async work"));
  napi_value promise;
  TRY(check(napi_create_promise(env, &begun->promise, &promise), "Failed to create promise"));
  TRY(check(napi_queue_async_work(env, begun->handle), "Failed to queue async work"));
  begun.release();
  return promise;
}

}  // namespace binding
