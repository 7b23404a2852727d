// Folders for what only a helper may see while it works. Nothing in them outlives the work.
#pragma once

#include <filesystem>

#include "helper/result.h"

namespace helper {

/// One purpose of staging folders.
struct Staging {
  std::string_view prefix;   // of their names; 32 hexadecimal digits follow
  std::string_view making;   // tells in an error what failed
  std::string_view keeping;  // the warning for a folder that can't be removed
};

/// A folder in the machine's `ProgramFiles` that nobody but its user and root can open.
class StagingFolder {
 public:
  /// First removes those that helpers left more than an hour ago, when they were killed.
  static Result<StagingFolder> create(const Staging& staging);
  StagingFolder(StagingFolder&& other) noexcept
      : staging_(other.staging_), path_(std::exchange(other.path_, {})) {}
  ~StagingFolder();

  const std::filesystem::path& path() const { return path_; }

 private:
  StagingFolder(const Staging& staging, std::filesystem::path path)
      : staging_(staging), path_(std::move(path)) {}

  Staging staging_;
  std::filesystem::path path_;
};

/// At the start of the machine: removes those that its last run left, of all purposes.
platform::Result<void> forget_staging_folders();

}  // namespace helper
