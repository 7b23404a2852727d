/*
 * Compares encoded responses with fixed bytes, and checks the order and the cut that
 * `keep_busiest` makes. A change to the order or width of a field, in the messages or in the
 * encoding, fails the first test.
 */
#include "perfwatch/messages.h"

#include <gtest/gtest.h>

#include "archive/encode.h"
#include "log/event.h"
#include "perfwatch/busiest.h"
#include "tests/cases.h"

namespace perfwatch {
namespace {

// The launcher was built for these bytes.
TEST(Messages, LookAsTheLauncherReadsThem) {
  const std::pair<Response, const char*> rows[] = {
      {NetworkCounts{1000,
                     2,
                     {{1234, 1500, 600}, {77, 0, 9}},
                     {{1234, "C:\\a.exe"}, {77, "C:\\Windows\\b.exe"}}},
       "d204000000000000dc050000000000005802000000000000"
       "4d0000000000000000000000000000000900000000000000"
       "433a5c57696e646f77735c622e657865"
       "d2040000433a5c612e6578654d00000090000000e0ffffff"
       "0100000000000000e8030000000000000200000094ffffff02000000ccffffff0200000000000000"},
      {NetworkCounts{},
       "0100000000000000000000000000000000000000ecffffff00000000e4ffffff0000000000000000"},
      {DiskCounts{250, {{5, 133589952000000000, 4096, 0}}},
       "0500000000000000008085825a9bda0100100000000000000000000000000000"
       "0200000000000000fa00000000000000d0ffffff0100000000000000000000000000000000000000"},
      {DiskCounts{},
       "02000000000000000000000000000000f0ffffff0000000000000000000000000000000000000000"},
  };
  for (const auto& [response, hex] : rows) {
    EXPECT_EQ(test::to_hex(*archive::encode(response)), hex);
  }
}

TEST(KeepBusiest, PutsThemFirstAndDropsTheRest) {
  constexpr std::uint64_t kMost = ~std::uint64_t{0};
  // The sum of process 2 is too large for 64 bits and stops at the largest number. If it wrapped
  // around, it would be 1 and come last, behind the 10 of process 1.
  std::vector<DiskUsage> disk = {{1, 0, 5, 5}, {2, 0, kMost, 2}, {3, 0, kMost - 1, 0}};
  keep_busiest(disk);
  EXPECT_EQ(disk[0].process, 2);
  EXPECT_EQ(disk[1].process, 3);

  // Processes 1 and 2 have equal times, so memory decides between them; process 3 wins by time,
  // although it has no memory.
  std::vector<GpuUsage> gpu = {{1, 0, 7, 1}, {2, 0, 7, 9}, {3, 0, 8, 0}};
  keep_busiest(gpu);
  EXPECT_EQ(gpu[0].process, 3);
  EXPECT_EQ(gpu[1].process, 2);

  std::vector<std::string> log;
  logging::set_sink([&](const logging::Event& event) { log.push_back(event.message); });
  gpu.clear();
  // Exactly 512 still fit: the first call sorts them, from 511 down to 0, and logs nothing. With
  // one more there are 513, so time 0 is dropped, 1 becomes the last, and the one message is
  // logged.
  for (std::uint64_t time = 0; time < 512; ++time) gpu.push_back({.time = time});
  keep_busiest(gpu);
  gpu.push_back({.time = 512});
  keep_busiest(gpu);
  // The sink refers to the local `log`, so it has to go before the test ends.
  logging::set_sink({});
  EXPECT_EQ(gpu.size(), 512);
  EXPECT_EQ(gpu.back().time, 1);
  EXPECT_EQ(log, std::vector<std::string>{"Kept the 512 busiest of 513 processes"});
}

}  // namespace
}  // namespace perfwatch
