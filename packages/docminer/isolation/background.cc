#include "docminer/isolation/background.h"

#include <atomic>

#include "log/event.h"
#include "platform/priority.h"

namespace docminer {

void become_background() {
  // A tenth of what others get. With the lowest, 19, a second's work takes more than a minute where
  // others are busy, and whoever waits gives up.
  constexpr int kNiceness = 10;
  static std::atomic<bool> warned = false;
  if (platform::lower_priority(kNiceness) || warned.exchange(true)) return;
  logging::warn(
      "fs_utils::priority",
      "failed to demote an indexing thread; its work runs at the thread's existing priority",
      {{"level", "Background"}});
}

}  // namespace docminer
