#pragma once

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdint>
#include <cstdlib>

namespace test {

/// A process that does something and then stays.
class StayingProcess {
 public:
  explicit StayingProcess(void (*work)()) {
    int ends[2];
    if (pipe(ends) != 0) abort();
    id_ = fork();
    if (id_ == 0) {
      work();
      close(ends[1]);
      while (true) pause();
    }
    close(ends[1]);
    char none;
    if (read(ends[0], &none, 1) != 0) abort();
    close(ends[0]);
  }
  ~StayingProcess() {
    kill(id_, SIGKILL);
    waitpid(id_, nullptr, 0);
  }
  std::uint32_t id() const { return static_cast<std::uint32_t>(id_); }

 private:
  pid_t id_;
};

}  // namespace test
