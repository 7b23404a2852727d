#include "platform/volumes/journal.h"

#include <fcntl.h>
#include <unistd.h>
#include <cerrno>
#include <cstddef>
#include <random>
#include <utility>

#include "base/read_at.h"
#include "platform/files.h"
#include "platform/new_files.h"

namespace platform {
namespace {

struct Head {
  std::uint64_t format = 0x314C4E52554F4A4B;  // "KJOURNL1"
  std::uint64_t id = 0;
  std::uint64_t device = 0;  // of the folder that the drive leads to
  std::uint64_t inode = 0;
  std::int64_t known_end = 0;  // readers may know the records up to here
};

/// Much less work than to read a drive anew.
constexpr std::int64_t kHarmlessHistory = 16 << 20;
constexpr std::size_t kBufferSize = 1 << 20;

std::string new_head(std::uint64_t device, std::uint64_t inode) {
  std::random_device random;
  const Head head = {
      .id = std::uint64_t{random()} << 32 | random(), .device = device, .inode = inode};
  return {reinterpret_cast<const char*>(&head), sizeof head};
}

}  // namespace

Result<Journal> Journal::open(const std::filesystem::path& path, std::uint64_t device,
                              std::uint64_t inode) {
  Descriptor file(::open(path.c_str(), O_RDWR | O_CLOEXEC));
  if (!file && errno != ENOENT) return last_failure();
  if (file) {
    Journal journal(std::move(file));
    if (TRY(journal.read()) && journal.belongs_to(device, inode) && !journal.is_mostly_history()) {
      // Nobody reads what is cut off: half a record, if anything.
      if (ftruncate(journal.file_.number(), journal.end_) != 0) return last_failure();
      return journal;
    }
  }
  Journal journal(TRY(replace_file(path, new_head(device, inode))));
  TRY(journal.read());
  return journal;
}

Result<void> Journal::append(JournalEntry entry) {
  entry.record.usn = written_ + static_cast<std::int64_t>(buffer_.size());
  append_record(buffer_, entry.record, entry.name);
  buffer_.append(reinterpret_cast<const char*>(&entry.inode), sizeof entry.inode);
  return buffer_.size() < kBufferSize ? Result<void>() : write_buffer();
}

Result<void> Journal::write_buffer() {
  TRY(write_at(file_, buffer_, written_));
  written_ += static_cast<std::int64_t>(buffer_.size());
  buffer_.clear();
  return {};
}

Result<void> Journal::finish() {
  TRY(write_buffer());
  if (written_ == end_) return {};
  // An index that is saved later must not know more than the journal after a power cut.
  if (fdatasync(file_.number()) != 0) return last_failure();
  TRY(read());
  return write_at(file_, {reinterpret_cast<const char*>(&end_), sizeof end_},
                  offsetof(Head, known_end));
}

std::uint64_t Journal::id() const { return read_at<Head>(mapped_.bytes(), 0).id; }

std::int64_t Journal::first() const { return sizeof(Head); }

bool Journal::has_record(std::int64_t position) const {
  if (position > end_ - static_cast<std::int64_t>(sizeof(UsnRecord))) return position == end_;
  return read_at<UsnRecord>(mapped_.bytes(), position).usn == position;
}

std::string_view Journal::record(std::int64_t position) const {
  const std::string_view bytes = mapped_.bytes().substr(position);
  return bytes.substr(0, read_at<UsnRecord>(bytes, 0).length);
}

std::int64_t Journal::next(std::int64_t position) const {
  return position +
         static_cast<std::int64_t>(record(position).size() + sizeof(JournalEntry::inode));
}

JournalEntry Journal::entry(std::int64_t position) const {
  const std::string_view bytes = record(position);
  const auto header = read_at<UsnRecord>(bytes, 0);
  return {.record = header,
          .name = {reinterpret_cast<const char16_t*>(bytes.data() + sizeof header),
                   header.name_length / sizeof(char16_t)},
          .inode = read_at<std::uint64_t>(mapped_.bytes(), position + bytes.size())};
}

Result<bool> Journal::read() {
  mapped_ = TRY(MappedFile::map(file_));
  const std::string_view bytes = mapped_.bytes();
  if (bytes.size() < sizeof(Head)) return false;
  end_ = std::max(end_, first());
  while (bytes.size() - end_ >= sizeof(UsnRecord)) {
    const auto record = read_at<UsnRecord>(bytes, end_);
    const std::uint64_t number = record.file_reference;
    const bool is_record = record.usn == end_ && record.name_offset == sizeof record &&
                           record.length == record_length(record.name_length) &&
                           number >= kFirstNumber && number <= files_.size() &&
                           record.parent_reference < files_.size();
    if (!is_record) return false;
    if (record.length + sizeof(JournalEntry::inode) > bytes.size() - end_) break;
    if (number == files_.size()) files_.push_back(0);
    if (files_[number] != 0) current_size_ -= next(files_[number]) - files_[number];
    const bool is_gone = (record.reason & kFileDelete) != 0;
    files_[number] = is_gone ? 0 : end_;
    if (!is_gone) current_size_ += next(end_) - end_;
    end_ = next(end_);
  }
  written_ = end_;
  return end_ >= read_at<Head>(bytes, 0).known_end;
}

bool Journal::belongs_to(std::uint64_t device, std::uint64_t inode) const {
  const auto head = read_at<Head>(mapped_.bytes(), 0);
  return head.format == Head{}.format && head.device == device && head.inode == inode;
}

bool Journal::is_mostly_history() const { return end_ > 2 * current_size_ + kHarmlessHistory; }

}  // namespace platform
