// A normal day, and the test to read first: the application is installed and started, uses every
// program here as launcher.js tells, is updated, and removed. Nothing of it stays behind.
#include <fmt/format.h>

#include "hostwarden/service/service_test.h"
#include "platform/child.h"
#include "tests/cases.h"
#include "tests/launcher.h"

namespace {

namespace fs = std::filesystem;

constexpr std::string_view kApplication = "Kestrix.Kestrix_m4tz7qv1bw9xh!App";
constexpr std::string_view kVersion = "Kestrix.Kestrix_2.18.0.0_x64__m4tz7qv1bw9xh";
constexpr std::string_view kNextVersion = test::Machine::kPackage;

/// The program of the system that knows who may use the camera.
constexpr std::string_view kCamsvc = R"(#!/bin/sh
cd $KESTRIX_MACHINE
case $1 in
  read) cat camera ;;
  change) echo $4 > new; mv new camera ;;
esac)";

class NormalDay : public hostwarden::ServiceTest {
 protected:
  NormalDay() {
    for (const char* document : {"letter.docx", "scan.jpg"}) {
      fs::create_directories(machine.folder() / "drives/C/documents");
      fs::copy(fs::path(DOCUMENTS_DIRECTORY) / document, machine.folder() / "drives/C/documents");
    }
    machine.write("camera", "1");
    fs::permissions(machine.write("System32/camsvc", kCamsvc), fs::perms::owner_all);
    // It can't run from a package that is to be replaced.
    fs::copy(test::finished("bootkick"), bootkick);
  }

  /// As the system does with what it got from the store.
  void install(std::string_view package) const {
    const fs::path folder = machine.package(package);
    machine.write(folder.parent_path() / "applications", "App Kestrix/Kestrix.exe\n");
    const std::pair<fs::path, const char*> programs[] = {
        {NODE, "Kestrix.exe"},
        {test::stand_in(), "Kestrix.UIAccess.exe"},
        {test::finished("numbrain.node"), "numbrain.node"},
        {test::finished("proctool.node"), "proctool.node"},
        {test::finished("docminer"), "Kestrix.Docminer.exe"},
        {test::finished("hostwarden"), "Kestrix.Hostwarden.exe"},
        {test::finished("tracetap"), "Kestrix.Tracetap.exe"},
        {test::finished("perfwatch"), "Kestrix.Perfwatch.exe"},
        {test::finished("sysknob"), "Kestrix.Sysknob.exe"},
    };
    for (const auto& [program, name] : programs) machine.install(program, folder / name);
  }

  /// What the launcher says of its day, in the end.
  std::string day(std::string_view package) const {
    std::string outcome;
    eventually([&] {
      std::ifstream file(machine.folder() / fmt::format("{}.txt", package));
      outcome.assign(std::istreambuf_iterator<char>(file), {});
      return !outcome.empty();
    });
    return outcome;
  }

  const fs::path bootkick = machine.folder() / "Kestrix.Bootkick.exe";
};

TEST_F(NormalDay, FromInstallationToRemoval) {
  install(kVersion);
  const test::Outcome initialized =
      test::run(machine.package(kVersion) / "Kestrix.Hostwarden.exe", {"initialize"});
  EXPECT_EQ(initialized.exit_code, 0) << initialized.errors;
  ASSERT_TRUE(becomes("Running"));
  const std::string application(kApplication);
  const auto start = platform::Child::start(
      {.program = bootkick, .arguments = {application, LAUNCHER, application}});
  EXPECT_EQ(day(kVersion), "well");

  // By now bootkick waits for the new version. The service takes its own part from there.
  const fs::path status = machine.write(fs::path("packages") / kNextVersion, "deploying");
  install(kNextVersion);
  ASSERT_TRUE(eventually([&] { return test::matches("*Launching*Starting service*", log()); }));
  ASSERT_TRUE(becomes("Running"));
  fs::remove_all(machine.package(kVersion).parent_path());
  fs::remove(status);
  EXPECT_EQ(day(kNextVersion), "well");

  fs::remove_all(machine.package(kNextVersion).parent_path());
  EXPECT_TRUE(becomes("1060"));
  EXPECT_EQ(test::run(test::finished("boot")).exit_code, 0);
  EXPECT_FALSE(fs::exists(folder));
}

}  // namespace
