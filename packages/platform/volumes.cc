/*
 * Answers raw reads of a drive from a journal kept in the machine folder. Opening a volume reads
 * the tree of the drive's folder, writes the differences into the journal, and keeps that journal;
 * later calls read from it and not from the drive. Both the table of files and the list of changes
 * go through one buffer, which starts with the number to go on from and is filled until a record
 * no longer fits.
 */
#include "platform/volumes.h"

#include <fcntl.h>
#include <malloc.h>
#include <sys/stat.h>
#include <cstring>
#include <fstream>

#include "platform/lock.h"
#include "platform/machine_folder.h"
#include "platform/volumes/changes.h"
#include "platform/volumes/journal.h"
#include "platform/volumes/names.h"
#include "platform/volumes/tree.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr std::size_t kBufferSize = 64 * 1024;
constexpr std::uint32_t kFileRecordSize = 1024;

constexpr std::uint32_t kDirectory = 0x10;
constexpr std::uint32_t kArchive = 0x20;

}  // namespace

struct Volume::State {
  Journal journal;
  std::vector<DamagedFolder> damaged = {};
  std::string buffer = {};  // a number, filled in at the end, and records

  // The eight zeros keep the place for the number that `finish_buffer` writes over them.
  void start_buffer() { buffer.assign(sizeof(std::uint64_t), '\0'); }
  /// False if the buffer is full.
  bool add(const FileChange& file) {
    // Picked by the value of `file.what`, so the order here must follow that of its values.
    constexpr std::uint32_t kReasons[] = {kFileCreate, kRenameNewName, kFileDelete};
    const std::u16string name = system_name(journal.name(file));
    // Asked before anything is appended, so a full buffer still ends with a whole record. Names
    // count two bytes for each UTF-16 unit: 5 units are 10 bytes.
    if (buffer.size() + record_length(name.size() * sizeof(char16_t)) > kBufferSize) return false;
    append_record(buffer,
                  {.file_reference = file.number,
                   .parent_reference = file.folder,
                   .usn = journal.position(file),
                   .reason = kReasons[file.what] | kClose,
                   .attributes = file.is_folder ? kDirectory : kArchive},
                  name);
    return true;
  }
  std::string_view finish_buffer(std::uint64_t next) {
    std::memcpy(buffer.data(), &next, sizeof next);
    return buffer;
  }
};

Result<std::string> file_system(char drive) {
  std::error_code error;
  if (drive < 'A' || drive > 'Z' || !fs::is_directory(drive_folder(drive), error)) {
    return failure(kPathNotFound);
  }
  std::string name;
  std::ifstream(machine_folder() / "volumes" / (std::string(1, drive) + ".type")) >> name;
  // A drive without a `.type` file, or with an empty one, counts as NTFS.
  return name.empty() ? "NTFS" : name;
}

// Takes what follows each backslash as one name: `C:\work\a.txt` gives the folder of drive C, then
// `work`, then `a.txt`. The path must not be empty, as its first character is read unasked.
fs::path machine_path(std::string_view path) {
  fs::path file = drive_folder(path.front());
  for (std::size_t end = path.find('\\'); end != path.npos;) {
    const std::size_t begin = end + 1;
    end = path.find('\\', begin);
    // For the last name `end` is `npos`, and the difference is a huge count that `substr` cuts off
    // at the end of the path.
    file /= machine_name(path.substr(begin, end - begin));
  }
  return file;
}

// The lock lasts until the function returns, so two programs can't both bring the journal up to
// date at once. The volume that is returned doesn't hold it.
Result<Volume> Volume::open(char drive) {
  const fs::path journal_file = TRY(machine_folder("volumes")) / std::string(1, drive);
  // A file of its own, since the journal's is replaced.
  const Descriptor lock = TRY(lock_file(journal_file.native() + ".lock"));
  const fs::path folder = drive_folder(drive);
  const Descriptor root(::open(folder.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
  struct stat status;
  if (!root || fstat(root.number(), &status) != 0) return last_failure();

  auto state = std::make_unique<State>(
      State{.journal = Journal::open(journal_file, status.st_dev, status.st_ino)});
  {
    // The tree lives in a block of its own, since `malloc_trim` can give back only what has been
    // freed by then. The damaged folders are copied out before that.
    Tree tree = TRY(read_tree(root, status.st_dev, state->journal));
    write_changes(tree, state->journal);
    for (const TreePart& part : tree) {
      for (const auto& [path, error] : part.damaged) {
        state->damaged.push_back({(folder / path).lexically_normal(), error});
      }
    }
  }
  malloc_trim(0);  // the tree of a new drive takes as much as all that stays
  return Volume(std::move(state));
}

// These stand here and not in the header, since `unique_ptr` needs the whole of `State` to delete
// it.
Volume::Volume(std::unique_ptr<State> state) : state_(std::move(state)) {}
Volume::Volume(Volume&&) noexcept = default;
Volume::~Volume() = default;

const std::vector<DamagedFolder>& Volume::damaged_folders() const { return state_->damaged; }

Result<NtfsData> Volume::ntfs_data() const {
  // Counts every number below the limit, also those without a file: a limit of 5,000 gives
  // 5,120,000 bytes.
  const std::int64_t files = state_->journal.number_limit();
  return NtfsData{.bytes_per_file_record = kFileRecordSize,
                  .mft_valid_length = files * kFileRecordSize};
}

Result<std::string_view> Volume::enumerate(std::uint64_t first) {
  const Journal& journal = state_->journal;
  state_->start_buffer();
  for (; first < journal.number_limit(); ++first) {
    const FileChange* const file = journal.find(static_cast<FileNumber>(first));
    // Numbers without a file are passed over. When the buffer is full, `first` still names the
    // file that didn't fit, and the next call begins with it.
    if (file && !state_->add(*file)) break;
  }
  // Nothing but the leading number: no file is left from `first` on.
  if (state_->buffer.size() == sizeof first) return failure(kHandleEof);
  return state_->finish_buffer(first);
}

Result<JournalData> Volume::journal() const {
  const Journal& journal = state_->journal;
  return JournalData{.id = journal.id(),
                     .first = journal.first(),
                     .next = journal.end(),
                     .lowest_valid = journal.first()};
}

Result<std::string_view> Volume::read_journal(std::uint64_t journal_id, std::int64_t position) {
  const Journal& journal = state_->journal;
  if (journal_id != journal.id()) return failure(kInvalidParameter);
  if (position == 0) position = journal.first();
  const auto changes = TRY(journal.changes_from(position));
  state_->start_buffer();
  for (const FileChange& change : changes) {
    // The position of the change that didn't fit, so that it comes first in the next call.
    if (!state_->add(change)) return state_->finish_buffer(journal.position(change));
  }
  // Unlike `enumerate`, this doesn't fail at the end: a caller who has read everything gets the
  // number alone.
  return state_->finish_buffer(journal.end());
}

}  // namespace platform
