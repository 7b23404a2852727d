/*
 * Puts traces in the states that interrupted or simultaneous writers leave, and checks what a
 * reader makes of them. One test cuts a file inside an event and completes it under an open
 * reader; the other has writes fail halfway and looks for what they left behind. Ids tell the
 * events apart, so lists of ids are what gets compared.
 */
#include "platform/trace_file.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <fstream>

#include "tests/machine.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

std::vector<std::uint16_t> ids_of(TraceReader& reader) {
  std::vector<std::uint16_t> ids;
  while (const auto event = reader.next().value()) ids.push_back(event->id);
  return ids;
}

TEST(TraceFile, IsReadWhileItGrows) {
  const test::Machine machine;
  const fs::path trace = machine.folder() / "trace", part = machine.folder() / "part";
  // Longer than what is read at once.
  TraceEvent event = {.id = 1, .payload = std::vector<std::uint8_t>(50'000)};
  for (; event.id <= 5; ++event.id) append_event(trace, event).value();

  // Another program is in the middle of a write.
  const std::string whole = test::content_of(trace);
  // The last 20,000 bytes lie within the fifth event, whose payload alone has 50,000, so the first
  // four stay whole.
  const std::size_t half = whole.size() - 20'000;
  machine.write("part", whole.substr(0, half));
  TraceReader reader = TraceReader::open(part).value();
  EXPECT_EQ(ids_of(reader), (std::vector<std::uint16_t>{1, 2, 3, 4}));
  std::ofstream(part, std::ios::app) << whole.substr(half);
  // The same reader goes on: having met half an event must not have moved it past the beginning of
  // that event.
  EXPECT_EQ(ids_of(reader), std::vector<std::uint16_t>{5});

  rewrite_trace(trace, part, [](TraceEvent& event) {
    // The change comes before the answer, so 13 is the event that had the id 3.
    event.id += 10;
    return event.id != 13;
  }).value();
  TraceReader rewritten = TraceReader::open(part).value();
  EXPECT_EQ(ids_of(rewritten), (std::vector<std::uint16_t>{11, 12, 14, 15}));

  // The size is given since the zeros would otherwise end the string. Four bytes are announced and
  // four are there, so this is a failure and not an event to wait for.
  machine.write("bad", std::string("\x04\0\0\0abcd", 8));
  EXPECT_FALSE(TraceReader::open(machine.folder() / "bad")->next());
}

TEST(TraceFile, TakesNoHalfEvent) {
  const test::Machine machine;
  const fs::path trace = machine.folder() / "trace";
  TraceEvent event = {.id = 1, .payload = std::vector<std::uint8_t>(1'000)};
  append_event(trace, event).value();
  rlimit before;
  getrlimit(RLIMIT_FSIZE, &before);
  // One event fits below 1,500 bytes and two don't, so the second write breaks off in the middle.
  const rlimit little = {1'500, before.rlim_max};
  // Otherwise the signal would end the test program before the write could fail.
  signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &little);
  const auto added = append_event(trace, event);
  const rlimit less = {500, before.rlim_max};
  setrlimit(RLIMIT_FSIZE, &less);
  const auto copied = rewrite_trace(trace, machine.folder() / "copy", [](auto&) { return true; });
  setrlimit(RLIMIT_FSIZE, &before);
  EXPECT_EQ(added.error().code, kFileTooLarge);
  EXPECT_EQ(copied, failure(kFileTooLarge));

  // Event 2 is readable right behind event 1 only if the failed write left nothing between them.
  event.id = 2;
  append_event(trace, event).value();
  TraceReader reader = TraceReader::open(trace).value();
  EXPECT_EQ(ids_of(reader), (std::vector<std::uint16_t>{1, 2}));
}

}  // namespace
}  // namespace platform
