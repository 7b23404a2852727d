#include "platform/forked_process.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>

#include "platform/process.h"
#include "platform/thread.h"

namespace platform {
namespace {

/// What the copy does instead of going on like this process.
[[noreturn]] void live(pid_t parent, const Descriptor& socket,
                       const std::function<void(Descriptor)>& work) {
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  if (getppid() != parent) std::_Exit(EXIT_FAILURE);
  // The socket takes the place of standard input.
  const int nowhere = open("/dev/null", O_RDWR);
  if (nowhere < 0 || dup2(socket.number(), STDIN_FILENO) < 0 || dup2(nowhere, STDOUT_FILENO) < 0) {
    std::_Exit(EXIT_FAILURE);
  }
#ifndef __SANITIZE_ADDRESS__  // which tells there what it finds
  dup2(nowhere, STDERR_FILENO);
#endif
  close_range(STDERR_FILENO + 1, ~0U, 0);
  try {
    work(Descriptor(STDIN_FILENO));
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
  if (id == 0) live(parent, its, work);
  return ForkedProcess(std::move(ours), id);
}

std::chrono::nanoseconds ForkedProcess::end() {
  if (has_ended()) return {};
  const pid_t id = std::exchange(id_, 0);
  kill(id, SIGKILL);
  const auto process = Process::open(id);
  const bool is_dead = process && process->wait({.time = std::chrono::seconds(1)});
  const std::chrono::nanoseconds used = process_cpu_time(id);  // before the system forgets it
  if (is_dead) {
    collect_child(id);
  } else if (auto collector = start_thread([id] { collect_child(id); })) {
    collector->detach();
  }
  return used;
}

}  // namespace platform
