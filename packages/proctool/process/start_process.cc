#include "proctool/process/start_process.h"

namespace proctool {

binding::Result<std::unique_ptr<StartProcess>> StartProcess::create(
    binding::Held<ProcessHandle> handle, binding::ThreadSafeFunction on_exit) {
  PreparedLaunch launch = TRY(handle->context_->take_launch());
  return std::unique_ptr<StartProcess>(
      new StartProcess(std::move(handle), std::move(on_exit), std::move(launch)));
}

StartProcess::StartProcess(binding::Held<ProcessHandle> handle, binding::ThreadSafeFunction on_exit,
                           PreparedLaunch launch)
    : handle_(std::move(handle)),
      context_(handle_->context_),
      on_exit_(std::move(on_exit)),
      launch_(std::move(launch)),
      system_(this_system()) {
  handle_->is_starting_ = true;
}

binding::Result<void> StartProcess::run() {
  TRY(context_->check_not_stopped());
  const PreparedLaunch launch = *std::move(launch_);
  launch_.reset();
  platform::ChildInput input(TRY(launch.pipes[0].connect()));
  const platform::Descriptor output = TRY(launch.pipes[1].connect());
  const platform::Descriptor errors = TRY(launch.pipes[2].connect());
  auto start = child_start(system_, launch.command);
  if (!start) return binding::failure("Could not create process: " + start.error());
  start->descriptors = {-1, output.number(), errors.number()};
  child_ = TRY(context_->start(*std::move(start), std::move(input)));
  return {};
}

binding::Result<napi_value> StartProcess::finish(napi_env env) {
  TRY(context_->watch(std::move(on_exit_)));
  return binding::Js<std::uint32_t>::write(env, static_cast<std::uint32_t>(child_));
}

}  // namespace proctool
