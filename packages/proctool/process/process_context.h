// All that belongs to one child of the host, from its preparation to its end.
#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <mutex>
#include <optional>

#include "node-binding/thread_safe_function.h"
#include "platform/child.h"
#include "platform/child_input.h"
#include "proctool/launch/launch.h"
#include "proctool/process/process_pipe.h"

namespace proctool {

struct PreparedLaunch {
  Command command;
  std::array<ProcessPipe, 3> pipes;  // standard input, output and errors
};

/// Shared by the host's handle, the task that starts the child and the thread that waits for it.
/// Each step looks at what the others have done by then.
class ProcessContext : public std::enable_shared_from_this<ProcessContext> {
 public:
  explicit ProcessContext(PreparedLaunch launch) : launch_(std::move(launch)) {}

  /// What a start uses up: there is one for each context, and none after a stop.
  binding::Result<PreparedLaunch> take_launch();
  binding::Result<void> check_not_stopped() const;
  /// Starts the child with this input. If a stop has come in between, it is killed and this fails.
  binding::Result<pid_t> start(platform::Start start, platform::ChildInput input);
  /// Fails after a stop. From here on the function is called with the exit code, once.
  binding::Result<void> watch(binding::ThreadSafeFunction on_exit);

  /// Whether the child was running or not yet started.
  bool stop();
  /// Stops the child, and lets go of the function, which isn't called any more.
  void shut_down();

 private:
  using SharedChild = std::shared_ptr<platform::ChildProcess>;

  platform::Result<SharedChild> start_child(platform::Start start, platform::ChildInput input);
  void tell_exit();
  bool is_watched();

  std::atomic<bool> is_stopped_ = false;
  std::mutex mutex_;  // guards all that follows
  std::optional<PreparedLaunch> launch_;
  SharedChild child_;
  std::optional<std::uint32_t> exit_code_;
  std::optional<binding::ThreadSafeFunction> on_exit_;
};

}  // namespace proctool
