#include "platform/services.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include "tests/machine.h"

namespace platform {
namespace {

TEST(Services, AreThereForOtherUsersWhileTheyChange) {
  if (geteuid() != 0) GTEST_SKIP() << "takes two users";
  const test::Machine machine;
  chmod(machine.folder().c_str(), 0755);
  const ServiceRecord record = {.image_path = "/bin/true"};
  create_service("test", record).value();
  const pid_t other = fork();
  if (other == 0) {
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
