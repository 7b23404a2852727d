#include "perfwatch/process_table.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstring>
#include <semaphore>
#include <thread>
#include <utility>

#include <fmt/format.h>

#include "log/event.h"
#include "perfwatch/disk_counter.h"
#include "tests/eventually.h"
#include "tests/machine.h"

namespace perfwatch {
namespace {

TEST(ProcessTable, EndsBeforeAnEntryThatDoesntFit) {
  platform::ProcessReader processes;
  std::string block(processes.read().value());
  const ProcessTable whole = walk_process_table(block);
  EXPECT_TRUE(whole.is_complete);
  EXPECT_TRUE(std::ranges::any_of(whole.entries, [](const ProcessEntry& entry) {
    return entry.process.id == static_cast<std::uint32_t>(getpid());
  }));

  std::vector<std::string> log;
  logging::set_sink([&](const logging::Event& event) { log.push_back(event.message); });
  std::uint32_t second;
  std::memcpy(&second, block.data(), sizeof second);
  block.replace(second + 4, 4, "\xFF\xFF\xFF\x7F");  // threads
  const ProcessTable first = walk_process_table(block);
  EXPECT_FALSE(first.is_complete);
  EXPECT_FALSE(walk_process_table(std::string_view(block).substr(0, second)).is_complete);
  EXPECT_EQ(first.entries.size(), 1);
  logging::set_sink({});
  ASSERT_EQ(log.size(), 1);
  EXPECT_EQ(log[0], fmt::format("A process table entry at {}, does not fit its layout, reading no "
                                "further",
                                second));
}

TEST(ProcessTable, TellsWhatProcessesWriteThemselves) {
  constexpr std::uint64_t kSize = 1 << 20;
  const test::Machine machine;
  // Into a new file: what is written over before it reaches the disk was never written.
  std::atomic<int> files = 0;
  const auto write = [&] {
    return machine.write(fmt::format("{}-{}", getpid(), ++files), std::string(kSize, 'x'));
  };
  platform::ProcessReader processes;
  std::uint64_t last = 0;
  const auto written = [&] {
    const ProcessTable table = read_process_table(processes).value();
    const auto us = std::ranges::find(table.entries, static_cast<std::uint32_t>(getpid()),
                                      [](const auto& entry) { return entry.process.id; });
    return us->bytes_written - std::exchange(last, us->bytes_written);
  };
  written();

  const auto run_child = [&] {
    const pid_t child = fork();
    if (child == 0) {
      write();
      _exit(0);
    }
    waitpid(child, nullptr, 0);
  };
  run_child();
  EXPECT_LT(written(), kSize);

  for (const bool children_end_too : {false, true}) {
    std::binary_semaphore has_written(0), may_end(0);
    std::jthread thread([&] {
      write();
      has_written.release();
      may_end.acquire();
    });
    has_written.acquire();
    if (children_end_too) run_child();
    EXPECT_EQ(written() / kSize, 1);
    may_end.release();
    thread.join();
    if (children_end_too) run_child();
    write();
    EXPECT_EQ(written() / kSize, 1);
  }

  EXPECT_TRUE(test::eventually([&] {
    std::filesystem::remove(write());
    return written() < kSize;
  }));
}

TEST(DiskCounter, CountsWhatWasAdded) {
  struct Take {
    ProcessTable table;
    std::vector<std::tuple<std::uint32_t, std::uint64_t, std::uint64_t>> usages;
  };
  const Take takes[] = {
      {{{{{1, 100}, 4, 9}, {{2, 200}, 7000, 7}, {{3, 300}, 5, 5}}},
       {{1, 4, 9}, {2, 7000, 7}, {3, 5, 5}}},
      // Another process has got the id 3, and 4 has done nothing yet.
      {{{{{1, 100}, 10, 9}, {{2, 200}, 7000, 7}, {{3, 301}, 6, 0}, {{4, 400}, 0, 0}}},
       {{1, 6, 0}, {3, 6, 0}}},
      // The table was cut off: what 2 did before must not count again when it is back.
      {{{{{1, 100}, 11, 9}}, false}, {{1, 1, 0}}},
      {{{{{1, 100}, 11, 9}, {{2, 200}, 7001, 7}, {{5, 500}, 4, 0}}}, {{2, 1, 0}, {5, 4, 0}}},
  };
  DiskCounter counter;
  for (const auto& [table, expected] : takes) {
    std::vector<std::tuple<std::uint32_t, std::uint64_t, std::uint64_t>> usages;
    for (const DiskUsage& usage : counter.update(table)) {
      usages.emplace_back(usage.process, usage.bytes_read, usage.bytes_written);
    }
    EXPECT_EQ(usages, expected);
  }
}

}  // namespace
}  // namespace perfwatch
