#include "platform/process.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>

#include <fmt/format.h>

#include "platform/child.h"
#include "platform/files.h"
#include "platform/message_pipe.h"
#include "tests/launcher.h"
#include "tests/machine.h"

namespace platform {
namespace {

TEST(Process, MayGoWhileItIsLookedAt) {
  for (int i = 0; i < 200; ++i) {
    const Child child = Child::start({.program = "/bin/true"}).value();
    while (!read_kernel_file(fmt::format("/proc/{}/stat", child.id())).empty()) {
    }
  }
}

TEST(Process, IsHeldByItsId) {
  const Child child = Child::start({.program = "/bin/sleep", .arguments = {"100"}}).value();
  const auto process = Process::open(child.id()).value();
  EXPECT_FALSE(process.has_ended());
  EXPECT_EQ(image_of(process)->path, std::filesystem::canonical("/bin/sleep"));
  EXPECT_GE(process.start_time().value(), Process::open(getpid())->start_time().value());
  child.kill(1);
  EXPECT_TRUE(process.wait({.time = std::chrono::seconds(10)}));
  ASSERT_TRUE(child.wait());
  EXPECT_FALSE(image_of(process));
  EXPECT_EQ(Process::open(child.id()).error().code, kInvalidParameter);
}

TEST(Process, IsTheOneThatConnected) {
  if (!test::can_take_ids()) GTEST_SKIP() << "takes root and Linux 6.5";
  const test::Machine machine;
  auto server = MessagePipeServer::create("test", PipeAccess::Owner, 4).value();
  const auto theirs = MessagePipe::connect("test");
  EXPECT_EQ(Process::behind(server.accept()->descriptor())->id(), getpid());

  const pid_t gone = fork();
  if (gone == 0) _exit(MessagePipe::connect("test") ? 0 : 1);
  const auto held = Process::open(gone).value();
  waitpid(gone, nullptr, 0);
  const auto ours = server.accept();
  ASSERT_EQ(test::start_with_id(gone), gone);
  EXPECT_TRUE(Process::open(gone));
  EXPECT_EQ(Process::behind(ours->descriptor()).error().code, kInvalidParameter);
  EXPECT_EQ(image_of(held).error().code, kInvalidParameter);
  kill(gone, SIGKILL);
  waitpid(gone, nullptr, 0);
}

}  // namespace
}  // namespace platform
