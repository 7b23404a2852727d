// The task that starts a child while JavaScript goes on.
#pragma once

#include "node-binding/async_work.h"
#include "proctool/process/process_handle.h"

namespace proctool {

class StartProcess final : public binding::AsyncWork {
 public:
  static constexpr const char* kClassName = "StartProcess";

  /// Fails where the handle's child has been started or stopped.
  static binding::Result<std::unique_ptr<StartProcess>> create(binding::Held<ProcessHandle> handle,
                                                               binding::ThreadSafeFunction on_exit);
  ~StartProcess() override { handle_->is_starting_ = false; }

  binding::Result<void> run() override;
  /// The child's id.
  binding::Result<napi_value> finish(napi_env env) override;

 private:
  StartProcess(binding::Held<ProcessHandle> handle, binding::ThreadSafeFunction on_exit,
               PreparedLaunch launch);

  binding::Held<ProcessHandle> handle_;
  std::shared_ptr<ProcessContext> context_;
  binding::ThreadSafeFunction on_exit_;
  std::optional<PreparedLaunch> launch_;  // until the child is started
  System system_;
  pid_t child_ = 0;
};

}  // namespace proctool
