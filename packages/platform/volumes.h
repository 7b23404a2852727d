// Drives as the system shows them to whoever may read them raw: a table of all files, and a journal
// of what changed.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/error.h"
#include "platform/volumes/buffers.h"

namespace platform {

/// The name of a drive's file system, such as "NTFS".
Result<std::string> file_system(char drive);

/// Where a file lies on this machine that the system calls `C:\work\a.txt`.
std::filesystem::path machine_path(std::string_view path);

/// A folder that can't be read since something is wrong with it.
struct DamagedFolder {
  std::filesystem::path path;
  Error error;
};

/// An open drive, as it was at that moment. Its buffers live until the next call.
class Volume {
 public:
  static Result<Volume> open(char drive);
  Volume(Volume&&) noexcept;
  ~Volume();

  /// What is in these is missing.
  const std::vector<DamagedFolder>& damaged_folders() const;
  Result<NtfsData> ntfs_data() const;
  /// The reference to go on from, and a record for each file from `first` on. Behind the last file
  /// the call fails with `kHandleEof`.
  Result<std::string_view> enumerate(std::uint64_t first);
  Result<JournalData> journal() const;
  /// The position to go on from, and the records from a position on, 0 for the first.
  Result<std::string_view> read_journal(std::uint64_t journal_id, std::int64_t position);

 private:
  struct State;
  explicit Volume(std::unique_ptr<State> state);

  std::unique_ptr<State> state_;
};

}  // namespace platform
