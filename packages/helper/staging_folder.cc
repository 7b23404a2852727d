#include "helper/staging_folder.h"

#include <random>

#include <fmt/format.h>

#include "log/event.h"
#include "platform/files.h"
#include "platform/machine_folder.h"
#include "platform/new_files.h"

namespace helper {
namespace {

namespace fs = std::filesystem;

constexpr std::size_t kDigits = 32;

std::string random_name(std::string_view prefix) {
  std::random_device random;
  return fmt::format("{}{:08x}{:08x}{:08x}{:08x}", prefix, random(), random(), random(), random());
}

bool is_name_of(const Staging& staging, std::string_view name) {
  return name.size() == staging.prefix.size() + kDigits && name.starts_with(staging.prefix) &&
         name.find_first_not_of("0123456789abcdef", staging.prefix.size()) == name.npos;
}

void remove(const Staging& staging, const fs::path& folder) {
  std::error_code error;
  if (fs::remove_all(folder, error); !error) return;
  const auto reason = platform::with_result_code(platform::error_from(error.value()));
  logging::warn("helper", fmt::format("{}: {}", staging.keeping, reason));
}

void remove_forgotten(const Staging& staging, const fs::path& parent) {
  const auto hour_ago = fs::file_time_type::clock::now() - std::chrono::hours(1);
  for (const fs::path& folder : platform::entries_of(parent).value_or(platform::Paths())) {
    if (!is_name_of(staging, folder.filename().native())) continue;
    std::error_code gone;  // another helper may remove it just now
    const auto changed = fs::last_write_time(folder, gone);
    if (!gone && changed < hour_ago) remove(staging, folder);
  }
}

}  // namespace

Result<StagingFolder> StagingFolder::create(const Staging& staging) {
  const fs::path parent = TRY(attempt(platform::machine_folder("ProgramFiles")));
  remove_forgotten(staging, parent);
  fs::path path = parent / random_name(staging.prefix);
  TRY(attempt(platform::make_private_folder(path), std::string(staging.making)));
  return StagingFolder(staging, std::move(path));
}

StagingFolder::~StagingFolder() {
  if (!path_.empty()) remove(staging_, path_);
}

}  // namespace helper
