/*
 * Runs real programs as services on a machine of the test's own and watches them through
 * `query_service`. The programs never report a state themselves, which shows what becomes of a
 * service that doesn't. Starting and stopping don't wait, so tests that need the end ask again
 * every millisecond.
 */
#include "platform/services.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include "tests/machine.h"

namespace platform {
namespace {

TEST(Services, StopWhenTheyHaveEnded) {
  const test::Machine machine;
  create_service("deaf", {.image_path = "/bin/sleep 100"}).value();
  start_service("deaf").value();
  stop_service("deaf").value();
  EXPECT_EQ(query_service("deaf")->state, ServiceState::Stopping);
  // The process still runs, so the deleted service keeps its name occupied and creating it anew
  // fails.
  delete_service("deaf").value();
  EXPECT_EQ(create_service("deaf", {}).error().code, kServiceMarkedForDelete);

  create_service("silent", {.image_path = "/bin/true"}).value();
  start_service("silent").value();
  while (query_service("silent")->state != ServiceState::Stopped) usleep(1'000);
  // `/bin/true` ends with 0, but a service that goes without having reported anything counts as
  // aborted.
  EXPECT_EQ(query_service("silent")->exit_code, kProcessAborted);
}

TEST(Services, WorkInTheRootFolderOfTheSameMachine) {
  const test::Machine machine;
  create_service("lost", {.image_path = "/bin/sh -c \"pwd > $KESTRIX_MACHINE/place\""}).value();
  const auto folder = std::filesystem::current_path();
  std::filesystem::current_path(machine.folder().parent_path());
  // The folder's path is now relative, while the service runs in `/`. Its file lands in the right
  // place if it gets an absolute path.
  setenv("KESTRIX_MACHINE", machine.folder().filename().c_str(), 1);
  start_service("lost").value();
  while (query_service("lost")->state != ServiceState::Stopped) usleep(1'000);
  std::filesystem::current_path(folder);
  EXPECT_EQ(test::content_of(machine.folder() / "place"), "/\n");
}

TEST(Services, AreThereForOtherUsersWhileTheyChange) {
  if (geteuid() != 0) GTEST_SKIP() << "takes two users";
  const test::Machine machine;
  chmod(machine.folder().c_str(), 0755);
  const ServiceRecord record = {.image_path = "/bin/true"};
  create_service("test", record).value();
  const pid_t other = fork();
  if (other == 0) {
    // The group goes first: without root's rights it could no longer be changed.
    if (setgid(65'534) != 0 || setuid(65'534) != 0) _exit(1);
    for (int i = 0; i < 2'000; ++i) {
      if (!query_service("test")) _exit(2);
    }
    _exit(0);
  }
  int status;
  while (waitpid(other, &status, WNOHANG) == 0) {
    change_service("test", record).value();
    (void)start_service("test");  // it may still run
  }
  EXPECT_EQ(status, 0);
}

}  // namespace
}  // namespace platform
