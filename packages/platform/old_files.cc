#include "platform/old_files.h"

#include "platform/files.h"

namespace platform {

namespace fs = std::filesystem;

Result<void> remove_old(const fs::path& folder, std::chrono::nanoseconds age,
                        const std::function<bool(std::string_view name)>& is_meant) {
  const auto oldest = fs::file_time_type::clock::now() - age;
  Result<void> result;
  for (const fs::path& entry : TRY(entries_of(folder))) {
    if (!is_meant(entry.filename().native())) continue;
    std::error_code error;
    const auto changed = fs::last_write_time(entry, error);
    if (error || changed >= oldest) continue;  // somebody else may remove it just now
    if (fs::remove_all(entry, error); error) result = Failure(error_from(error.value()));
  }
  return result;
}

}  // namespace platform
