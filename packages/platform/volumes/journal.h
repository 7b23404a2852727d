// The journal of a drive: a file that tells of each file on it, and only grows.
#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include <absl/container/flat_hash_map.h>

#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

using FileNumber = std::uint32_t;
constexpr FileNumber kRootNumber = 5;
/// Those before belong to the system; the root is one of them.
constexpr FileNumber kFirstNumber = 24;

struct FileChange {
  enum What : std::uint64_t { Created, Renamed, Deleted };

  std::uint64_t inode = 0;
  FileNumber number = 0;
  FileNumber folder = 0;
  std::uint64_t name_begin : 40 = 0;  // in the names of the whole journal
  std::uint64_t name_length : 16 = 0;
  std::uint64_t is_folder : 1 = 0;
  What what : 7 = Created;
};
static_assert(sizeof(FileChange) == 24);

/// A folder at the moment when its names were read. As long as it is in the same state, it has the
/// same names.
struct FolderState {
  std::uint64_t inode = 0;
  std::int64_t change_time = 0;  // in nanoseconds

  bool operator==(const FolderState&) const = default;
};

class Journal {
 public:
  /// The journal of a folder, for whoever holds the lock on it. It ends where the file is damaged.
  /// One that is missing, mostly history or another folder's gives way to an empty one with a new
  /// id.
  static Journal open(const std::filesystem::path& path, std::uint64_t device, std::uint64_t inode);

  /// Before many changes are added.
  void make_room(std::size_t changes, std::size_t name_bytes);
  void add(FileChange change, std::string_view name);
  /// The state in which a folder had the names that were added; all zeros where none tells.
  void add(FileNumber folder, const FolderState& state);
  /// Writes to the file what was added. Where that fails, as on a full disk, the journal goes on in
  /// memory alone, with an id that nobody will meet again.
  void save();

  std::uint64_t id() const { return id_; }
  /// All files have numbers below this one.
  FileNumber number_limit() const { return static_cast<FileNumber>(newest_.size()); }
  /// The newest change to a file; nothing if it is gone.
  const FileChange* find(FileNumber number) const {
    return newest_[number] == kNone ? nullptr : &changes_[newest_[number]];
  }
  std::string_view name(const FileChange& change) const {
    return std::string_view(names_).substr(change.name_begin, change.name_length);
  }
  /// Whether the journal has the names that a folder had in this state.
  bool has_names(FileNumber folder, const FolderState& state) const;

  // Readers know the changes by positions, which only grow. Those of different histories differ: a
  // journal that comes back from a backup has none of the positions that were given out since.

  std::int64_t first() const { return batches_.front().position; }
  std::int64_t end() const;
  std::int64_t position(const FileChange& change) const;
  /// Fails where the position is another history's.
  Result<std::span<const FileChange>> changes_from(std::int64_t position) const;

 private:
  static constexpr std::uint32_t kNone = ~std::uint32_t{0};

  struct ReadFolder {
    FolderState state;
    std::uint64_t number;
  };
  /// Changes that were found at the same time.
  struct Batch {
    std::int64_t position;  // of the first one
    std::size_t begin;      // among all changes
  };

  bool load(std::uint64_t device, std::uint64_t inode);
  /// False at the end of the file, and where it is damaged.
  bool load_batch();
  bool write_batch();
  void take_in(std::span<const FileChange> changes);
  bool is_mostly_history() const;

  std::uint64_t id_ = 0;
  Descriptor file_;  // none where it can't be written
  std::int64_t file_end_ = 0;

  std::vector<FileChange> changes_;
  std::string names_;
  std::vector<Batch> batches_ = {{.position = 1, .begin = 0}};
  std::vector<std::uint32_t> newest_;  // by file number, the place of the newest change
  absl::flat_hash_map<FileNumber, FolderState> folders_;

  // Not saved yet.
  std::size_t new_changes_ = 0;  // where they begin
  std::size_t new_names_ = 0;
  std::vector<ReadFolder> new_folders_;
};

}  // namespace platform
