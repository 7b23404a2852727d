#pragma once

#include <chrono>
#include <functional>

#include <sys/types.h>

#include "platform/cpu_time.h"
#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

/// A copy of this process that does some work apart, and a socket that leads to it. It has nothing
/// else that is open here; what libraries print there is lost. It ends with its holder, and with
/// the thread that started it.
class ForkedProcess {
 public:
  /// `work` gets the other end of the socket.
  static Result<ForkedProcess> start(const std::function<void(Descriptor socket)>& work);
  ForkedProcess(ForkedProcess&& other) noexcept
      : socket(std::move(other.socket)), id_(std::exchange(other.id_, 0)) {}
  ~ForkedProcess() { end(); }

  /// The processor time that it has used by now.
  std::chrono::nanoseconds cpu_time() const { return process_cpu_time(id_); }
  /// Ends it at once, if it hasn't ended. Returns all the processor time that it used. One that
  /// waits for a drive that doesn't answer can end only when it does; nobody waits for that.
  std::chrono::nanoseconds end();
  bool has_ended() const { return id_ == 0; }

  Descriptor socket;

 private:
  ForkedProcess(Descriptor socket, pid_t id) : socket(std::move(socket)), id_(id) {}

  pid_t id_;
};

}  // namespace platform
