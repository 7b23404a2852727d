/*
 * Starts, saves and ends at most one recording, as requests and the deadline demand. Requests come
 * in through `handle`, which locks the mutex and picks the `perform` for their type, while a
 * second thread sits in `watch_deadline` and takes the same mutex before it touches the recording.
 * Whether `recording_` holds a value is the whole state: resetting it ends the recording, from
 * either thread.
 */
#include "tracetap/recorder.h"

#include <algorithm>

#include <fmt/format.h>

#include "log/event.h"
#include "tracetap/capture.h"

namespace tracetap {
namespace {

using namespace std::chrono;

constexpr std::string_view kTarget = "tracetap::recorder";
constexpr hours kLongestRecording(48);
// Counted from the last attempt: after one at 100 s, a request at 109 s is refused and one at 110
// s goes through.
constexpr seconds kBetweenSaves(10);

// Logs the error together with what was tried, but answers with the error alone.
Failed failed(std::string_view what, const ErrorChain& error) {
  const std::string text = error.on_one_line();
  logging::warn(kTarget, fmt::format("{}: {}", what, text));
  return {text};
}

}  // namespace

// Looks first whether the sessions were stopped from outside, so that the `perform` methods don't
// take a dead recording for a running one. A start request then begins a new one.
Response Recorder::handle(const Request& request) {
  const std::lock_guard lock(mutex_);
  if (recording_ && has_stopped(recording_->sessions)) {
    recording_.reset();
    logging::warn(kTarget, "Somebody else stopped the recording");
  }
  return std::visit([&](const auto& asked) { return perform(asked); }, request);
}

// Starts a recording or, if one runs, just moves its deadline, sooner or later. A deadline that
// has passed is refused and leaves a running recording as it was.
Response Recorder::perform(StartRecording request) {
  const auto now = system_clock::now();
  const auto latest = floor<seconds>(now) + kLongestRecording;
  const auto most = static_cast<std::uint64_t>(latest.time_since_epoch().count());
  // Capped while still unsigned: a huge number would not fit the signed seconds. A request for 100
  // hours from now gets 48.
  const sys_seconds deadline(seconds(std::min(request.deadline, most)));
  if (deadline < now) return Failed{"the deadline has passed"};
  if (!recording_) {
    auto sessions = start_sessions(launcher_);
    if (!sessions) return failed("Could not start recording", sessions.error());
    recording_.emplace(Recording{*std::move(sessions)});
    // Starting the sessions takes time, in which a close deadline may pass; the log then says 0s.
    const auto left = std::max(deadline - system_clock::now(), system_clock::duration::zero());
    logging::info(kTarget, fmt::format("Recording for {}s", floor<seconds>(left).count()));
  }
  recording_->deadline = deadline;
  deadline_.set(deadline - system_clock::now());
  return Done{};
}

// Succeeds without a recording too, so it can be repeated.
Response Recorder::perform(StopRecording) {
  if (recording_) {
    recording_.reset();
    logging::info(kTarget, "Stopped recording");
  }
  return Done{};
}

// The time of the last save belongs to the recording, so a new recording can be saved at once. A
// request refused as too soon doesn't lengthen the wait.
Response Recorder::perform(const SaveCapture& request) {
  if (!recording_) return Failed{"not recording"};
  const auto now = platform::BootClock::now();
  if (recording_->last_save && now - *recording_->last_save < kBetweenSaves) return SaveTooSoon{};
  recording_->last_save = now;  // whether it succeeds or not
  const auto saved = save_capture(request, recording_->sessions, launcher_);
  if (!saved) return failed("Could not save the capture", saved.error());
  logging::info(kTarget, fmt::format("Saved a capture (events lost: [{}, {}])",
                                     saved->kernel_events_lost, saved->javascript_events_lost));
  return *saved;
}

Response Recorder::perform(RecordingStatus) {
  if (!recording_) return Status{};
  return Status{static_cast<std::uint64_t>(recording_->deadline.time_since_epoch().count())};
}

// Runs on the thread `watch_` until the wait returns false. The wait happens without the mutex, so
// requests get through meanwhile; that is why everything is checked again under the lock.
void Recorder::watch_deadline() {
  while (deadline_.wait({.stop = &stop_})) {
    const std::lock_guard lock(mutex_);
    // A request may have moved the deadline or ended the recording while we waited for it.
    if (!deadline_.take_ring() || !recording_) continue;
    recording_.reset();
    logging::info(kTarget, "Reached the recording deadline");
  }
}

}  // namespace tracetap
