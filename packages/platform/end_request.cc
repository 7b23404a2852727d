#include "platform/end_request.h"

#include <cerrno>
#include <csignal>

namespace platform {
namespace {

Event& event() {
  static Event event;
  return event;
}

void note(int) {
  const int error = errno;  // of whatever was interrupted
  event().set();
  errno = error;
}

}  // namespace

const Event& end_request() {
  [[maybe_unused]] static const bool is_watched = [] {
    event();
    for (const int signal : {SIGHUP, SIGINT, SIGTERM}) std::signal(signal, note);
    return true;
  }();
  return event();
}

}  // namespace platform
