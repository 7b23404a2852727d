/*
 * Runs sessions in a machine folder of the test's own, while threads append to the trace directly,
 * as any reporting program may. The ids of the events count up by one, so a gap or a repetition
 * shows that saving, trimming or following has lost or doubled something. Races are provoked by
 * sheer number: thousands of events, or a hundred rounds of starting and stopping.
 */
#include "platform/trace_session.h"

#include <gtest/gtest.h>

#include <cstring>
#include <fstream>
#include <thread>

#include "platform/files.h"
#include "platform/kernel_events.h"
#include "platform/lock.h"
#include "tests/machine.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr std::chrono::seconds kPatience(5);
// Must stay below 65,535, or the loop over 16-bit ids would wrap around and not end.
constexpr std::uint16_t kLast = 10'000;

/// Reports events with the ids from 1 to `kLast`, as fast as it can.
std::jthread start_reporter(const test::Machine& machine) {
  return std::jthread([trace = machine.folder() / "traces/s/events"] {
    for (std::uint16_t id = 1; id <= kLast; ++id) append_event(trace, {.id = id}).value();
  });
}

TEST(TraceSession, KeepsTheNewestEvents) {
  const test::Machine machine;
  const fs::path trace = machine.folder() / "traces/s/events", file = machine.folder() / "copy";
  // Room for 4 * 1 * 1024 = 4,096 bytes: four events with 900 bytes of payload fit, while five
  // have 4,500 in their payloads alone.
  start_trace_session("s", {.buffer_kilobytes = 1, .most_buffers = 4}).value();
  const auto report = [&](std::uint16_t id) {
    append_event(trace, {.id = id, .payload = std::vector<std::uint8_t>(900)}).value();
  };
  const auto ids_after_flush = [&] {
    flush_trace_session("s", file, kPatience).value();
    TraceReader reader = TraceReader::open(file).value();
    // Takes the header out of the way, so that the list holds just reported events.
    EXPECT_EQ(reader.next().value()->provider, kTraceEvents);
    std::vector<std::uint16_t> ids;
    while (const auto event = reader.next().value()) ids.push_back(event->id);
    return ids;
  };
  for (std::uint16_t id = 1; id <= 3; ++id) report(id);
  EXPECT_EQ(ids_after_flush(), (std::vector<std::uint16_t>{1, 2, 3}));
  for (std::uint16_t id = 4; id <= 9; ++id) report(id);
  EXPECT_EQ(ids_after_flush(), (std::vector<std::uint16_t>{6, 7, 8, 9}));
  // Nobody has captured what runs, so the file has nothing that the trimmed trace lacks.
  EXPECT_EQ(fs::file_size(trace), fs::file_size(file));
  report(10);
  // The last flush left 6 to 9 in the trace; 10 pushes out the 6.
  EXPECT_EQ(ids_after_flush(), (std::vector<std::uint16_t>{7, 8, 9, 10}));
}

TEST(TraceSession, MissesNothingWhileItIsSaved) {
  const test::Machine machine;
  const fs::path file = machine.folder() / "copy";
  start_trace_session("s", {.buffer_kilobytes = 1, .most_buffers = 64}).value();
  // Declared after `machine`, so the thread is joined before `machine` is destroyed.
  const std::jthread reporter = start_reporter(machine);
  std::uint16_t last = 0;
  while (last < kLast) {
    flush_trace_session("s", file, kPatience).value();
    TraceReader reader = TraceReader::open(file).value();
    (void)reader.next();  // what describes the trace
    last = 0;
    while (const auto event = reader.next().value()) {
      // The first event of a copy may have any id, since older ones are let go; from there on none
      // may be missing.
      ASSERT_TRUE(last == 0 || event->id == last + 1) << last << " " << event->id;
      last = event->id;
    }
  }
}

TEST(TraceSession, IsSavedWithTodaysDateAndOneListOfWhatRuns) {
  const test::Machine machine;
  const fs::path trace = machine.folder() / "traces/s/events", file = machine.folder() / "copy";
  start_trace_session("s", {.buffer_kilobytes = 1, .most_buffers = 1}).value();
  const auto at = [](const TraceEvent& header) { return *header.number<std::int64_t>(264); };
  // An hour back, so that a flush which took the present for the start would be noticed.
  const auto started = BootClock::now() - std::chrono::hours(1);
  TraceEvent header = describe_trace(started);
  const std::int64_t date = at(header);
  std::memset(&header.payload[264], 0, 8);  // the date was another then
  write_events(trace, {{header}}).value();
  // A flush has to leave this out and still find the whole events before it.
  std::ofstream(trace, std::ios::app) << "half an event";

  // Saved twice, as a list that got into the trace the first time could show up again in the
  // second copy.
  for (int saves = 0; saves < 2; ++saves) {
    capture_trace_state("s").value();
    flush_trace_session("s", file, kPatience).value();
  }
  TraceReader reader = TraceReader::open(file).value();
  const TraceEvent saved = reader.next().value().value();
  EXPECT_EQ(saved.time, header.time);
  EXPECT_LT(std::abs(at(saved) - date), SystemTicks(std::chrono::minutes(1)).count());
  int mentions = 0;
  while (const auto event = reader.next().value()) {
    mentions += event->provider == kProcessEvents && event->number<pid_t>(8) == getpid();
  }
  EXPECT_EQ(mentions, 1);

  // The lock has to keep out a second descriptor of the same program too.
  const Descriptor held = lock_file(trace).value();
  EXPECT_EQ(flush_trace_session("s", file, std::chrono::milliseconds(10)), failure(kTimeout));
}

TEST(TraceSession, StaysSmallWhileItIsFollowed) {
  const test::Machine machine;
  start_trace_session("s", {.buffer_kilobytes = 1, .most_buffers = 4}).value();
  const std::jthread reporter = start_reporter(machine);
  TraceReader reader = open_trace_session("s").value();
  std::uint16_t last = 0;
  Event stop;
  const auto followed = follow_trace(reader, stop, [&](const TraceEvent& event) {
    // The header passes with any id but sets `last` as well, so event 1 is accepted after it only
    // if its id is 0.
    ASSERT_TRUE(event.provider == kTraceEvents || event.id == last + 1) << last << " " << event.id;
    last = event.id;
    // The follower notices when it next waits, and then fails with `kAborted`.
    if (last == kLast) stop.set();
  });
  EXPECT_EQ(followed, failure(kAborted));
  // Ten bytes for each event reported, of which its length in the file would already take four:
  // the trace must have been drained on the way.
  EXPECT_LT(file_size(reader.file()), kLast * 10);
}

TEST(TraceSession, StopsWhileOthersStillReport) {
  const test::Machine machine;
  for (int round = 0; round < 100; ++round) {
    start_trace_session("s", {}).value();
    const std::jthread reporter([&] {
      // Ends when the folder is gone and the file can't be made again. Without that, joining the
      // thread at the end of the round would hang.
      while (append_event(machine.folder() / "traces/s/events", {})) {
      }
    });
    ASSERT_TRUE(stop_trace_session("s"));
    ASSERT_TRUE(trace_sessions().value().empty());
  }
}

}  // namespace
}  // namespace platform
