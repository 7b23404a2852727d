#include "platform/child_input.h"

#include <fcntl.h>
#include <sys/socket.h>

#include "platform/event.h"
#include "platform/thread.h"

namespace platform {
namespace {

constexpr std::size_t kMostAtOnce = 65536;

/// How long a client that is dismissed may be silent before its socket is closed.
constexpr std::chrono::seconds kFarewell(5);

void drop_rest(const Descriptor& client) {
  char rest[kMostAtOnce];
  while (wait_for(client.number(), POLLIN, {.time = kFarewell}) &&
         recv(client.number(), rest, sizeof rest, 0) > 0) {
  }
}

}  // namespace

void dismiss(Descriptor client) {
  shutdown(client.number(), SHUT_WR);
  // Aside, since the client may be on this very thread.
  auto thread = start_thread([client = std::move(client)] { drop_rest(client); });
  if (thread) thread->detach();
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
    wait_for_any(entries, std::nullopt);
    if (entries[0].revents) return;
    if (entries[2].revents & POLLERR) return dismiss(std::move(client_));  // nobody reads any more
    const ssize_t count =
        splice(client_.number(), nullptr, pipe_.number(), nullptr, kMostAtOnce, SPLICE_F_NONBLOCK);
    is_full = count < 0 && errno == EAGAIN;
    const bool has_failed = count < 0 && !is_full && errno != EINTR && errno != EPIPE;
    if (count == 0 || has_failed) client_ = Descriptor();
  }
  pipe_ = Descriptor();
}

}  // namespace platform
