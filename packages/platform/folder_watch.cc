/*
 * Turns the byte stream of an inotify descriptor into one change per call. `open` sets up the
 * watch; `next` fills `events_` with a batch when it is empty, then takes events off its front, so
 * later calls may return without waiting.
 */
#include "platform/folder_watch.h"

#include <poll.h>
#include <sys/inotify.h>

#include <algorithm>

#include "base/read_at.h"

namespace platform {

Result<FolderWatch> FolderWatch::open(const std::filesystem::path& folder) {
  Descriptor descriptor(inotify_init1(IN_CLOEXEC | IN_NONBLOCK));
  if (!descriptor) return last_failure();
  if (inotify_add_watch(descriptor.number(), folder.c_str(), IN_CREATE | IN_DELETE | IN_ONLYDIR) <
      0) {
    return last_failure();
  }
  return FolderWatch(std::move(descriptor));
}

Result<FolderChange> FolderWatch::next(Patience patience) {
  while (true) {
    if (events_.empty()) {
      TRY(wait_for(descriptor_.number(), POLLIN, patience));
      events_.resize(64 * 1024);
      const ssize_t size = read(descriptor_.number(), events_.data(), events_.size());
      // A failed read gives -1; the buffer must be empty then, or the next call would parse zeros
      // as events.
      events_.resize(static_cast<std::size_t>(std::max<ssize_t>(size, 0)));
      if (size < 0) return last_failure();
    }
    const auto event = read_at<inotify_event>(events_, 0);
    const std::string name = events_.substr(sizeof event, event.len).c_str();  // padded with zeros
    // `len` counts the padding too: a 16-byte header with `len` 16 removes 32 bytes.
    events_.erase(0, sizeof event + event.len);
    if (event.mask & IN_IGNORED) return failure(kFileNotFound);
    if (event.mask & IN_CREATE) return FolderChange{FolderChange::Created, name};
    if (event.mask & IN_DELETE) return FolderChange{FolderChange::Removed, name};
  }
}

}  // namespace platform
