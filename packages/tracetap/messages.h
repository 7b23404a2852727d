// What the launcher asks of `tracetap`, and what it answers.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <tuple>
#include <variant>

namespace tracetap {

/// Also moves the deadline of a recording that runs.
struct StartRecording {
  std::uint64_t deadline = 0;  // in seconds since 1970
  static constexpr std::tuple kFields{&StartRecording::deadline};
};
struct StopRecording {};
struct SaveCapture {
  std::array<std::uint8_t, 16> id = {};  // names the new folder
  std::string directory;                 // where it is made
  std::uint64_t since_ms = 0;            // what happened before, since 1970, is of little interest
  static constexpr std::tuple kFields{&SaveCapture::id, &SaveCapture::directory,
                                      &SaveCapture::since_ms};
};
struct RecordingStatus {};
using Request = std::variant<StartRecording, StopRecording, SaveCapture, RecordingStatus>;

struct Done {};
struct Status {
  std::optional<std::uint64_t> deadline;  // none when nothing is recorded
  static constexpr std::tuple kFields{&Status::deadline};
};
/// How many events the recordings could not take.
struct Saved {
  std::uint32_t kernel_events_lost = 0;
  std::uint32_t javascript_events_lost = 0;
  static constexpr std::tuple kFields{&Saved::kernel_events_lost, &Saved::javascript_events_lost};
};
struct SaveTooSoon {};
struct Failed {
  std::string text;
  static constexpr std::tuple kFields{&Failed::text};
};
using Response = std::variant<Done, Status, Saved, SaveTooSoon, Failed>;

}  // namespace tracetap
