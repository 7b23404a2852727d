#pragma once

#include <filesystem>
#include <string>

#include "platform/event.h"

namespace platform {

struct FolderChange {
  enum Kind { Created, Removed } kind;
  std::string name;  // of the entry
};

/// Watches the entries of a folder, not what is in them. Renamed ones are neither created nor
/// removed.
class FolderWatch {
 public:
  static Result<FolderWatch> open(const std::filesystem::path& folder);

  /// The next change. Fails with `kFileNotFound` when the folder itself has gone.
  Result<FolderChange> next(Patience patience = {});

 private:
  explicit FolderWatch(Descriptor descriptor) : descriptor_(std::move(descriptor)) {}

  Descriptor descriptor_;
  std::string events_;  // read, and not yet told
};

}  // namespace platform
