#include "platform/volumes/journal.h"

#include <fcntl.h>
#include <algorithm>
#include <bit>
#include <chrono>
#include <random>
#include <utility>

#include "base/read_at.h"
#include "platform/files.h"
#include "platform/large_memory.h"
#include "platform/new_files.h"

namespace platform {
namespace {

// The file is a head, and then batches. Each of these is a head, the changes, the folders that were
// read, and the names, which are filled up to whole words.

struct Head {
  std::uint64_t format = 0x334C4E52554F4A4B;  // "KJOURNL3"
  std::uint64_t id = 0;
  std::uint64_t device = 0;  // of the folder that the drive leads to
  std::uint64_t inode = 0;
};

struct BatchHead {
  std::int64_t position = 0;
  std::uint64_t changes = 0;
  std::uint64_t folders = 0;
  std::uint64_t name_bytes = 0;
  std::uint64_t boot = 0;
  std::uint64_t checksum = 0;  // of all the rest
};

constexpr std::size_t kWord = sizeof(std::uint64_t);
/// Much less work than to read a drive anew.
constexpr std::int64_t kHarmlessHistory = 16 << 20;

std::string_view bytes_of(const auto& elements) {
  return {reinterpret_cast<const char*>(std::data(elements)),
          std::size(elements) * sizeof *std::data(elements)};
}

/// Each step can be undone, so one wrong word always gives another sum. There are four of them, as
/// each step has to wait for the one before.
std::uint64_t checksum(std::initializer_list<std::string_view> parts) {
  std::uint64_t sums[4] = {};
  const auto add = [](std::uint64_t& sum, std::uint64_t word) {
    sum = std::rotl((sum ^ word) * 0x9E3779B97F4A7C15, 32);
  };
  for (std::string_view part : parts) {
    for (; part.size() >= sizeof sums; part.remove_prefix(sizeof sums)) {
      for (std::size_t i = 0; i < std::size(sums); ++i) {
        add(sums[i], read_at<std::uint64_t>(part, i * kWord));
      }
    }
    for (; !part.empty(); part.remove_prefix(kWord)) add(sums[0], read_at<std::uint64_t>(part, 0));
  }
  for (const std::uint64_t other : {sums[1], sums[2], sums[3]}) add(sums[0], other);
  return sums[0];
}

std::uint64_t checksum(BatchHead head, std::string_view changes, std::string_view folders,
                       std::string_view names) {
  head.checksum = 0;
  return checksum({bytes_of(std::span(&head, 1)), changes, folders, names});
}

/// False where the file ends before, or can't be read.
template <class T>
bool read_exactly(const Descriptor& file, std::span<T> elements) {
  const auto size =
      read_fully(file, reinterpret_cast<char*>(elements.data()), elements.size_bytes());
  return size && *size == elements.size_bytes();
}

void append(std::string& text, std::span<const char> more) {
  text.append(more.data(), more.size());
}
template <class T>
void append(std::vector<T>& elements, std::span<const T> more) {
  elements.insert(elements.end(), more.begin(), more.end());
}

/// Reads so many elements behind those that are there. Piece by piece, since to make room for all
/// of them would take as long as to read them.
template <class Elements>
bool read_more(const Descriptor& file, Elements& elements, std::uint64_t count) {
  using Element = typename Elements::value_type;
  constexpr std::uint64_t kPiece = (256 << 10) / sizeof(Element);
  std::vector<Element> piece(std::min(count, kPiece));
  while (count > 0) {
    const auto next = std::span(piece).first(std::min<std::uint64_t>(count, piece.size()));
    if (!read_exactly(file, next)) return false;
    append(elements, std::span<const Element>(next));
    count -= next.size();
  }
  return true;
}

std::uint64_t new_id() {
  std::random_device random;
  return std::uint64_t{random()} << 32 | random();
}

/// Changes with each start of the machine.
std::uint64_t this_boot() {
  static const std::uint64_t id =
      std::hash<std::string>()(read_kernel_file("/proc/sys/kernel/random/boot_id"));
  return id;
}

std::int64_t now() {
  const auto time = std::chrono::system_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::nanoseconds>(time).count();
}

}  // namespace

Journal Journal::open(const std::filesystem::path& path, std::uint64_t device,
                      std::uint64_t inode) {
  Journal known;
  known.file_ = Descriptor(::open(path.c_str(), O_RDWR | O_CLOEXEC));
  if (known.file_ && known.load(device, inode) && !known.is_mostly_history()) return known;

  Journal fresh;
  fresh.newest_.assign(kFirstNumber, kNone);
  fresh.id_ = new_id();
  const Head head = {.id = fresh.id_, .device = device, .inode = inode};
  if (auto file = replace_file(path, bytes_of(std::span(&head, 1)))) {
    fresh.file_ = *std::move(file);
    fresh.file_end_ = sizeof head;
  }
  return fresh;
}

bool Journal::load(std::uint64_t device, std::uint64_t inode) {
  Head head;
  if (!read_exactly(file_, std::span(&head, 1))) return false;
  if (head.format != Head().format || head.device != device || head.inode != inode) return false;
  id_ = head.id;
  file_end_ = sizeof head;
  newest_.assign(kFirstNumber, kNone);
  const std::uint64_t size = file_size(file_);  // enough also for what will be added
  make_room(size / sizeof(FileChange), size);
  while (load_batch()) {
  }
  // What a killed program or a damaged disk has left.
  return ftruncate(file_.number(), file_end_) == 0;
}

bool Journal::load_batch() {
  BatchHead head;
  if (!read_exactly(file_, std::span(&head, 1))) return false;
  const std::uint64_t rest = file_size(file_) - static_cast<std::uint64_t>(file_end_) - sizeof head;
  if (head.changes > rest / sizeof(FileChange) || head.folders > rest / sizeof(ReadFolder) ||
      head.name_bytes > rest || head.name_bytes % kWord != 0) {
    return false;
  }
  std::vector<ReadFolder> folders;
  const bool is_read = read_more(file_, changes_, head.changes) &&
                       read_more(file_, folders, head.folders) &&
                       read_more(file_, names_, head.name_bytes);
  const auto changes = std::span(changes_).subspan(new_changes_);
  const auto names = std::string_view(names_).substr(new_names_);
  if (!is_read || checksum(head, bytes_of(changes), bytes_of(folders), names) != head.checksum) {
    changes_.resize(new_changes_);
    names_.resize(new_names_);
    return false;
  }
  if (!changes.empty()) batches_.push_back({head.position, new_changes_});
  take_in(changes);
  // Repairs at the start of the machine take names from a folder and leave its change time.
  if (head.boot == this_boot()) {
    folders_.reserve(folders_.size() + folders.size());
    for (const ReadFolder& folder : folders) {
      folders_[static_cast<FileNumber>(folder.number)] = folder.state;
    }
  }
  new_changes_ = changes_.size();
  new_names_ = names_.size();
  file_end_ += sizeof head + changes.size_bytes() + bytes_of(folders).size() + names.size();
  return true;
}

void Journal::take_in(std::span<const FileChange> changes) {
  for (const FileChange& change : changes) {
    while (change.number >= newest_.size()) newest_.push_back(kNone);
    // A folder that loses a name may only be out of reach, and come back in the same state.
    if (const FileChange* const known = find(change.number)) folders_.erase(known->folder);
    const auto place = static_cast<std::uint32_t>(&change - changes_.data());
    newest_[change.number] = change.what == FileChange::Deleted ? kNone : place;
  }
}

bool Journal::is_mostly_history() const {
  std::int64_t current_size = 0;
  for (FileNumber number = kFirstNumber; number < number_limit(); ++number) {
    if (const FileChange* file = find(number)) current_size += sizeof *file + file->name_length;
  }
  return file_end_ > 3 * current_size + kHarmlessHistory;
}

void Journal::make_room(std::size_t changes, std::size_t name_bytes) {
  platform::make_room(changes_, changes_.size() + changes);
  platform::make_room(newest_, newest_.size() + changes);
  platform::make_room(names_, names_.size() + name_bytes + kWord);
}

void Journal::add(FileChange change, std::string_view name) {
  if (changes_.size() == new_changes_) {
    // Tells histories apart while the clock is behind.
    const std::int64_t gap = std::random_device()();
    batches_.push_back({std::max(end() + gap, now()), changes_.size()});
  }
  change.name_begin = names_.size();
  change.name_length = name.size();
  names_ += name;
  changes_.push_back(change);
  take_in(std::span(changes_).last(1));
}

void Journal::add(FileNumber folder, const FolderState& state) {
  FolderState& known = folders_[folder];
  if (known == state) return;  // nothing to note, nor to take back
  known = state;
  new_folders_.push_back({state, folder});
}

void Journal::save() {
  if (changes_.size() == new_changes_ && new_folders_.empty()) return;
  names_.resize((names_.size() + kWord - 1) / kWord * kWord);
  if (file_ && write_batch()) {
    new_changes_ = changes_.size();
    new_names_ = names_.size();
    new_folders_.clear();
    return;
  }
  file_ = {};
  // Folders that aren't noted are only read again.
  if (changes_.size() > new_changes_) id_ = new_id();
}

bool Journal::write_batch() {
  const auto changes = bytes_of(std::span(changes_).subspan(new_changes_));
  const auto names = std::string_view(names_).substr(new_names_);
  const auto folders = bytes_of(new_folders_);
  BatchHead head = {.position = batches_.back().position,
                    .changes = changes.size() / sizeof(FileChange),
                    .folders = new_folders_.size(),
                    .name_bytes = names.size(),
                    .boot = this_boot()};
  head.checksum = checksum(head, changes, folders, names);
  std::int64_t end = file_end_;
  for (const auto part : {bytes_of(std::span(&head, 1)), changes, folders, names}) {
    if (!write_at(file_, part, end)) {
      // A full disk needs the room. What can't be cut off is damaged, and doesn't count.
      [[maybe_unused]] const int result = ftruncate(file_.number(), file_end_);
      return false;
    }
    end += static_cast<std::int64_t>(part.size());
  }
  file_end_ = end;
  return true;
}

bool Journal::has_names(FileNumber folder, const FolderState& state) const {
  const auto known = folders_.find(folder);
  return known != folders_.end() && known->second == state;
}

std::int64_t Journal::end() const {
  const Batch& last = batches_.back();
  return last.position + static_cast<std::int64_t>(changes_.size() - last.begin);
}

std::int64_t Journal::position(const FileChange& change) const {
  const auto place = static_cast<std::size_t>(&change - changes_.data());
  const Batch& batch = *--std::ranges::upper_bound(batches_, place, {}, &Batch::begin);
  return batch.position + static_cast<std::int64_t>(place - batch.begin);
}

Result<std::span<const FileChange>> Journal::changes_from(std::int64_t position) const {
  const auto next = std::ranges::upper_bound(batches_, position, {}, &Batch::position);
  if (next == batches_.begin()) return failure(kJournalEntryDeleted);
  const Batch& batch = *std::prev(next);
  const std::size_t end = next == batches_.end() ? changes_.size() : next->begin;
  const auto distance = static_cast<std::uint64_t>(position - batch.position);
  if (distance > end - batch.begin) return failure(kInvalidParameter);
  return std::span(changes_).subspan(batch.begin + distance);
}

}  // namespace platform
