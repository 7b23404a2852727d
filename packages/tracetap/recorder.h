/*
 * Declares the recorder, which is shared by the thread that calls `handle` and one of its own that
 * waits for the deadline. The mutex guards the recording between them, and the event tells the
 * second thread to finish.
 */
#pragma once

#include <chrono>
#include <mutex>
#include <optional>

#include "platform/event.h"
#include "platform/system_time.h"
#include "platform/thread.h"
#include "platform/timer.h"
#include "tracetap/messages.h"
#include "tracetap/sessions.h"

namespace tracetap {

/// Answers the launcher's requests, and ends a recording at its deadline whatever the launcher
/// does.
class Recorder {
 public:
  explicit Recorder(Launcher launcher) : launcher_(std::move(launcher)) {}
  // Wakes the watching thread; without it, the join in the destructor of `watch_` would wait on.
  ~Recorder() { stop_.set(); }

  Response handle(const Request& request);

 private:
  // Exists just while something is recorded, so nothing in it outlives a recording.
  struct Recording {
    Sessions sessions;
    std::chrono::sys_seconds deadline = {};
    std::optional<platform::BootClock::time_point> last_save = {};
  };

  Response perform(StartRecording request);
  Response perform(StopRecording);
  Response perform(const SaveCapture& request);
  Response perform(RecordingStatus);
  void watch_deadline();

  const Launcher launcher_;
  std::mutex mutex_;  // held through every request
  std::optional<Recording> recording_;
  platform::Timer deadline_;
  platform::Event stop_;
  // Must stay the last member: the thread uses the others, so it has to start after they are made
  // and be joined before they are destroyed.
  std::jthread watch_ = platform::start_thread([this] { watch_deadline(); }).value();
};

}  // namespace tracetap
