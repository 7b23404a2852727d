// Traces: what the system and programs report about their work, event by event. A trace is a file
// of archives, each behind its length in four bytes. The first event describes the trace.
#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include <fmt/ranges.h>

#include "base/read_at.h"
#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

/// Who reports an event: "22fb2cd6-0e7b-422b-a0c7-2fad1fd0e716".
struct TraceProvider {
  std::array<std::uint8_t, 16> bytes = {};
  static constexpr std::tuple kFields{&TraceProvider::bytes};

  constexpr TraceProvider() = default;
  explicit constexpr TraceProvider(std::string_view digits) {
    std::size_t count = 0;
    for (const char c : digits) {
      if (c == '-') continue;
      const int digit = c <= '9' ? c - '0' : (c | 32) - 'a' + 10;
      bytes[count / 2] = static_cast<std::uint8_t>(bytes[count / 2] << 4 | digit);
      ++count;
    }
  }
  std::string text() const { return fmt::format("{:02x}", fmt::join(bytes, "")); }
  bool operator==(const TraceProvider&) const = default;
};

/// What a property holds; numbers of any kind lie between the texts and `kUserSid`.
enum TracePropertyType : std::uint16_t {
  kUtf16Text = 1,
  kAnsiText = 2,
  kUint32 = 8,
  kUint64 = 10,
  kBinary = 14,
  kSid = 19,
  kUserSid = 310,
};

/// A named part of an event's payload; they follow each other without gaps.
struct TraceProperty {
  std::string name;
  std::uint16_t type = 0;
  std::uint16_t flags = 0;
  std::uint16_t count = 1;
  std::uint32_t size = 0;  // in bytes
  static constexpr std::tuple kFields{&TraceProperty::name, &TraceProperty::type,
                                      &TraceProperty::flags, &TraceProperty::count,
                                      &TraceProperty::size};
};

/// What an event carries besides its payload.
struct TraceItem {
  std::uint16_t type = 0;
  std::vector<std::uint8_t> data;
  static constexpr std::tuple kFields{&TraceItem::type, &TraceItem::data};
};

struct TraceEvent {
  TraceProvider provider = {};
  std::uint16_t id = 0;
  std::uint8_t version = 0;
  std::uint8_t opcode = 0;
  std::uint16_t flags = 0;
  std::uint16_t processor = 0;
  std::uint32_t process = 0;
  std::uint32_t thread = 0;
  std::int64_t time = 0;
  std::vector<TraceItem> items = {};
  std::vector<TraceProperty> properties = {};
  std::vector<std::uint8_t> payload = {};
  static constexpr std::tuple kFields{
      &TraceEvent::provider, &TraceEvent::id,        &TraceEvent::version,    &TraceEvent::opcode,
      &TraceEvent::flags,    &TraceEvent::processor, &TraceEvent::process,    &TraceEvent::thread,
      &TraceEvent::time,     &TraceEvent::items,     &TraceEvent::properties, &TraceEvent::payload};

  /// Adds a property at the end of the payload.
  void add(std::string_view name, std::uint16_t type, std::string_view data) {
    properties.push_back(
        {.name = std::string(name), .type = type, .size = static_cast<std::uint32_t>(data.size())});
    payload.insert(payload.end(), data.begin(), data.end());
  }
  template <std::integral Number>
  void add(std::string_view name, Number number) {
    static_assert(sizeof number == 4 || sizeof number == 8);
    add(name, sizeof number == 4 ? kUint32 : kUint64,
        std::string_view(reinterpret_cast<const char*>(&number), sizeof number));
  }

  /// A number in the payload; none where the payload ends before it does.
  template <class Number>
  std::optional<Number> number(std::size_t at) const {
    if (payload.size() < at + sizeof(Number)) return std::nullopt;
    return read_at<Number>(payload, at);
  }
};

/// Adds an event to a trace, which is made if it is missing. Several programs may do so at once.
Result<void> append_event(const std::filesystem::path& trace, const TraceEvent& event);

/// Writes events into a file, in the place of what stood there.
Result<void> write_events(const std::filesystem::path& trace, std::span<const TraceEvent> events);

/// Reads a trace from its beginning, also while it grows.
class TraceReader {
 public:
  static Result<TraceReader> open(const std::filesystem::path& trace);

  /// None at the end, or where the last event isn't there whole: there may be more later.
  Result<std::optional<TraceEvent>> next();
  const Descriptor& file() const { return file_; }

  /// Shows the events that are left, and takes all but the first out of the file. Does nothing
  /// while another program holds the file.
  Result<void> drain(const std::function<void(const TraceEvent&)>& show);

 private:
  explicit TraceReader(Descriptor file) : file_(std::move(file)) {}

  Descriptor file_;
  std::string buffer_;
  std::size_t position_ = 0;      // in the buffer
  std::uint32_t first_size_ = 0;  // in the file, of the first event
};

/// Writes those events of a trace that `keep` answers for into a new one, as it leaves them.
Result<void> rewrite_trace(const std::filesystem::path& from, const std::filesystem::path& to,
                           const std::function<bool(TraceEvent&)>& keep);

/// Adds the newest whole events of a trace to another, as many as fit into `most` bytes. Tells
/// whether these are all but the first, which describes the trace.
Result<bool> add_newest(const std::filesystem::path& from, const std::filesystem::path& to,
                        std::uint64_t most);

}  // namespace platform
