#include "helper/staging_folder.h"

#include <gtest/gtest.h>

#include "tests/machine.h"

namespace helper {
namespace {

namespace fs = std::filesystem;

TEST(StagingFolder, LeavesNothing) {
  const test::Machine machine;
  const Staging staging = {"Test-", "make", "keep"};
  const std::string digits(32, 'a');
  const auto age = [&](const std::string& name, std::chrono::minutes age) {
    machine.write("ProgramFiles/" + name + "/trace/part", "of a user");
    const fs::path folder = machine.folder() / "ProgramFiles" / name;
    fs::last_write_time(folder, fs::file_time_type::clock::now() - age);
    return folder;
  };
  using std::chrono::minutes;
  const fs::path forgotten = age("Test-" + digits, minutes(61));
  const fs::path in_use = age("Test-" + std::string(32, 'b'), minutes(59));
  const fs::path others[] = {age("Test-" + digits + "0", minutes(61)),
                             age("Other-" + digits, minutes(61)),
                             age("Test-" + std::string(32, 'x'), minutes(61))};
  fs::path path;
  {
    const auto folder = StagingFolder::create(staging);
    ASSERT_TRUE(folder) << folder.error().on_one_line();
    path = folder->path();
    EXPECT_EQ(fs::status(path).permissions(), fs::perms::owner_all);
    fs::create_directories(path / "some/more");
  }
  EXPECT_FALSE(exists(path));
  EXPECT_FALSE(exists(forgotten));
  EXPECT_TRUE(exists(in_use));
  for (const fs::path& other : others) EXPECT_TRUE(exists(other)) << other;
}

}  // namespace
}  // namespace helper
