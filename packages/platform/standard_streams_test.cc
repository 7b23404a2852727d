/*
 * Fills a pipe in place of standard error and checks that it holds whole lines: 100 lines of 3,000
 * bytes are more than the usual 65,536.
 */
#include "platform/standard_streams.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include "platform/files.h"

namespace platform {
namespace {

TEST(StandardStreams, LinesThatNobodyReadsAreDroppedWhole) {
  int ends[2];
  ASSERT_EQ(pipe2(ends, O_CLOEXEC), 0);
  const Descriptor reader(ends[0]), usual(dup(STDERR_FILENO));
  dup2(Descriptor(ends[1]).number(), STDERR_FILENO);
  const std::string line = std::string(2999, 'a') + '\n';
  for (int i = 0; i < 100; ++i) write_error_line(line, std::chrono::milliseconds(0));
  // Closes the last writing end, without which the read below would never see an end.
  dup2(usual.number(), STDERR_FILENO);

  std::string read(1 << 20, '\0');
  const std::size_t size = read_fully(reader, read.data(), read.size()).value();
  EXPECT_GT(size, 0);
  EXPECT_EQ(size % line.size(), 0);
}

}  // namespace
}  // namespace platform
