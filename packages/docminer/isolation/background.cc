#include "isolation/background.h"

#include <atomic>

#include "log/event.h"
#include "platform/priority.h"

namespace docminer {

void become_background() {
  static std::atomic<bool> warned = false;
  if (platform::lower_priority() || warned.exchange(true)) return;
  logging::warn(
      "fs_utils::priority",
      "failed to demote an indexing thread; its work runs at the thread's existing priority",
      {{"level", "Background"}});
}

}  // namespace docminer
