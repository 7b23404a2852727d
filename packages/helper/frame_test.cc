// The frame of all helper programs, tried with the smallest of them.
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>

#include "platform/process.h"
#include "tests/eventually.h"
#include "tests/helper_host.h"
#include "tests/launcher.h"
#include "tests/machine.h"
#include "tests/run.h"

namespace helper {
namespace {

using namespace std::chrono_literals;
using platform::MessagePipeServer, platform::PipeAccess;

constexpr platform::Patience kLong = {.time = 30s};

test::Outcome run(std::vector<std::string> arguments) {
  return test::run(test::finished("sysknob"), std::move(arguments));
}

TEST(HelperFrame, NeedsTheLaunchersId) {
  const test::Machine machine;
  const std::string missing = "Error: Missing --host-pid\n";
  const std::string no_pipe =
      "Error: Windows error: The system cannot find the file specified. (0x80070002)\n";
  const std::pair<std::vector<std::string>, std::string> rows[] = {
      {{}, missing},
      {{"--host-pid"}, missing},
      {{"--host-pid", ""}, missing},
      {{"--host-pid", "-5"}, missing},
      {{"--host-pid", "12a"}, missing},
      {{"--host-pid", "++1"}, missing},
      {{"--host-pid", "4294967296"}, missing},
      {{"--host-pid", "x", "--host-pid", "1"}, missing},
      {{"--host-pid", "+1234"}, no_pipe},
      {{"junk", "--host-pid", "4294967295", "rest"}, no_pipe},
  };
  for (const auto& [arguments, errors] : rows) {
    const test::Outcome outcome = run(arguments);
    EXPECT_EQ(outcome.exit_code, 1);
    EXPECT_EQ(outcome.errors, errors) << testing::PrintToString(arguments);
  }
}

TEST(HelperFrame, ServesNobodyElse) {
  const test::Machine machine;
  const std::string us = std::to_string(getpid()), parent = std::to_string(getppid());
  const auto create = [](const std::string& name) {
    return MessagePipeServer::create(name, PipeAccess::Owner, 1).value();
  };
  const std::string stranger = "Error: the pipe server does not match the requesting host\n";
  {
    const auto requests = create("KestrixSysknobRPC." + parent);
    EXPECT_EQ(run({"--host-pid", parent}).errors, stranger);
  }
  // Somebody else was first to make the pipe that gets the log.
  const auto requests = create("KestrixSysknobRPC." + us);
  const std::string log_name = "KestrixSysknobRPCLog." + us;
  const pid_t other = fork();
  if (other == 0) {
    const auto log = create(log_name);
    pause();
  }
  EXPECT_TRUE(
      test::eventually([&] { return platform::MessagePipe::connect(log_name).has_value(); }));
  EXPECT_EQ(run({"--host-pid", us}).errors, stranger);
  kill(other, SIGKILL);
}

TEST(HelperFrame, TakesNobodyForALauncherThatHasEnded) {
  if (!test::can_take_ids()) GTEST_SKIP() << "takes root and Linux 6.5";
  const test::Machine machine;
  int test_runs[2];
  ASSERT_EQ(pipe(test_runs), 0);
  const pid_t launcher = fork();
  if (launcher == 0) {
    const std::string id = std::to_string(getpid());
    const auto requests =
        MessagePipeServer::create("KestrixSysknobRPC." + id, PipeAccess::Owner, 1);
    const auto log = MessagePipeServer::create("KestrixSysknobRPCLog." + id, PipeAccess::Owner, 1);
    if (fork() != 0) _exit(0);
    // Somebody else keeps the pipes open, but not for a helper that would wait for requests.
    alarm(20);
    close(test_runs[1]);
    char end;
    _exit(static_cast<int>(read(test_runs[0], &end, 1)));
  }
  waitpid(launcher, nullptr, 0);
  ASSERT_EQ(test::start_with_id(launcher), launcher);
  EXPECT_EQ(run({"--host-pid", std::to_string(launcher)}).errors,
            "Error: Windows error: The parameter is incorrect. (0x80070057)\n");
  kill(launcher, SIGKILL);
  waitpid(launcher, nullptr, 0);
  close(test_runs[1]);
}

TEST(HelperFrame, SkipsRequestsThatAreTooLong) {
  const test::Machine machine;
  test::HelperHost host("Sysknob");
  const std::string denial = "\x01" + std::string(23, '\0');
  // Its end would be a request of its own.
  host.send(std::string(65'536, '\0') + denial);
  host.ask(denial);
  EXPECT_EQ(host.close(), 0);
  host.expect_log({"info: System control initialized*",
                   "error: Error reading RPC request -> skipping request and waiting for the next "
                   "one: Windows error: More data is available. (0x800700EA)",
                   "warn: SetMicrophoneAccess(false) failed: *",
                   "info: Kestrix closed the RPC pipe, stopping"});
}

TEST(HelperFrame, EndsWhenItIsToldTo) {
  const test::Machine machine;
  test::HelperHost host("Sysknob");
  host.ask("\x01" + std::string(23, '\0'));  // now it waits for requests
  host.take_log();
  kill(host.helper(), SIGTERM);
  EXPECT_EQ(host.receive(), std::nullopt);
  host.expect_log({"info: Told to end, stopping"});
  EXPECT_EQ(host.close(), 0);
}

TEST(HelperFrame, EndsWithTheLauncher) {
  const test::Machine machine;
  int ends[2];
  ASSERT_EQ(pipe(ends), 0);
  const pid_t launcher = fork();
  if (launcher == 0) {
    test::HelperHost host("Sysknob");
    const pid_t helper = host.helper();
    if (write(ends[1], &helper, sizeof helper) < 0) _exit(1);
    pause();
  }
  pid_t id;
  ASSERT_EQ(read(ends[0], &id, sizeof id), sizeof id);
  const auto helper = platform::Process::open(id);
  kill(launcher, SIGKILL);
  EXPECT_TRUE(!helper || helper->wait(kLong));
}

}  // namespace
}  // namespace helper
