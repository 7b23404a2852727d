#pragma once

#include <filesystem>

#include "platform/event.h"

namespace platform {

/// Tells that somebody wrote to a file, or took its name away.
class FileWatch {
 public:
  static Result<FileWatch> open(const std::filesystem::path& file);

  /// Returns as soon as that has happened since the last call.
  Result<void> wait(Patience patience);
  /// Readable as soon as that has happened.
  int descriptor() const { return descriptor_.number(); }

 private:
  explicit FileWatch(Descriptor descriptor) : descriptor_(std::move(descriptor)) {}

  Descriptor descriptor_;
};

}  // namespace platform
