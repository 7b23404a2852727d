#include "proctool/process/process_context.h"

#include "node-binding/object.h"
#include "platform/thread.h"

namespace proctool {

using binding::failure;
using binding::Js;

binding::Result<PreparedLaunch> ProcessContext::take_launch() {
  const std::lock_guard lock(mutex_);
  if (!launch_) return failure("Process launch already started or cancelled");
  PreparedLaunch launch = *std::move(launch_);
  launch_.reset();
  return launch;
}

binding::Result<void> ProcessContext::check_not_stopped() const {
  if (is_stopped_) return failure("Process launch cancelled");
  return {};
}

binding::Result<pid_t> ProcessContext::start(platform::Start start, platform::ChildInput input) {
  // Not under the lock: a stop must not wait for the system.
  const auto child = start_child(std::move(start), std::move(input));
  if (!child) return failure("Could not create process: " + with_os_error(child.error()));
  const std::lock_guard lock(mutex_);
  child_ = *child;
  if (is_stopped_) child_->kill(1);
  TRY(check_not_stopped());
  return child_->id();
}

/// The child gets a thread of its own, which looks after it.
platform::Result<ProcessContext::SharedChild> ProcessContext::start_child(
    platform::Start start, platform::ChildInput input) {
  const platform::Descriptor end = TRY(input.open());
  start.descriptors[0] = end.number();
  auto child = std::make_shared<platform::ChildProcess>(TRY(platform::ChildProcess::start(start)));
  auto look_after = [self = shared_from_this(), child, input = std::move(input)]() mutable {
    input.hand_on(child->descriptor());
    const std::uint32_t exit_code = child->collect();
    {
      const std::lock_guard lock(self->mutex_);
      self->exit_code_ = exit_code;
      self->tell_exit();
    }
    child.reset();
    self.reset();
    input.hand_on();  // to those that it left behind
  };
  TRY(platform::start_thread(std::move(look_after))).detach();  // or the child goes, too
  return child;
}

binding::Result<void> ProcessContext::watch(binding::ThreadSafeFunction on_exit) {
  const std::lock_guard lock(mutex_);
  TRY(check_not_stopped());
  on_exit_ = std::move(on_exit);
  tell_exit();
  return {};
}

/// The child may end before anybody watches.
void ProcessContext::tell_exit() {
  if (!on_exit_ || !exit_code_) return;
  on_exit_->call([self = shared_from_this(), code = *exit_code_](
                     napi_env env, napi_value function) -> binding::Result<void> {
    if (!self->is_watched()) return {};  // any more
    const napi_value nothing = TRY(Js<void>::write(env));
    const napi_value no_error = TRY(binding::null(env));
    TRY(binding::call(env, nothing, function,
                      {no_error, TRY(Js<std::uint32_t>::write(env, code))}));
    return {};
  });
}

bool ProcessContext::is_watched() {
  const std::lock_guard lock(mutex_);
  return on_exit_.has_value();
}

bool ProcessContext::stop() {
  const std::lock_guard lock(mutex_);
  is_stopped_ = true;
  launch_.reset();
  if (!child_) return true;
  if (child_->has_ended()) return false;
  child_->kill(1);
  return true;
}

void ProcessContext::shut_down() {
  stop();
  const std::lock_guard lock(mutex_);
  on_exit_.reset();
  child_.reset();
}

}  // namespace proctool
