#include "platform/trace_file.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstring>

#include "archive/decode.h"
#include "archive/encode.h"
#include "platform/files.h"
#include "platform/mapped_file.h"

namespace platform {
namespace {

constexpr std::uint32_t kInvalidData = 13;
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
  if (!archive || archive->size() > kLongestEvent) return failure(kInvalidData);
  const auto length = static_cast<std::uint32_t>(archive->size());
  return std::string(reinterpret_cast<const char*>(&length), kLengthSize) + *archive;
}

}  // namespace

Result<void> append_event(const std::filesystem::path& trace, const TraceEvent& event) {
  const Descriptor file = TRY(open_trace(trace, O_WRONLY | O_APPEND | O_CREAT));
  const std::string record = TRY(record_of(event));
  // In one write, so that events of several programs never mix.
  const ssize_t written = write(file.number(), record.data(), record.size());
  if (written < 0) return last_failure();
  if (static_cast<std::size_t>(written) == record.size()) return {};
  // Behind half an event, no other could be read.
  const off_t start = lseek(file.number(), -written, SEEK_CUR);
  if (ftruncate(file.number(), start) != 0) return last_failure();
  return failure(kDiskFull);
}

Result<TraceReader> TraceReader::open(const std::filesystem::path& trace) {
  return TraceReader(TRY(open_trace(trace, O_RDONLY)));
}

Result<std::optional<TraceEvent>> TraceReader::next() {
  while (true) {
    const std::string_view unread = std::string_view(buffer_).substr(position_);
    if (unread.size() >= kLengthSize) {
      std::uint32_t length;
      std::memcpy(&length, unread.data(), sizeof length);
      if (length > kLongestEvent) return failure(kInvalidData);
      if (unread.size() >= kLengthSize + length) {
        auto event = archive::decode<TraceEvent>(unread.substr(kLengthSize, length));
        if (!event) return failure(kInvalidData);
        position_ += kLengthSize + length;
        return event;
      }
    }
    char more[65'536];
    const ssize_t size = read(file_.number(), more, sizeof more);
    if (size < 0 && errno != EINTR) return last_failure();
    if (size == 0) return std::nullopt;
    buffer_.erase(0, std::exchange(position_, 0));
    if (size > 0) buffer_.append(more, static_cast<std::size_t>(size));
  }
}

Result<void> rewrite_trace(const std::filesystem::path& from, const std::filesystem::path& to,
                           const std::function<bool(TraceEvent&)>& keep) {
  TraceReader reader = TRY(TraceReader::open(from));
  const Descriptor output = TRY(open_trace(to, O_WRONLY | O_CREAT | O_TRUNC));
  constexpr std::size_t kEnoughToWrite = 1 << 16;
  std::string records;
  while (auto event = TRY(reader.next())) {
    if (!keep(*event)) continue;
    records += TRY(record_of(*event));
    if (records.size() < kEnoughToWrite) continue;
    TRY(write_all(output, records));
    records.clear();
  }
  return write_all(output, records);
}

Result<bool> copy_newest(const std::filesystem::path& from, const std::filesystem::path& to,
                         std::uint64_t most) {
  const MappedFile trace = TRY(MappedFile::open(from));
  const std::string_view bytes = trace.bytes();
  const auto behind = [&](std::size_t event) {
    std::uint32_t length = 0;
    if (bytes.size() - event >= kLengthSize) std::memcpy(&length, &bytes[event], kLengthSize);
    return std::min(event + kLengthSize + length, bytes.size());
  };
  const std::size_t header_size = behind(0);
  std::size_t newest = header_size;
  while (bytes.size() - newest > most) newest = behind(newest);

  const Descriptor output = TRY(open_trace(to, O_WRONLY | O_CREAT | O_TRUNC));
  TRY(write_all(output, bytes.substr(0, header_size)));
  TRY(write_all(output, bytes.substr(newest)));
  return newest == header_size;
}

}  // namespace platform
