// The log files: one for each day (UTC), "hostwarden.2026-12-26.log", in a folder that keeps seven.
// Several programs may write to a file at the same time.
#pragma once

#include <chrono>
#include <filesystem>
#include <string_view>

#include "platform/descriptor.h"
#include "platform/error.h"

namespace hostwarden {

class DailyFile {
 public:
  static platform::Result<DailyFile> open(std::filesystem::path folder);

  /// Whatever goes wrong is told on standard error, and the log goes on as well as it can.
  void write(std::string_view line);

 private:
  explicit DailyFile(std::filesystem::path folder) : folder_(std::move(folder)) {}
  platform::Result<void> begin_day();

  std::filesystem::path folder_;
  std::chrono::sys_days day_ = {};
  platform::Descriptor file_;
};

}  // namespace hostwarden
