#include "platform/trace_session.h"

#include <gtest/gtest.h>

#include <thread>

#include "platform/kernel_events.h"
#include "tests/machine.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr std::chrono::seconds kPatience(5);

TEST(TraceSession, KeepsTheNewestEvents) {
  const test::Machine machine;
  const fs::path trace = machine.folder() / "traces/s/events", file = machine.folder() / "copy";
  start_trace_session("s", {.buffer_kilobytes = 1, .most_buffers = 4}).value();
  const auto report = [&](std::uint16_t id) {
    append_event(trace, {.id = id, .payload = std::vector<std::uint8_t>(900)}).value();
  };
  const auto ids_after_flush = [&] {
    flush_trace_session("s", file, kPatience).value();
    TraceReader reader = TraceReader::open(file).value();
    EXPECT_EQ(reader.next().value()->provider, kTraceEvents);
    std::vector<std::uint16_t> ids;
    while (const auto event = reader.next().value()) ids.push_back(event->id);
    return ids;
  };
  for (std::uint16_t id = 1; id <= 3; ++id) report(id);
  EXPECT_EQ(ids_after_flush(), (std::vector<std::uint16_t>{1, 2, 3}));
  for (std::uint16_t id = 4; id <= 9; ++id) report(id);
  EXPECT_EQ(ids_after_flush(), (std::vector<std::uint16_t>{6, 7, 8, 9}));
  EXPECT_EQ(fs::file_size(trace), fs::file_size(file));
  report(10);
  EXPECT_EQ(ids_after_flush(), (std::vector<std::uint16_t>{7, 8, 9, 10}));
}

TEST(TraceSession, MissesNothingWhileItIsSaved) {
  const test::Machine machine;
  const fs::path file = machine.folder() / "copy";
  start_trace_session("s", {.buffer_kilobytes = 1, .most_buffers = 64}).value();
  constexpr std::uint16_t kLast = 10'000;
  const std::jthread reporter([&] {
    for (std::uint16_t id = 1; id <= kLast; ++id) {
      append_event(machine.folder() / "traces/s/events", {.id = id}).value();
    }
  });
  std::uint16_t last = 0;
  while (last < kLast) {
    flush_trace_session("s", file, kPatience).value();
    TraceReader reader = TraceReader::open(file).value();
    (void)reader.next();  // what describes the trace
    last = 0;
    while (const auto event = reader.next().value()) {
      ASSERT_TRUE(last == 0 || event->id == last + 1) << last << " " << event->id;
      last = event->id;
    }
  }
}

TEST(TraceSession, StopsWhileOthersStillReport) {
  const test::Machine machine;
  for (int round = 0; round < 100; ++round) {
    start_trace_session("s", {}).value();
    const std::jthread reporter([&] {
      while (append_event(machine.folder() / "traces/s/events", {})) {
      }
    });
    ASSERT_TRUE(stop_trace_session("s"));
    ASSERT_TRUE(trace_sessions().value().empty());
  }
}

}  // namespace
}  // namespace platform
