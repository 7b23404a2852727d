#include "platform/accounts.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include <future>

#include "platform/child.h"
#include "tests/machine.h"

namespace platform {
namespace {

/// Somebody whom the machine doesn't know, with the right to administer it.
const Account kStranger = {54'321, 54'322, {54'322, 27}};

TEST(Account, TellsWhoMayAdministerTheMachine) {
  EXPECT_TRUE(Account::of(0).is_elevated());
  EXPECT_FALSE(Account::of(65'534).is_elevated());
  EXPECT_TRUE(kStranger.is_elevated());
  EXPECT_EQ(Account::of(0).sid(), "S-1-5-18");
  EXPECT_EQ(kStranger.sid(), "S-1-5-21-1-2-3-54321");
  EXPECT_EQ(kStranger.environment().size(), 1u) << "or it would get ours";
}

TEST(Account, IsFoundByProcessAndSession) {
  const auto start = [](const Account* account) {
    return Child::start({.program = "/bin/sleep",
                         .arguments = {"100"},
                         .account = account,
                         .new_session = true})
        .value();
  };
  const Child child = start(geteuid() == 0 ? &kStranger : nullptr);
  const uid_t user = geteuid() == 0 ? kStranger.user : geteuid();
  const Process process = Process::open(child.id()).value();
  EXPECT_EQ(account_of(process)->user, user);
  EXPECT_EQ(session_of(process), child.id());
  EXPECT_EQ(account_of_session(child.id(), user)->user, user);
  EXPECT_EQ(account_of_session(child.id(), user + 1).error().code, 1008);
  child.kill(1);
  ASSERT_TRUE(child.wait());
  EXPECT_EQ(account_of(process).error().code, kInvalidParameter);
  EXPECT_FALSE(session_of(process));
  EXPECT_EQ(account_of_session(child.id(), user)->user, user);
}

TEST(Account, GivesItsRightsToAChildAndNotToUs) {
  if (geteuid() != 0) GTEST_SKIP() << "takes root";
  const test::Machine machine;
  chmod(machine.folder().c_str(), 0777);
  const Descriptor shell(open("/bin/sh", O_RDONLY | O_CLOEXEC));
  const std::string script = "cd " + machine.folder().native() +
                             " && id -u > out && id -G >> out && ls /proc/$$/fd >> out";
  const auto child = Child::start(
      {.program = "/bin/sh", .image = &shell, .arguments = {"-c", script}, .account = &kStranger});
  ASSERT_TRUE(child);
  EXPECT_EQ(child->wait(), 0);
  const std::string text = test::content_of(machine.folder() / "out");
  EXPECT_TRUE(text.starts_with("54321\n54322 27\n0\n1\n")) << text;
  EXPECT_EQ(geteuid(), 0);

  chmod(machine.folder().c_str(), 0700);
  const auto intruder =
      Child::start({.program = "/bin/true", .folder = machine.folder(), .account = &kStranger});
  ASSERT_FALSE(intruder);
  EXPECT_EQ(intruder.error().code, kAccessDenied);
}

TEST(Account, CannotEndWhoeverStartsItsPrograms) {
  if (geteuid() != 0) GTEST_SKIP() << "takes two users";
  const pid_t service = fork();
  if (service == 0) {
    for (int i = 0; i < 300; ++i) {
      const auto child = Child::start({.program = "/bin/true", .account = &kStranger});
      if (child) (void)child->wait();
    }
    _exit(0);
  }
  const pid_t attacker = fork();
  if (attacker == 0) {
    if (setgid(kStranger.group) != 0 || setuid(kStranger.user) != 0) _exit(1);
    // The ids of the service's next threads are near.
    for (int id = 0;; id = (id + 1) % 20'000) tgkill(service, service + id, SIGKILL);
  }
  int status;
  waitpid(service, &status, 0);
  EXPECT_TRUE(WIFEXITED(status));
  kill(attacker, SIGKILL);
  waitpid(attacker, nullptr, 0);
}

TEST(Account, CannotHoldUpWhoeverStartsItsPrograms) {
  if (geteuid() != 0) GTEST_SKIP() << "takes two users";
  const Account user = {54'399, 54'399, {54'399}};
  const pid_t attacker = fork();
  if (attacker == 0) {
    if (setgid(user.group) != 0 || setuid(user.user) != 0) _exit(1);
    while (true) kill(-1, SIGSTOP);
  }
  // Until one is stopped before its program begins.
  using Clock = std::chrono::steady_clock;
  auto time = Clock::duration::zero();
  for (int i = 0; i < 5'000 && time < std::chrono::seconds(2); ++i) {
    const auto before = Clock::now();
    (void)ChildProcess::start({.program = "/bin/true", .account = &user});
    time = Clock::now() - before;
  }
  EXPECT_LT(time, std::chrono::minutes(1));
  kill(attacker, SIGKILL);
  waitpid(attacker, nullptr, 0);
}

TEST(ActingAs, ChangesWhoseFilesOneThreadMakes) {
  if (geteuid() != 0) GTEST_SKIP() << "takes root";
  const test::Machine machine;
  chmod(machine.folder().c_str(), 0777);
  const auto owner_of_new = [&](const char* name) {
    struct stat status;
    const auto path = machine.write(name, "");
    return stat(path.c_str(), &status) == 0 ? static_cast<int>(status.st_uid) : -1;
  };
  const auto secret = machine.write("secret", "");
  chmod(secret.c_str(), 0600);
  std::promise<void> acts;
  auto ours = std::async(std::launch::async, [&] {
    acts.get_future().wait();
    return owner_of_new("ours");
  });
  {
    const auto acting = ActingAs::begin(kStranger);
    ASSERT_TRUE(acting);
    EXPECT_EQ(owner_of_new("theirs"), 54'321);
    EXPECT_EQ(getgroups(0, nullptr), 2) << "none of ours";
    EXPECT_FALSE(Descriptor(open(secret.c_str(), O_RDONLY)));
    acts.set_value();
    EXPECT_EQ(ours.get(), 0);
  }
  EXPECT_EQ(owner_of_new("ours again"), 0);
  EXPECT_TRUE(Descriptor(open(secret.c_str(), O_RDONLY)));
}

TEST(ActingAs, IsForRootAlone) {
  const pid_t stranger = fork();
  if (stranger == 0) {
    if (geteuid() == 0 && setuid(65'534) != 0) _exit(1);
    const auto acting = ActingAs::begin(kStranger);
    _exit(static_cast<int>(acting ? 0 : acting.error().code));
  }
  int status;
  waitpid(stranger, &status, 0);
  ASSERT_TRUE(WIFEXITED(status));
  EXPECT_EQ(WEXITSTATUS(status), kAccessDenied);
}

}  // namespace
}  // namespace platform
