// Drives as the system shows them to whoever may read them raw: a table of all files, and a journal
// of what changed.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "platform/error.h"

namespace platform {

/// The name of a drive's file system, such as "NTFS".
Result<std::string> file_system(char drive);

/// Where a file lies on this machine that the system calls `C:\work\a.txt`.
std::filesystem::path machine_path(std::string_view path);

/// An open drive. Its answers are the system's own buffers and live until the next call.
class Volume {
 public:
  static Result<Volume> open(char drive);
  Volume(Volume&&) noexcept;
  ~Volume();

  /// 96 bytes about the file system.
  Result<std::string_view> ntfs_data();
  /// The reference to go on from, then a record for each file from `first` on. After the last file
  /// the call fails with `kHandleEof`.
  Result<std::string_view> enumerate(std::uint64_t first);
  /// 56 bytes about the journal.
  Result<std::string_view> journal_data();
  /// The position to go on from, then the journal's records from `position` on.
  Result<std::string_view> read_journal(std::uint64_t journal_id, std::int64_t position);

 private:
  struct State;
  explicit Volume(std::unique_ptr<State> state);

  std::unique_ptr<State> state_;
};

}  // namespace platform
