#include <fmt/format.h>

#include "hostwarden/service/service_test.h"
#include "tests/fast_clock.h"

namespace hostwarden {
namespace {

namespace fs = std::filesystem;

class PackageWatcherTest : public ServiceTest {
 protected:
  PackageWatcherTest() { fs::create_directories(packages); }

  /// What the service logged since it began to watch, without the line about that.
  std::string events() const {
    const std::string text = log();
    return text.substr(text.find('\n', text.find("Watching WindowsApps")) + 1);
  }

  const fs::path packages = machine.folder() / "ProgramFiles/WindowsApps";
  const fs::path old_package = packages / "Kestrix.Kestrix_2.18.0.0_x64__m4tz7qv1bw9xh";
  const fs::path new_package = packages / test::Machine::kPackage;
};

TEST_F(PackageWatcherTest, GoesWithTheLastPackage) {
  fs::create_directory(old_package);
  fs::create_directory(packages / "Other.App_1.0.0.0_x64__c0ffee0000000");
  fs::create_directory_symlink("/tmp", packages / "Kestrix.Kestrix_1.0.0.0_x64__m4tz7qv1bw9xh");
  EXPECT_EQ(run("initialize"), 0);
  ASSERT_TRUE(logs("Watching WindowsApps"));

  // Nothing of this takes the application away.
  fs::rename(old_package, new_package);
  fs::create_directory(new_package / "inside");
  fs::create_directory(packages / "Deleted");
  fs::remove(packages / "Deleted");
  ASSERT_TRUE(logs("event=DELETE"));
  EXPECT_EQ(events(),
            "DEBUG hostwarden::service: WindowsApps event event=CREATE\n"
            "DEBUG hostwarden::service: WindowsApps event event=DELETE\n");

  fs::remove_all(new_package);
  EXPECT_TRUE(becomes("1060"));
  EXPECT_TRUE(
      logs("Last Kestrix package folder removed; uninstalling service and scheduling deletion "
           "deleted_folder="));

  // Until the machine starts again the program stays, and for good if the application comes back.
  EXPECT_TRUE(fs::exists(program));
  EXPECT_EQ(run("initialize"), 0);
  EXPECT_EQ(test::run(test::finished("boot")).exit_code, 0);
  EXPECT_TRUE(fs::exists(program));
}

TEST_F(PackageWatcherTest, StopsWhileItWaitsForFiles) {
  EXPECT_EQ(run("install"), 0);
  ASSERT_TRUE(logs("Watching WindowsApps"));
  fs::create_directory(new_package);
  ASSERT_TRUE(logs("delay_ms=1600"));
  const auto start = std::chrono::steady_clock::now();
  EXPECT_EQ(run("stop"), 0);
  EXPECT_TRUE(becomes("Stopped"));
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
}

TEST_F(PackageWatcherTest, WaitsForTheNewProgram) {
  const test::FastClock clock(200);
  EXPECT_EQ(run("install"), 0);
  ASSERT_TRUE(logs("Watching WindowsApps"));
  fs::create_directory(old_package);
  ASSERT_TRUE(logs(" WARN hostwarden::service: Expected Kestrix.Hostwarden.exe not found"));
  std::string expected = "DEBUG hostwarden::service: WindowsApps event event=CREATE\n";
  const std::string exe = (old_package / "Kestrix/Kestrix.Hostwarden.exe").native();
  for (int attempt = 0; attempt < 63; ++attempt) {
    constexpr int kDelays[] = {100, 200, 400, 800, 1600, 2000};
    expected += fmt::format(
        "DEBUG hostwarden::service: Retrying Kestrix.Hostwarden.exe availability exe=\"{}\" "
        "attempt={} delay_ms={}\n",
        exe, attempt, kDelays[std::min(attempt, 5)]);
  }
  expected += fmt::format(
      " WARN hostwarden::service: Expected Kestrix.Hostwarden.exe not found, not accessible, or "
      "not signed by Kestrix after all retries exe=\"{}\"\n",
      exe);
  EXPECT_EQ(events(), expected);
}

TEST_F(PackageWatcherTest, InstallsTheNewVersionOnceItIsWhole) {
  EXPECT_EQ(run("install"), 0);
  ASSERT_TRUE(logs("Watching WindowsApps"));
  const fs::path fresh = machine.package() / "Kestrix.Hostwarden.exe";
  machine.write(fresh, "no program");
  ASSERT_TRUE(logs("Kestrix.Hostwarden.exe is not yet a verified Kestrix image"));
  machine.sign(fresh);
  ASSERT_TRUE(logs(" WARN hostwarden::service: Failed to spawn hostwarden initialize error="));
  EXPECT_FALSE(fs::exists(program));

  machine.install(test::finished("hostwarden"), fresh);
  ASSERT_TRUE(logs("Starting service"));
  EXPECT_TRUE(becomes("Running"));
  EXPECT_TRUE(fs::exists(program));
}

TEST_F(PackageWatcherTest, InstallsWhatArrivedLast) {
  fs::create_directory(old_package);
  EXPECT_EQ(run("install"), 0);
  ASSERT_TRUE(logs("Watching WindowsApps"));
  fs::create_directory(new_package);
  ASSERT_TRUE(logs("delay_ms=400"));
  fs::remove(new_package);  // nobody waits for its program any more

  const fs::path fresh = machine.folder() / "fresh";
  fs::copy(test::finished("hostwarden"), fresh);
  std::string last = test::content_of(test::finished("hostwarden"));
  for (const char* version : {"2.18.3.0", "2.18.2.0"}) {
    last += version;
    std::ofstream(fresh, std::ios::app) << version;
    const auto package =
        machine.package(fmt::format("Kestrix.Kestrix_{}_x64__m4tz7qv1bw9xh", version));
    machine.install(fresh, package / "Kestrix.Hostwarden.exe");
  }
  EXPECT_TRUE(test::eventually([&] { return test::content_of(program) == last; }));
}

}  // namespace
}  // namespace hostwarden
