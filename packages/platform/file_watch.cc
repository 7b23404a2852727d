#include "platform/file_watch.h"

#include <sys/inotify.h>

namespace platform {

Result<FileWatch> FileWatch::open(const std::filesystem::path& file) {
  Descriptor descriptor(inotify_init1(IN_CLOEXEC | IN_NONBLOCK));
  // A file that loses its name changes its attributes.
  if (!descriptor ||
      inotify_add_watch(descriptor.number(), file.c_str(), IN_MODIFY | IN_ATTRIB) < 0) {
    return last_failure();
  }
  return FileWatch(std::move(descriptor));
}

Result<void> FileWatch::wait(Patience patience) {
  TRY(wait_for(descriptor_.number(), POLLIN, patience));
  char events[4096];
  while (read(descriptor_.number(), events, sizeof events) > 0) {
  }
  return {};
}

}  // namespace platform
