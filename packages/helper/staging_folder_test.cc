#include "helper/staging_folder.h"

#include <gtest/gtest.h>

#include "platform/system_time.h"
#include "tests/machine.h"
#include "tests/run.h"

namespace helper {
namespace {

namespace fs = std::filesystem;

/// Writes into a new folder of the machine that nobody has touched for some time.
fs::path make_folder(const test::Machine& machine, const std::string& name,
                     std::chrono::nanoseconds age) {
  machine.write(name + "/trace/part", "of a user");
  const fs::path folder = machine.folder() / name;
  fs::last_write_time(folder, fs::file_time_type::clock::now() - age);
  return folder;
}

TEST(StagingFolder, LeavesNothing) {
  const test::Machine machine;
  const Staging staging = {"Test-", "make", "keep"};
  const std::string digits(32, 'a');
  const auto age = [&](const std::string& name, std::chrono::minutes age) {
    return make_folder(machine, "ProgramFiles/" + name, age);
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

TEST(StagingFolder, DoesNotOutliveTheMachinesRun) {
  const test::Machine machine;
  const std::chrono::minutes now(0), minute(1);
  const auto before = platform::BootClock::now().time_since_epoch() + minute;
  const std::string digits(32, 'a');
  const fs::path left[] = {make_folder(machine, "ProgramFiles/Kestrix-Trace-" + digits, before),
                           make_folder(machine, "traces/session", before),
                           make_folder(machine, "traces/.session", before)};
  const fs::path staying[] = {make_folder(machine, "ProgramFiles/Kestrix-Srum-" + digits, now),
                              make_folder(machine, "ProgramFiles/WindowsApps", before),
                              make_folder(machine, "traces/other", now)};
  EXPECT_EQ(test::run(test::finished("boot")).exit_code, 0);
  for (const fs::path& folder : left) EXPECT_FALSE(exists(folder)) << folder;
  for (const fs::path& folder : staying) EXPECT_TRUE(exists(folder)) << folder;
}

}  // namespace
}  // namespace helper
