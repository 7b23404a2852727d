#include "proctool/terminal/session.h"

#include "node-binding/buffer.h"
#include "node-binding/object.h"

namespace proctool {
namespace {

using binding::Js;
using binding::Result;

Result<void> hand_over(std::string_view output, napi_env env, napi_value on_event) {
  const napi_value nothing = TRY(Js<void>::write(env));
  const napi_value buffer = TRY(Js<binding::Bytes>::write(env, output));
  TRY(binding::call(env, nothing, on_event, {buffer, TRY(binding::null(env))}));
  return {};
}

}  // namespace

Result<void> deliver_output(Session& session, napi_env env, napi_value on_event) {
  std::string output;
  {
    const std::lock_guard lock(session.mutex);
    output.swap(session.output);
    session.unacknowledged += output.size();
  }
  const auto done = output.empty() ? Result<void>() : hand_over(output, env, on_event);
  const std::lock_guard lock(session.mutex);
  // The host can't acknowledge what it never got.
  if (!done && done.error().status != napi_pending_exception) session.acknowledge(output.size());
  // Only now may more be announced: the host would go on with it at once, and a program that never
  // stops writing would keep it from all else.
  session.is_announced = false;
  // To wake the terminal's thread for nothing would keep it from reading.
  if (!session.output.empty() || !done) session.changed.set();
  return done;
}

Result<void> deliver_exit(std::uint32_t exit_code, napi_env env, napi_value on_event) {
  const napi_value nothing = TRY(Js<void>::write(env));
  const napi_value code = TRY(Js<std::uint32_t>::write(env, exit_code));
  TRY(binding::call(env, nothing, on_event, {TRY(binding::null(env)), code}));
  return {};
}

}  // namespace proctool
