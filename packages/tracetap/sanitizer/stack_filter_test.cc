/*
 * Tests the two halves of the stack filter with events built by hand. ProcessScan gets a small
 * family of processes and is then filled up to its limit. StackFilter gets one long sequence, in
 * which a row's result depends on the rows before it. The helpers lay out payloads just as the
 * code under test reads them, so the order and size of their fields matter.
 */
#include "tracetap/sanitizer/stack_filter.h"

#include <gtest/gtest.h>

#include "tracetap/sanitizer/event_kinds.h"

namespace tracetap {
namespace {

using platform::TraceEvent;

// The 8-byte key puts the ids at 8 and 12, where ProcessScan reads them once the flag 0x40 marks
// the event as 64-bit.
TraceEvent process(std::uint32_t id, std::uint32_t parent) {
  TraceEvent event = {.provider = kProcessEvents, .version = 3, .opcode = 3, .flags = 0x40};
  event.add("UniqueProcessKey", std::uint64_t{0});
  event.add("ProcessId", id);
  event.add("ParentId", parent);
  return event;
}
TraceEvent thread(std::uint32_t id, std::uint32_t process) {
  TraceEvent event = {.provider = kThreadEvents, .version = 3, .opcode = 3};
  event.add("ProcessId", process);
  event.add("TThreadId", id);
  return event;
}

TEST(ProcessScan, FindsTheThreadsOfOthers) {
  ProcessScan scan;
  // Process 100 appears twice, and with 200 as its second parent the two descend from each other,
  // so the walk through the family has to cope with a circle.
  for (const auto& [id, parent] : {std::pair(100, 4), {200, 100}, {300, 4}, {100, 200}}) {
    scan.add(process(id, parent));
  }
  for (const auto& [id, process] : {std::pair(10, 100),
                                    {20, 200},
                                    {30, 300},
                                    {31, 300},
                                    {5, 4},  // the kernel's
                                    {40, 300},
                                    {40, 200},  // the id was used again
                                    {50, 999}}) {
    scan.add(thread(id, process));
  }
  // Thread 40 is missing because it had two owners, and thread 50 because no event tells of
  // process 999.
  EXPECT_EQ(scan.foreign_threads(100), (Threads{{30, 300}, {31, 300}}));
  EXPECT_EQ(scan.foreign_threads(4), std::nullopt);  // nobody tells of it

  // The 4 processes and 8 threads above make 12 events, so the loop stops at exactly 131,072, the
  // last count that is accepted. One more turns the answer into none.
  for (int i = 12; i < 1 << 17; ++i) scan.add(thread(10, 100));
  EXPECT_TRUE(scan.foreign_threads(100));
  scan.add(thread(10, 100));
  EXPECT_FALSE(scan.foreign_threads(100));
}

TraceEvent moment(const TraceProvider& provider, std::uint8_t opcode, std::int64_t time,
                  std::uint32_t thread = 0) {
  TraceEvent event = {.provider = provider, .opcode = opcode, .time = time};
  event.add("Thread", thread);
  // Brings the payload to 8 bytes, the least at which a context switch lets its stack be dropped.
  event.add("More", std::uint32_t{0});
  return event;
}
TraceEvent context_switch(std::int64_t time) { return moment(kThreadEvents, 36, time); }
TraceEvent ready(std::int64_t time, std::uint32_t thread) {
  return moment(kThreadEvents, 50, time, thread);
}
TraceEvent sample(std::int64_t time) { return moment(kSampleEvents, 46, time); }

// The top byte tells them apart: 0xFF for the kernel's address, 0x00 for the program's.
constexpr std::uint64_t kKernel = 0xFFFF'8000'0000'0001, kProgram = 0x7FF0'0000'0001;

// The first address is in the kernel, so `last` alone decides whether the stack reaches the
// program. The time goes into the payload; the event's own stays 0.
TraceEvent stack(std::int64_t time, std::uint32_t process, std::uint32_t thread,
                 std::uint64_t last = kKernel, std::uint16_t processor = 0) {
  TraceEvent event = {
      .provider = kStackEvents, .opcode = 32, .flags = 0x40, .processor = processor};
  event.add("EventTimeStamp", time);
  event.add("StackProcess", process);
  event.add("StackThread", thread);
  event.add("Stack1", kKernel);
  event.add("Stack2", last);
  return event;
}

TEST(StackFilter, DropsWhereOthersWaited) {
  const std::pair<TraceEvent, bool> rows[] = {
      {context_switch(1000), true},
      {stack(1000, 300, 30), false},
      {stack(1000, 300, 30, kProgram), false},
      {stack(1000, 100, 10), true},  // the launcher's
      // What a sample found in the kernel is kept, and with it the rest, which comes later.
      {sample(2000), true},
      {stack(2000, 300, 30), true},
      {stack(1000, 300, 30, kProgram), true},
      {stack(1000, 300, 30, kProgram), false},
      {ready(3000, 10), true},
      {stack(3000, 300, 31), true},
      {ready(4000, 30), true},
      {stack(4000, 300, 31), false},
      // Nothing is known of another processor, a thread's next process, or two events at once.
      {stack(1000, 300, 31, kKernel, 5), true},
      {stack(1000, 301, 30), true},
      {context_switch(5000), true},
      {context_switch(5000), true},
      {stack(5000, 300, 31), true},
      // This takes the place of the first.
      {context_switch(1000 + (1 << 14)), true},
      {stack(1000, 300, 31), true},
  };
  // One filter serves all rows. The sample at 2000 leaves a mark on thread 30, which lets its next
  // program part through despite the time 1000; the same stack right after is dropped, as the mark
  // is used up.
  StackFilter filter({{30, 300}, {31, 300}});
  for (std::size_t i = 0; i < std::size(rows); ++i) {
    EXPECT_EQ(filter.keeps(rows[i].first), rows[i].second) << "row " << i;
  }
}

}  // namespace
}  // namespace tracetap
