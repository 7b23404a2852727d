/*
 * Runs both ends of message pipes, mostly within one process, and checks message borders, time
 * limits, what outlasts a closed end, and who may take a name. Where a single thread plays both
 * ends, it relies on the system to hold connections and messages until the other end asks for
 * them. Forked children play killed programs and other users.
 */
#include "platform/message_pipe.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include <thread>

#include "tests/machine.h"

namespace platform {
namespace {

using namespace std::chrono_literals;

constexpr Patience kSoon = {.time = 50ms};
constexpr Patience kLong = {.time = 10s};

struct Ends {
  MessagePipe server;
  MessagePipe client;
};
Ends connect_ends(MessagePipeServer& server) {
  // Connecting comes first and doesn't wait for `accept`: the connection stays in the server's
  // queue until the next line takes it.
  auto client = MessagePipe::connect("test").value();
  return {server.accept(kLong).value(), std::move(client)};
}

TEST(MessagePipe, KeepsMessagesApart) {
  const test::Machine machine;
  auto server = MessagePipeServer::create("test", PipeAccess::Owner, 4).value();
  auto [ours, theirs] = connect_ends(server);
  for (const char* message : {"one", "", "three"}) ASSERT_TRUE(theirs.write(message));
  EXPECT_EQ(ours.read(100, kLong), "one");
  EXPECT_EQ(ours.read(100, kLong), "");
  EXPECT_EQ(ours.read(100, kLong), "three");
  EXPECT_EQ(ours.read(100, kSoon), failure(kTimeout));
  EXPECT_EQ(ours.peer()->pid, getpid());

  ASSERT_TRUE(theirs.write("too long"));
  ASSERT_TRUE(theirs.write("short"));
  EXPECT_EQ(ours.read(5, kLong), failure(kMoreData));
  EXPECT_EQ(ours.read(5, kLong), "short");
}

TEST(MessagePipe, TakesMoreMessagesThanItHolds) {
  const test::Machine machine;
  auto server = MessagePipeServer::create("test", PipeAccess::Owner, 4).value();
  auto [ours, theirs] = connect_ends(server);
  std::vector<std::string> messages;
  // Lengths vary from 1 to 303 bytes, so the reader's limit of 1000 is never met. There are far
  // more messages than the 64 that `write_all` passes on at once.
  for (int i = 0; i < 5000; ++i) messages.push_back(std::to_string(i) + std::string(i % 300, ' '));
  // Needs a thread of its own, since the writer has to wait for the reader once the socket is
  // full.
  const std::jthread writer([&] { EXPECT_TRUE(ours.write_all(messages, kLong)); });
  for (const std::string& message : messages) ASSERT_EQ(theirs.read(1000, kLong), message);
}

TEST(MessagePipe, DeliversWhatWasWrittenBeforeTheEnd) {
  const test::Machine machine;
  auto server = MessagePipeServer::create("test", PipeAccess::Owner, 4).value();
  auto ends = std::make_optional(connect_ends(server));
  // The empty message comes first to show that the server's destructor doesn't take it for the end
  // and stop before the second one.
  ASSERT_TRUE(ends->client.write("") && ends->client.write("never read"));
  ASSERT_TRUE(ends->server.write("last words"));
  // Moved out so that the reset closes the server's end alone.
  MessagePipe client = std::move(ends->client);
  ends.reset();
  EXPECT_EQ(client.read(100, kLong), "last words");
  EXPECT_EQ(client.read(100, kLong), failure(kBrokenPipe));
  EXPECT_EQ(client.write("too late"), failure(kNoData));
}

TEST(MessagePipe, WaitsNoLongerThanAllowed) {
  const test::Machine machine;
  auto server = MessagePipeServer::create("test", PipeAccess::Owner, 4).value();
  EXPECT_EQ(server.accept(kSoon).error().code, kTimeout);
  auto [ours, theirs] = connect_ends(server);

  Event stop;
  std::jthread stopper([&] {
    std::this_thread::sleep_for(20ms);
    stop.set();
  });
  // There is no time limit here, so only the event can end the wait.
  EXPECT_EQ(ours.read(100, {.stop = &stop}), failure(kAborted));

  // A peer that doesn't read.
  Result<void> written;
  while (written) written = ours.write(std::string(10'000, 'x'), kSoon);
  EXPECT_EQ(written, failure(kTimeout));
}

TEST(MessagePipeServer, OwnsItsName) {
  const test::Machine machine;
  EXPECT_EQ(MessagePipe::connect("test").error().code, kFileNotFound);
  {
    // Even a backlog of 0 lets one client wait, so the second is the one refused.
    auto server = MessagePipeServer::create("test", PipeAccess::Owner, 0).value();
    EXPECT_EQ(MessagePipeServer::create("test", PipeAccess::Owner, 0).error().code, kAccessDenied);
    const auto waiting = MessagePipe::connect("test");
    EXPECT_EQ(MessagePipe::connect("test").error().code, kPipeBusy);
    // A server whose queue is full is still alive, and must not be mistaken for the remains of a
    // killed one.
    EXPECT_EQ(MessagePipeServer::create("test", PipeAccess::Owner, 0).error().code, kAccessDenied);
  }
  EXPECT_FALSE(exists(machine.folder() / "pipes/test"));

  // What a killed program leaves gives way.
  const pid_t killed = fork();
  if (killed == 0) {
    const auto server = MessagePipeServer::create("test", PipeAccess::Owner, 0);
    // Skips the destructors, so the name stays behind as it would after a kill.
    _exit(server ? 0 : 1);
  }
  int status;
  waitpid(killed, &status, 0);
  ASSERT_EQ(status, 0);
  ASSERT_TRUE(exists(machine.folder() / "pipes/test"));
  EXPECT_TRUE(MessagePipeServer::create("test", PipeAccess::Owner, 0));
}

TEST(MessagePipeServer, KeepsStrangersOut) {
  if (geteuid() != 0) GTEST_SKIP() << "takes two users";
  const test::Machine machine;
  // Lets the other user reach the pipes; otherwise the folder itself would refuse it and the test
  // would prove nothing.
  chmod(machine.folder().c_str(), 0755);
  const auto start_stranger = [](auto action) {
    const pid_t stranger = fork();
    if (stranger != 0) return stranger;
    // The group goes first: once the user has changed, the process may no longer change its group.
    if (setgid(65534) != 0 || setuid(65534) != 0) _exit(100);
    _exit(static_cast<int>(action()));
  };
  const auto as_stranger = [&](auto action) {
    int status;
    waitpid(start_stranger(action), &status, 0);
    // An exit status keeps 8 bits, so an action has to return its result within 0 to 255.
    return static_cast<std::uint32_t>(WEXITSTATUS(status));
  };
  const auto connect = [] {
    const auto pipe = MessagePipe::connect("test");
    return pipe ? 0 : pipe.error().code;
  };
  const auto create = [] {
    const auto server = MessagePipeServer::create("test", PipeAccess::Owner, 4);
    // Holds the name until a signal ends the child; the code is returned only where the creation
    // failed.
    if (server) ::pause();
    return server.error().code;
  };
  {
    const auto server = MessagePipeServer::create("test", PipeAccess::Owner, 4);
    EXPECT_EQ(as_stranger(connect), kAccessDenied);
    EXPECT_EQ(as_stranger(create), kAccessDenied);
  }
  {
    const auto server = MessagePipeServer::create("test", PipeAccess::Everyone, 4);
    EXPECT_EQ(as_stranger(connect), 0);
  }
  // A stranger that was there first loses the name of a pipe for everyone.
  const pid_t squatter = start_stranger(create);
  while (!exists(machine.folder() / "pipes/test")) std::this_thread::sleep_for(1ms);
  // The stranger's server is still running here. A pipe for the owner alone doesn't push it aside,
  // but the one for everyone below does.
  EXPECT_EQ(MessagePipeServer::create("test", PipeAccess::Owner, 4).error().code, kAccessDenied);
  auto server = MessagePipeServer::create("test", PipeAccess::Everyone, 4);
  ASSERT_TRUE(server);
  // The peer's process id shows that the name now leads to this process and not to the stranger.
  EXPECT_EQ(MessagePipe::connect("test")->peer()->pid, getpid());
  kill(squatter, SIGKILL);
  waitpid(squatter, nullptr, 0);

  // So does one that put a folder there, which can't simply be deleted.
  const auto pipes = machine.folder() / "pipes";
  // Negated because an exit status of 0 stands for success. The inner folder keeps the outer one
  // from being empty.
  EXPECT_EQ(as_stranger([&] { return !create_directories(pipes / "blocked/inside"); }), 0u);
  EXPECT_TRUE(MessagePipeServer::create("blocked", PipeAccess::Everyone, 4));
}

}  // namespace
}  // namespace platform
