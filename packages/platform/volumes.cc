#include "platform/volumes.h"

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

}  // namespace

struct Volume::State {
  Journal journal;
  std::string buffer;  // a number, filled in at the end, and records

  void start_buffer() { buffer.assign(sizeof(std::uint64_t), '\0'); }
  /// False if the buffer is full.
  bool add(std::int64_t position) {
    const std::string_view record = journal.record(position);
    if (buffer.size() + record.size() > kBufferSize) return false;
    buffer += record;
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
  return name.empty() ? "NTFS" : name;
}

fs::path machine_path(std::string_view path) {
  fs::path file = drive_folder(path.front());
  for (std::size_t end = path.find('\\'); end != path.npos;) {
    const std::size_t begin = end + 1;
    end = path.find('\\', begin);
    file /= machine_name(path.substr(begin, end - begin));
  }
  return file;
}

Result<Volume> Volume::open(char drive) {
  const fs::path folder = TRY(machine_folder("volumes"));
  const fs::path journal_file = folder / std::string(1, drive);
  // A file of its own: a mapped journal would keep its lock.
  const Descriptor lock = TRY(lock_file(journal_file.native() + ".lock"));
  const Tree tree = TRY(read_tree(drive_folder(drive)));
  Journal journal = TRY(Journal::open(journal_file, tree.device, tree.inode));
  TRY(write_changes(tree, journal));
  return Volume(std::make_unique<State>(State{std::move(journal), {}}));
}

Volume::Volume(std::unique_ptr<State> state) : state_(std::move(state)) {}
Volume::Volume(Volume&&) noexcept = default;
Volume::~Volume() = default;

Result<NtfsData> Volume::ntfs_data() const {
  const std::size_t file_count = state_->journal.files().size();
  return NtfsData{.bytes_per_file_record = kFileRecordSize,
                  .mft_valid_length = static_cast<std::int64_t>(file_count * kFileRecordSize)};
}

Result<std::string_view> Volume::enumerate(std::uint64_t first) {
  const std::vector<std::int64_t>& files = state_->journal.files();
  state_->start_buffer();
  for (; first < files.size(); ++first) {
    if (files[first] != 0 && !state_->add(files[first])) break;
  }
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
  if (position == 0) position = journal.first();
  if (position < journal.first()) return failure(kJournalEntryDeleted);
  if (journal_id != journal.id() || !journal.has_record(position)) {
    return failure(kInvalidParameter);
  }
  state_->start_buffer();
  while (position < journal.end() && state_->add(position)) position = journal.next(position);
  return state_->finish_buffer(position);
}

}  // namespace platform
