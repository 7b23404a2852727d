/*
 * Checks that opening a file doesn't get caught by what sits at its path: a named pipe is refused
 * without being opened at all, and a file under a lease fails the plain call at once but not the
 * patient one.
 */
#include "platform/files.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/inotify.h>
#include <sys/stat.h>

#include <thread>

#include "tests/machine.h"

namespace platform {
namespace {

TEST(Files, OnlyPlainFilesAreOpened) {
  const test::Machine machine;
  const std::filesystem::path pipe = machine.folder() / "pipe";
  ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
  // Who waits for a reader would write to us.
  const Descriptor watch(inotify_init1(IN_NONBLOCK));
  ASSERT_GE(inotify_add_watch(watch.number(), pipe.c_str(), IN_OPEN), 0);
  EXPECT_EQ(open_file(pipe).error().code, kAccessDenied);
  // The watch doesn't block, so a read with no event queued fails, which is the outcome wanted
  // here.
  char event[256];
  EXPECT_FALSE(read_some(watch, event, sizeof event)) << "it was opened";
}

TEST(Files, SomeReadersWaitForALease) {
  const test::Machine machine;
  const std::filesystem::path path = machine.write("a", "A");
  const Descriptor file(open(path.c_str(), O_RDWR | O_CLOEXEC));
  fcntl(file.number(), F_SETSIG, SIGURG);  // which says that somebody wants to read, and is ignored
  ASSERT_EQ(fcntl(file.number(), F_SETLEASE, F_WRLCK), 0);
  EXPECT_FALSE(open_file(path));
  // Declared after `file`, so it is joined before that descriptor closes.
  const std::jthread owner([&] {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    fcntl(file.number(), F_SETLEASE, F_UNLCK);
  });
  EXPECT_TRUE(open_file_patiently(path));
}

}  // namespace
}  // namespace platform
