#include "helper/log_pipe.h"

#include <gtest/gtest.h>

#include "tests/cases.h"
#include "tests/machine.h"

namespace helper {
namespace {

using namespace std::chrono_literals;
using logging::Level;

struct LogPipe {
  test::Machine machine;
  platform::MessagePipeServer server =
      platform::MessagePipeServer::create("log", platform::PipeAccess::Owner, 1).value();
  logging::Sink write = log_to(platform::MessagePipe::connect("log").value());
  platform::MessagePipe launcher = server.accept().value();

  std::string read() { return std::string(launcher.read(65'536, {.time = 0s}).value_or("none")); }
};

TEST(LogPipe, SendsLevelAndText) {
  LogPipe pipe;
  const std::tuple<Level, std::string, std::string> rows[] = {
      {Level::Warn, "abc", "01000000616263ffffffffff"},
      {Level::Info, "", "02000000ffffffffffffffff"},
      {Level::Error, "ABCDEFGH", "000000004142434445464748"},
      {Level::Warn, "äöü€", "c3a4c3b6c3bce282ac0000000100000089000000f0ffffff"},
      {Level::Info, "0123456789", "303132333435363738390000020000008a000000f0ffffff"},
      {Level::Debug, "too much", test::to_hex("none")},
  };
  for (const auto& [level, message, hex] : rows) {
    pipe.write({level, "test", message, {}});
    EXPECT_EQ(test::to_hex(pipe.read()), hex) << message;
  }
}

TEST(LogPipe, DropsWhatIsTooLong) {
  LogPipe pipe;
  for (const std::size_t size : {65'524, 65'525, 4}) {
    pipe.write({Level::Info, "test", std::string(size, 'y'), {}});
  }
  EXPECT_EQ(pipe.read().size(), 65'536);
  EXPECT_EQ(pipe.read().size(), 12);
}

TEST(LogPipe, NeverWaits) {
  LogPipe pipe;
  for (int i = 0; i < 10'000; ++i) pipe.write({Level::Info, "test", "nobody listens", {}});
  while (pipe.read() != "none") {
  }
  pipe.write({Level::Info, "test", "again", {}});
  EXPECT_EQ(test::to_hex(pipe.read()), "02000000616761696effffff");
}

}  // namespace
}  // namespace helper
