// Which files of a volume a client is told about.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "hostwarden/ignore/ignore_index.h"
#include "hostwarden/index/volume_store.h"
#include "hostwarden/scan/exclude_patterns.h"
#include "hostwarden/scan/messages.h"

namespace hostwarden {

enum class ExclusionReason {
  InvalidFile,
  Pattern,
  HiddenFile,
  Blocked,
  IgnoreFile,
  OutsideAllowed,
  DosFilename,
};

/// "InvalidFile"
std::string_view name(ExclusionReason reason);

class EntryFilter {
 public:
  EntryFilter(const Config& config, IgnoreIndex ignore_files);

  /// Nothing for a file that the client wants.
  std::optional<ExclusionReason> exclude(const ListedFile& file);

 private:
  std::vector<std::string> search_paths_;
  std::vector<std::string> blocked_paths_;
  bool skip_hidden_;
  ExcludePatterns patterns_;
  IgnoreIndex ignore_files_;
};

}  // namespace hostwarden
