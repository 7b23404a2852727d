#include "platform/child.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>

#include <fmt/format.h>

namespace platform {
namespace {

using namespace std::chrono_literals;

constexpr Patience kLong = {.time = 10s};

/// What a shell with this script prints.
std::string output_of(Start start, std::string script) {
  int ends[2];
  if (pipe2(ends, O_CLOEXEC) != 0) return "no pipe";
  Descriptor reading(ends[0]), writing(ends[1]);
  start.program = "/bin/sh";
  start.arguments = {"-c", std::move(script)};
  start.descriptors = {-1, writing.number(), -1};
  const auto child = Child::start(start);
  writing = Descriptor();
  std::string output(10'000, '\0');
  std::size_t size = 0;
  while (const ssize_t count = read(ends[0], &output[size], output.size() - size)) size += count;
  output.resize(size);
  return child ? output : "not started";
}

TEST(Child, HasWhatItWasGivenAndNothingElse) {
  const Descriptor open_file(open("/dev/null", O_RDONLY));  // would be inherited
  const std::string look = fmt::format("[ -e /proc/$$/fd/{} ] && echo open", open_file.number());
  EXPECT_EQ(output_of({.environment = {{"A=1"}}, .folder = "/usr"}, "pwd; echo $A $HOME; " + look),
            "/usr\n1\n");

  signal(SIGPIPE, SIG_IGN);
  sigset_t blocked, before;
  sigfillset(&blocked);
  pthread_sigmask(SIG_BLOCK, &blocked, &before);
  for (const char* name : {"PIPE", "TERM"}) {
    EXPECT_EQ(output_of({}, fmt::format("kill -{} $$; echo survived", name)), "") << name;
  }
  pthread_sigmask(SIG_SETMASK, &before, nullptr);
  signal(SIGPIPE, SIG_DFL);
}

TEST(Child, TellsHowItEnded) {
  const auto start = [](std::string script) {
    return Child::start({.program = "/bin/sh", .arguments = {"-c", std::move(script)}}).value();
  };
  signal(SIGCHLD, SIG_IGN);  // as some programs leave it to those that they start
  EXPECT_EQ(start("exit 7").wait(kLong), 7);
  EXPECT_EQ(start("kill -TERM $$").wait(kLong), 143);
  const Child sleeper = start("exec sleep 100");
  EXPECT_EQ(sleeper.wait({.time = 20ms}), failure(kTimeout));
  sleeper.kill(1234567);
  EXPECT_EQ(sleeper.wait(kLong), 1234567);

  EXPECT_EQ(Child::start({.program = "/no/such/program"}).error().code, kFileNotFound);
  EXPECT_EQ(Child::start({.program = "/usr"}).error().code, kAccessDenied);
  EXPECT_EQ(waitpid(-1, nullptr, WNOHANG), -1) << "a child is left over";
}

TEST(Child, FailsWhileThereAreNoDescriptors) {
#ifdef __SANITIZE_ADDRESS__
  GTEST_SKIP() << "the sanitizers need descriptors themselves";
#endif
  rlimit before;
  getrlimit(RLIMIT_NOFILE, &before);
  rlimit limit = {0, before.rlim_max};
  std::uint32_t error = kTooManyOpenFiles;
  while (error == kTooManyOpenFiles) {
    ++limit.rlim_cur;
    setrlimit(RLIMIT_NOFILE, &limit);
    const auto child = Child::start({.program = "/bin/true"});
    error = child ? 0 : child.error().code;
  }
  setrlimit(RLIMIT_NOFILE, &before);
  EXPECT_EQ(error, 0);
}

TEST(Child, RunsTheFileThatWasOpened) {
  const Descriptor image(open("/bin/true", O_RDONLY | O_CLOEXEC));
  const auto child = Child::start({.program = "/bin/false", .image = &image}).value();
  EXPECT_EQ(child.wait(kLong), 0);
}

}  // namespace
}  // namespace platform
