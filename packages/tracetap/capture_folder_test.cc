/*
 * Runs `write_capture` as root for an invented user and checks whose the results are, which error
 * comes out and what is left behind. The cases share two parent folders, one owned by that user
 * and one by root, and one staged file that serves as the content of both copies. They depend on
 * running in one process: the last step shows that the process is root again after the calls
 * before it.
 */
#include "tracetap/capture_folder.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include "tests/machine.h"

namespace tracetap {
namespace {

namespace fs = std::filesystem;

// Takes root, since it gives a folder away with chown and then acts as another user.
TEST(CaptureFolder, IsTheUsersOwn) {
  if (geteuid() != 0) GTEST_SKIP() << "takes root";
  const test::Machine machine;
  // The user has to pass through this folder to reach the two below it.
  chmod(machine.folder().c_str(), 0755);
  const platform::Account user = {54'321, 54'322, {54'322}};
  const fs::path theirs = machine.folder() / "theirs", ours = machine.folder() / "ours";
  for (const fs::path& folder : {theirs, ours}) fs::create_directory(folder);
  ASSERT_EQ(chown(theirs.c_str(), user.user, user.group), 0);
  const fs::path staged = machine.write("staged", "content");
  // The user can't open this file, so the copies succeed just because the descriptors were opened
  // by root beforehand.
  chmod(staged.c_str(), 0600);
  const auto write = [&](const fs::path& folder, const char* second_name) {
    // Opened anew for each copy, so that both have a read position of their own, starting at 0.
    const auto open_staged = [&] { return platform::Descriptor(open(staged.c_str(), O_RDONLY)); };
    const CaptureFile files[] = {{"a", open_staged()}, {second_name, open_staged()}};
    const auto written = write_capture(files, folder, user);
    return written ? "" : written.error().on_one_line();
  };

  EXPECT_EQ(write(theirs / "capture", "b"), "");
  for (const char* name : {"capture", "capture/a", "capture/b"}) {
    struct stat status = {};
    stat((theirs / name).c_str(), &status);
    EXPECT_EQ(status.st_uid, user.user) << name;
  }
  // The 7 bytes of "content".
  EXPECT_EQ(file_size(theirs / "capture/b"), 7);

  // This fails on making the folder, before a file is copied, so the text begins with the deed.
  EXPECT_EQ(write(ours / "capture", "b"),
            "create capture directory as the host user: Access is denied. (0x80070005)");
  // A second file that can't be written takes the first with it.
  EXPECT_EQ(write(theirs / "half", "none/b"),
            "The system cannot find the file specified. (0x80070002)");
  EXPECT_FALSE(exists(theirs / "half"));
  rlimit before;
  getrlimit(RLIMIT_FSIZE, &before);
  // Lets 3 of the 7 bytes through. The hard limit stays as it was, so that the soft one can be
  // raised again.
  const rlimit little = {3, before.rlim_max};
  // The signal would end the process at the write beyond the limit; ignored, it leaves the write
  // to fail with an error.
  signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &little);
  const std::string full = write(theirs / "full", "b");
  // The limit holds for the whole process, so it goes back before anything else is written.
  setrlimit(RLIMIT_FSIZE, &before);
  EXPECT_EQ(full, "The file size exceeds the limit allowed and cannot be saved. (0x800700DF)");
  EXPECT_FALSE(exists(theirs / "full"));
  // What stands there already isn't written to.
  EXPECT_EQ(write(theirs / "twice", "a"),
            "Cannot create a file when that file already exists. (0x800700B7)");
  // Throws if the process still acted as the user, who was refused in this folder above.
  fs::create_directory(ours / "still root");
}

}  // namespace
}  // namespace tracetap
