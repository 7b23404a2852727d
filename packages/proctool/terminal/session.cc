#include "proctool/terminal/session.h"

#include "node-binding/buffer.h"
#include "node-binding/object.h"

namespace proctool {
namespace {

using binding::Js;
using binding::Result;

/// All output that is there by now, as a Buffer; null if there is none.
Result<napi_value> take_output(Session& session, napi_env env) {
  const std::lock_guard lock(session.mutex);
  const std::string_view output = session.output.bytes();
  if (output.empty()) return nullptr;
  const auto buffer = Js<binding::Bytes>::write(env, output);
  // The host can't acknowledge what it never gets.
  if (buffer) session.unacknowledged += output.size();
  session.output.clear();
  return buffer;
}

Result<void> hand_over(Session& session, napi_env env, napi_value on_event) {
  const napi_value buffer = TRY(take_output(session, env));
  if (!buffer) return {};
  const napi_value nothing = TRY(Js<void>::write(env));
  TRY(binding::call(env, nothing, on_event, {buffer, TRY(binding::null(env))}));
  return {};
}

}  // namespace

Result<void> deliver_output(Session& session, napi_env env, napi_value on_event) {
  const auto done = hand_over(session, env, on_event);
  const std::lock_guard lock(session.mutex);
  // Only now may more be announced: the host would go on with it at once, and a program that never
  // stops writing would keep it from all else.
  session.is_announced = false;
  // To wake the terminal's thread for nothing would keep it from reading.
  if (!session.output.bytes().empty() || !done) session.changed.set();
  return done;
}

Result<void> deliver_exit(std::uint32_t exit_code, napi_env env, napi_value on_event) {
  const napi_value nothing = TRY(Js<void>::write(env));
  const napi_value code = TRY(Js<std::uint32_t>::write(env, exit_code));
  TRY(binding::call(env, nothing, on_event, {TRY(binding::null(env)), code}));
  return {};
}

}  // namespace proctool
