#include "platform/packages.h"

#include <gtest/gtest.h>

#include <fstream>

#include "tests/launcher.h"
#include "tests/machine.h"

namespace platform {
namespace {

using namespace std::chrono_literals;
namespace fs = std::filesystem;

constexpr std::string_view kFamily = "Kestrix.Kestrix_m4tz7qv1bw9xh";

std::string full_name(std::string_view version) {
  return "Kestrix.Kestrix_" + std::string(version) + "_x64__m4tz7qv1bw9xh";
}

TEST(PackageName, IsReadFromAFullName) {
  const auto name = PackageName::parse("A.B-1_2.18.1.65535_neutral_scale-100_m4tz7qv1bw9xh");
  ASSERT_TRUE(name);
  EXPECT_EQ(name->family(), "A.B-1_m4tz7qv1bw9xh");
  EXPECT_EQ(name->version, (std::array<std::uint16_t, 4>{2, 18, 1, 65535}));
  EXPECT_EQ(name->resource, "scale-100");
  for (const char* wrong : {"", "A.B_1.2.3_x64__m4tz7qv1bw9xh",
                            "A.B_1.2.3.65536_x64__m4tz7qv1bw9xh", "A.B_1.2.3.4_z80__m4tz7qv1bw9xh",
                            "A.B_1.2.3.4_x64__short", "A/B_1.2.3.4_x64__m4tz7qv1bw9xh"}) {
    EXPECT_FALSE(PackageName::parse(wrong)) << wrong;
  }
  EXPECT_EQ(ApplicationId::parse("Kestrix.Kestrix_m4tz7qv1bw9xh!App")->family, kFamily);
  for (const char* wrong : {"App", "Kestrix.Kestrix_m4tz7qv1bw9xh", "Kestrix_m4tz7qv1bw9xh!A!B",
                            "Kestrix.Kestrix_m4tz7qv1bw9xh!"}) {
    EXPECT_FALSE(ApplicationId::parse(wrong)) << wrong;
  }
}

TEST(Packages, AreActivatedInTheNewestVersionThatIsReady) {
  const test::Machine machine;
  for (const char* version : {"2.9.0.0", "2.10.0.0", "2.11.0.0"}) {
    const fs::path package = machine.package(full_name(version));
    machine.install(test::stand_in(), package / "Kestrix.exe");
    std::ofstream(package.parent_path() / "applications") << "App Kestrix/Kestrix.exe\n";
  }
  machine.write("packages/" + full_name("2.11.0.0"), "servicing pending");
  EXPECT_EQ(installed_packages("KESTRIX.Kestrix_m4tz7qv1bw9xh")->size(), 3u);
  EXPECT_TRUE(installed_packages("Other_m4tz7qv1bw9xh")->empty());
  EXPECT_TRUE(package_status(full_name("2.11.0.0"))->pending);

  const auto started = activate({std::string(kFamily), "app"}, "a \"b c\"");
  ASSERT_TRUE(started);
  const auto package = package_of(Process::open(*started).value());
  ASSERT_TRUE(package && *package);
  EXPECT_EQ((*package)->full_name, full_name("2.10.0.0"));
  EXPECT_EQ((*package)->folder, machine.package(full_name("2.10.0.0")).parent_path());
  test::end(*started);
  EXPECT_EQ(package_of(Process::open(getpid()).value()), std::nullopt);
  EXPECT_EQ(activate({std::string(kFamily), "Other"}, "").error().code, kNoSuchApplication);
}

TEST(Packages, StandWhereEitherVariableSays) {
  const test::Machine machine;
  const fs::path program = machine.write(machine.package() / "Kestrix.exe", "");
  setenv("ProgramW6432", machine.folder().c_str(), 1);
  setenv("ProgramFiles", (machine.folder() / "ProgramFiles").c_str(), 1);
  const auto package = package_of(program);
  unsetenv("ProgramW6432");
  unsetenv("ProgramFiles");
  ASSERT_TRUE(package);
  EXPECT_EQ(package->full_name, test::Machine::kPackage);
}

TEST(PackageEvents, TellWhatHappensFromNowOn) {
  const test::Machine machine;
  machine.write("packages/events", "done 0x00000000 old older\n");
  auto events = PackageEvents::open().value();
  EXPECT_EQ(events.next({.time = 10ms}).error().code, kTimeout);
  std::ofstream file(machine.folder() / "packages/events", std::ios::app);
  file << "progress 0x00000000 a b\nnonsense\ndone 0x80073CF6 a" << std::flush;
  EXPECT_FALSE(events.next({.time = 5s})->done);
  EXPECT_EQ(events.next({.time = 10ms}).error().code, kTimeout);
  file << " b\n" << std::flush;
  const auto event = events.next({.time = 5s});
  ASSERT_TRUE(event);
  EXPECT_TRUE(event->done);
  EXPECT_EQ(event->code, 0x80073CF6);
  EXPECT_EQ(event->source + event->target, "ab");
}

}  // namespace
}  // namespace platform
