#include "helper/staging_folder.h"

#include <random>

#include <fmt/format.h>

#include "log/event.h"
#include "platform/machine_folder.h"
#include "platform/new_files.h"
#include "platform/old_files.h"
#include "platform/system_time.h"

namespace helper {
namespace {

namespace fs = std::filesystem;

constexpr std::size_t kDigits = 32;

std::string random_name(std::string_view prefix) {
  std::random_device random;
  return fmt::format("{}{:08x}{:08x}{:08x}{:08x}", prefix, random(), random(), random(), random());
}

/// `prefix` may fit several purposes.
platform::Result<void> remove_old(const fs::path& parent, std::string_view prefix,
                                  std::chrono::nanoseconds age) {
  return platform::remove_old(parent, age, [&](std::string_view name) {
    const std::string_view digits = name.substr(name.rfind('-') + 1);
    return name.starts_with(prefix) && digits.size() == kDigits &&
           digits.find_first_not_of("0123456789abcdef") == digits.npos;
  });
}

void warn(const Staging& staging, const platform::Error& error) {
  logging::warn("helper",
                fmt::format("{}: {}", staging.keeping, platform::with_result_code(error)));
}

}  // namespace

Result<StagingFolder> StagingFolder::create(const Staging& staging) {
  const fs::path parent = TRY(attempt(platform::machine_folder("ProgramFiles")));
  const auto removed = remove_old(parent, staging.prefix, std::chrono::hours(1));
  if (!removed) warn(staging, removed.error());
  fs::path path = parent / random_name(staging.prefix);
  TRY(attempt(platform::make_private_folder(path), std::string(staging.making)));
  return StagingFolder(staging, std::move(path));
}

StagingFolder::~StagingFolder() {
  if (path_.empty()) return;
  std::error_code error;
  if (fs::remove_all(path_, error); error) warn(staging_, platform::error_from(error.value()));
}

platform::Result<void> forget_staging_folders() {
  return remove_old(TRY(platform::machine_folder("ProgramFiles")), "Kestrix-",
                    platform::BootClock::now().time_since_epoch());
}

}  // namespace helper
