// The journal of a drive: a file that tells of each file on it, and only grows.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "platform/descriptor.h"
#include "platform/error.h"
#include "platform/mapped_file.h"
#include "platform/volumes/buffers.h"

namespace platform {

constexpr std::uint64_t kRootNumber = 5;
/// Those before belong to the system; the root is one of them.
constexpr std::uint64_t kFirstNumber = 24;

/// A record with its name, and the inode that the journal notes behind it.
struct JournalEntry {
  UsnRecord record;
  std::u16string_view name;
  std::uint64_t inode;
};

class Journal {
 public:
  /// The journal of a folder, for whoever holds the lock on it. A file that is missing,
  /// damaged, mostly history or another folder's gives way to an empty one with a new id.
  static Result<Journal> open(const std::filesystem::path& path, std::uint64_t device,
                              std::uint64_t inode);

  /// Fills in the record's position and lengths. It can be read after `finish`.
  Result<void> append(JournalEntry entry);
  /// Returns when everything is safe on the disk.
  Result<void> finish();

  std::uint64_t id() const;
  std::int64_t first() const;
  std::int64_t end() const { return end_; }
  /// Whether a record begins at a position, or the journal ends there.
  bool has_record(std::int64_t position) const;
  JournalEntry entry(std::int64_t position) const;
  /// The same as readers get it.
  std::string_view record(std::int64_t position) const;
  /// Where the record behind one begins.
  std::int64_t next(std::int64_t position) const;

  /// By number, the position of the record that tells where the file is now; 0 if it is gone.
  const std::vector<std::int64_t>& files() const { return files_; }

 private:
  explicit Journal(Descriptor file) : file_(std::move(file)), files_(kFirstNumber) {}
  /// Takes in what stands behind the records known. False if that isn't records, or if some are
  /// missing. Half a record at the end is what a killed program left, and doesn't count.
  Result<bool> read();
  Result<void> write_buffer();
  bool belongs_to(std::uint64_t device, std::uint64_t inode) const;
  bool is_mostly_history() const;

  Descriptor file_;
  MappedFile mapped_;
  std::int64_t end_ = 0;
  std::vector<std::int64_t> files_;
  std::int64_t current_size_ = 0;  // of the records that `files_` leads to
  std::int64_t written_ = 0;       // the file's length, with what was appended since it was read
  std::string buffer_;             // what comes then
};

}  // namespace platform
