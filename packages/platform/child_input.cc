#include "platform/child_input.h"

#include <fcntl.h>
#include <sys/socket.h>

#include "platform/event.h"
#include "platform/thread.h"

namespace platform {
namespace {

/// How long a client that was told the end may take to notice.
constexpr std::chrono::milliseconds kFarewell(5000);

}  // namespace

ChildInput::~ChildInput() {
  if (!client_) return;
  shutdown(client_.number(), SHUT_WR);
  // Aside, since the client may be on this very thread.
  auto rest = start_thread(
      [client = std::move(client_)]() mutable { ChildInput(std::move(client)).hand_on(); });
  if (rest) rest->detach();
}

Result<Descriptor> ChildInput::open() {
  int ends[2];
  if (pipe2(ends, O_CLOEXEC) != 0) return last_failure();
  pipe_ = Descriptor(ends[1]);
  return Descriptor(ends[0]);
}

void ChildInput::hand_on(int stop) {
  bool is_full = false;
  while (client_) {
    pollfd entries[] = {{stop, POLLIN, 0},
                        {is_full ? -1 : client_.number(), POLLIN, 0},
                        {pipe_.number(), static_cast<short>(is_full ? POLLOUT : 0), 0}};
    const auto ready = wait_for_any(entries, pipe_ ? std::nullopt : std::optional(kFarewell));
    if (entries[0].revents) return;
    if (entries[2].revents & POLLERR) {  // nobody reads any more
      pipe_ = Descriptor();
      is_full = false;
      shutdown(client_.number(), SHUT_WR);
      continue;
    }
    const ssize_t count = ready ? move() : 0;
    is_full = count < 0 && errno == EAGAIN;
    const bool has_failed = count < 0 && !is_full && errno != EINTR && errno != EPIPE;
    if (count == 0 || has_failed) client_ = Descriptor();
  }
  pipe_ = Descriptor();
}

/// Some of what there is, into the pipe or nowhere.
ssize_t ChildInput::move() const {
  constexpr std::size_t kMost = 65536;
  if (pipe_) {
    return splice(client_.number(), nullptr, pipe_.number(), nullptr, kMost, SPLICE_F_NONBLOCK);
  }
  char dropped[kMost];
  return recv(client_.number(), dropped, sizeof dropped, 0);
}

}  // namespace platform
