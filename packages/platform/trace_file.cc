/*
 * Keeps events in a file, each as a 4-byte length and an archive of that many bytes. Writers
 * append under a lock, while `TraceReader` follows the file through a buffer and can empty it down
 * to its first event. That first event is treated apart: `drain` leaves it in place and
 * `add_newest` doesn't copy it. An event whose end isn't there yet counts as not yet written.
 */
#include "platform/trace_file.h"

#include <fcntl.h>
#include <unistd.h>

#include "archive/decode.h"
#include "archive/encode.h"
#include "base/read_at.h"
#include "platform/files.h"
#include "platform/lock.h"
#include "platform/mapped_file.h"

namespace platform {
namespace {

constexpr std::uint32_t kLongestEvent = 1 << 20;
constexpr std::size_t kLengthSize = sizeof(std::uint32_t);

Result<Descriptor> open_trace(const std::filesystem::path& path, int flags) {
  Descriptor file(open(path.c_str(), flags | O_CLOEXEC, 0600));
  if (!file) return last_failure();
  return file;
}

/// The event as it stands in a trace.
Result<std::string> record_of(const TraceEvent& event) {
  const std::optional<std::string> archive = archive::encode(event);
  // The limit that `next` applies, so that nothing is written which it would refuse.
  if (!archive || archive->size() > kLongestEvent) return failure(kInvalidData);
  const auto length = static_cast<std::uint32_t>(archive->size());
  return std::string(reinterpret_cast<const char*>(&length), kLengthSize) + *archive;
}

}  // namespace

Result<void> append_event(const std::filesystem::path& trace, const TraceEvent& event) {
  const std::string record = TRY(record_of(event));
  const Descriptor file = TRY(lock_file(trace));
  // Measured under the lock; earlier, another writer could still move the end.
  const auto end = static_cast<std::int64_t>(file_size(file));
  const Result<void> written = write_at(file, record, end);
  // Behind half an event, no other could be read.
  if (!written && ftruncate(file.number(), end) != 0) return last_failure();
  return written;
}

Result<void> write_events(const std::filesystem::path& trace, std::span<const TraceEvent> events) {
  std::string records;
  // Encodes everything before the file is opened, which empties it: an event that can't be encoded
  // leaves the old trace as it was.
  for (const TraceEvent& event : events) records += TRY(record_of(event));
  return write_all(TRY(open_trace(trace, O_WRONLY | O_CREAT | O_TRUNC)), records);
}

Result<TraceReader> TraceReader::open(const std::filesystem::path& trace) {
  return TraceReader(TRY(open_trace(trace, O_RDONLY)));
}

// Nothing means that no whole event is there for now. Half of one stays in the buffer, and a later
// call goes on from there.
Result<std::optional<TraceEvent>> TraceReader::next() {
  while (true) {
    const std::string_view unread = std::string_view(buffer_).substr(position_);
    if (unread.size() >= kLengthSize) {
      const auto length = read_at<std::uint32_t>(unread, 0);
      if (length > kLongestEvent) return failure(kInvalidData);
      if (unread.size() >= kLengthSize + length) {
        auto event = archive::decode<TraceEvent>(unread.substr(kLengthSize, length));
        if (!event) return failure(kInvalidData);
        position_ += kLengthSize + length;
        if (first_size_ == 0) first_size_ = kLengthSize + length;
        return event;
      }
    }
    char more[65'536];
    const std::size_t size = TRY(read_some(file_, more, sizeof more));
    if (size == 0) return std::nullopt;
    // Drops what was read already. `unread` points into the buffer and is invalid from here on;
    // the next round takes it anew.
    buffer_.erase(0, std::exchange(position_, 0));
    buffer_.append(more, size);
  }
}

// Shows what is left and cuts the file behind its first event: 44 bytes stay if that has an
// archive of 40. With the lock held, nothing can be appended between the last read and the cut. If
// the lock isn't free within 100 ms, nothing happens, and that is no failure.
Result<void> TraceReader::drain(const std::function<void(const TraceEvent&)>& show) {
  const Descriptor file = TRY(open_trace(path_of(file_), O_RDWR));
  if (!wait_for_lock(file, std::chrono::milliseconds(100))) return {};
  while (const auto event = TRY(next())) show(*event);
  if (ftruncate(file.number(), first_size_) != 0) return last_failure();
  // The reader has to go back as well, or it would stand behind the new end and miss what is
  // appended next.
  lseek(file_.number(), first_size_, SEEK_SET);
  buffer_.clear();
  position_ = 0;
  return {};
}

Result<void> rewrite_trace(const std::filesystem::path& from, const std::filesystem::path& to,
                           const std::function<bool(TraceEvent&)>& keep) {
  // `from` and `to` have to be different files, as opening the output empties it.
  TraceReader reader = TRY(TraceReader::open(from));
  const Descriptor output = TRY(open_trace(to, O_WRONLY | O_CREAT | O_TRUNC));
  constexpr std::size_t kEnoughToWrite = 1 << 16;
  std::string records;
  while (auto event = TRY(reader.next())) {
    if (!keep(*event)) continue;
    // Encoded after `keep`, which may have changed the event.
    records += TRY(record_of(*event));
    if (records.size() < kEnoughToWrite) continue;
    TRY(write_all(output, records));
    records.clear();
  }
  return write_all(output, records);
}

// Appends the newest events of one trace to another that exists already, at most `most` bytes, and
// tells whether that was everything behind the first event. If events end at 100, 400 and 700 and
// `most` is 400, the 600 bytes behind the first are too many, so those from 400 to 700 are copied
// and the result is false.
Result<bool> add_newest(const std::filesystem::path& from, const std::filesystem::path& to,
                        std::uint64_t most) {
  const MappedFile trace = TRY(MappedFile::open(from));
  const std::string_view bytes = trace.bytes();
  // None for half an event, which somebody still writes.
  const auto end_of = [&](std::size_t event) -> std::optional<std::size_t> {
    // `event` is never behind the end, so the difference can't wrap around.
    if (bytes.size() - event < kLengthSize) return std::nullopt;
    const std::size_t end = event + kLengthSize + read_at<std::uint32_t>(bytes, event);
    return end <= bytes.size() ? std::optional(end) : std::nullopt;
  };
  const std::size_t first = end_of(0).value_or(bytes.size());
  std::size_t newest = first;
  while (bytes.size() - newest > most) newest = end_of(newest).value_or(bytes.size());
  // Goes on to the end of the last whole event, so that half an event isn't copied.
  std::size_t end = newest;
  while (const auto next = end_of(end)) end = *next;

  TRY(write_all(TRY(open_trace(to, O_WRONLY | O_APPEND)), bytes.substr(newest, end - newest)));
  return newest == first;
}

}  // namespace platform
