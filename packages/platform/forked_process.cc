#include "platform/forked_process.h"

#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>

#include "platform/process.h"

namespace platform {
namespace {

/// What the copy does instead of going on like this process.
[[noreturn]] void live(pid_t parent, Descriptor socket,
                       const std::function<void(Descriptor)>& work) {
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  if (getppid() != parent) std::_Exit(EXIT_FAILURE);
  try {
    work(std::move(socket));
  } catch (...) {  // the memory is used up
    std::_Exit(EXIT_FAILURE);
  }
  std::_Exit(EXIT_SUCCESS);
}

}  // namespace

Result<ForkedProcess> ForkedProcess::start(const std::function<void(Descriptor)>& work) {
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) return last_failure();
  Descriptor ours(ends[0]), its(ends[1]);
  keep_ended_children();
  const pid_t parent = getpid();
  const pid_t id = fork();
  if (id < 0) return errno == EAGAIN ? failure(kNoProcessSlots) : last_failure();
  if (id == 0) {
    ours = Descriptor();
    live(parent, std::move(its), work);
  }
  return ForkedProcess(std::move(ours), id);
}

std::chrono::nanoseconds ForkedProcess::end() {
  if (id_ == 0) return {};
  kill(id_, SIGKILL);
  siginfo_t info;
  while (waitid(P_PID, id_, &info, WEXITED | WNOWAIT) != 0 && errno == EINTR) {
  }
  const std::chrono::nanoseconds used = cpu_time();  // before the system forgets it
  waitid(P_PID, std::exchange(id_, 0), &info, WEXITED);
  return used;
}

}  // namespace platform
