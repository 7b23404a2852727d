/*
 * Checks how far back a sanitized trace reaches and which kinds of events it loses. The first test
 * gives oldest_time made-up headers and compares the tick count or the error text. The second
 * writes numbered events to a file, has sanitize_trace copy it and reads back which numbers are
 * left. Both use header(), whose time and start time name one moment on two clocks.
 */
#include "tracetap/sanitizer/sanitize_trace.h"

#include <gtest/gtest.h>

#include "tests/machine.h"
#include "tracetap/sanitizer/event_kinds.h"

namespace tracetap {
namespace {

using platform::TraceEvent;

TraceEvent header(std::int64_t time, std::int64_t start, std::int64_t frequency,
                  std::uint32_t clock = 1) {
  TraceEvent event = {.provider = kTraceEvents, .time = time};
  event.add("Machine", platform::kBinary, std::string(256, '\0'));
  event.add("PerfFreq", frequency);
  event.add("StartTime", start);
  event.add("ReservedFlags", clock);
  event.add("BuffersLost", std::uint32_t{0});
  return event;
}

TEST(SanitizeTrace, FindsTheOldestTimeOnAnyClock) {
  // Units of 100 ns since 1601. kStartMs is the same moment in milliseconds since 1970 plus the
  // half minute that oldest_time goes back, so the two cancel out. In the first row 1,000 ms
  // remain, which at 10,000,000 ticks a second gives 5000 + 10,000,000 = 10,005,000.
  constexpr std::int64_t kStart = 133'589'952'000'000'000;
  constexpr std::uint64_t kStartMs = 1'714'521'600'000 + 30'000;
  const std::string unreadable = "The parameter is incorrect. (0x80070057)";
  // The rows with start 0 lie on both sides of a limit. With 477 at the end, the date still fits
  // into 64 bits and overflows when scaled to 24,000,000 ticks a second; with 478, the date itself
  // no longer fits.
  const std::tuple<TraceEvent, std::uint64_t, std::int64_t, std::string> rows[] = {
      {header(5000, kStart, 10'000'000), kStartMs + 1'000, 10'005'000, ""},
      {header(5000, kStart + 3, 3'000'000), kStartMs, 5000, ""},  // -0.9 of a tick
      {header(0, kStart, 10'000'000), 0, -17'145'216'300'000'000, ""},
      {header(5000, 0, 24'000'000), 910'692'730'115'477, 0, unreadable},
      {header(5000, 0, 1), 910'692'730'115'478, 0, "number too large to fit in target type"},
      {header(5000, kStart, 10'000'000, 2), kStartMs, 0, unreadable},
      {header(5000, kStart, 0), kStartMs, 0, unreadable},
      {TraceEvent{}, kStartMs, 0, unreadable},
  };
  for (const auto& [event, since_ms, time, error] : rows) {
    const auto result = oldest_time(event, since_ms);
    EXPECT_EQ(result ? "" : result.error().text(), error);
    if (result) {
      EXPECT_EQ(*result, time);
    }
  }
}

TEST(SanitizeTrace, LeavesOutWhatIsOldOrAboutTheMachine) {
  // The trace began half a minute before the time of interest, at its own time 1000.
  constexpr std::int64_t kStart = 116'444'735'700'000'000;
  const auto event = [](const TraceProvider& provider, std::uint8_t opcode, std::int64_t time) {
    return TraceEvent{.provider = provider, .opcode = opcode, .time = time};
  };
  // The time stands in the payload and the event's own stays 0, so the row with 1000 is kept only
  // if the payload's time is the one compared.
  const auto stack = [&](std::int64_t time) {
    TraceEvent event = {.provider = kStackEvents, .opcode = 32};
    event.add("EventTimeStamp", time);
    return event;
  };
  const std::pair<TraceEvent, bool> rows[] = {
      {header(1000, kStart, 10'000'000), true},
      {event(kConfigurationEvents, 11, 1000), false},
      {event(kTraceEvents, 80, 1000), false},
      {event(kThreadEvents, 36, 999), false},
      {event(kThreadEvents, 36, 1000), true},
      {event(kThreadEvents, 50, 999), false},
      {event(kThreadEvents, 3, 999), true},
      {event(kSampleEvents, 46, 999), false},
      {event(kSampleEvents, 47, 999), true},
      {event(kDiskEvents, 9, 999), true},
      {event(kDiskEvents, 10, 999), false},
      {event(kDiskEvents, 15, 999), false},
      {event(kDiskEvents, 16, 999), true},
      {stack(999), false},
      {stack(1000), true},
      {event(kStackEvents, 32, 999), true},
  };
  const test::Machine machine;
  const auto raw = machine.folder() / "raw", sanitized = machine.folder() / "sanitized";
  std::vector<std::uint16_t> expected, kept;
  // The id is the row's index, so a mismatch below names the rows that were wrongly kept or lost.
  for (std::uint16_t id = 0; id < std::size(rows); ++id) {
    TraceEvent event = rows[id].first;
    event.id = id;
    platform::append_event(raw, event).value();
    if (rows[id].second) expected.push_back(id);
  }
  ASSERT_TRUE(sanitize_trace(raw, sanitized, 0, std::nullopt));
  auto reader = platform::TraceReader::open(sanitized).value();
  while (const auto event = reader.next().value()) kept.push_back(event->id);
  EXPECT_EQ(kept, expected);
}

}  // namespace
}  // namespace tracetap
