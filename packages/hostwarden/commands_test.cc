#include "hostwarden/commands.h"

#include <fcntl.h>
#include <gtest/gtest.h>

#include <fmt/format.h>

#include "hostwarden/usn_read.h"
#include "platform/child.h"
#include "platform/services.h"
#include "tests/cases.h"
#include "tests/machine.h"
#include "tests/run.h"

namespace hostwarden {
namespace {

TEST(Commands, ReadsTheOptionsOfUsnRead) {
  struct Row {
    std::vector<std::string> arguments;
    char drive = 'C';
    std::optional<std::int64_t> from = std::nullopt;
    bool watch = false;
  };
  const Row rows[] = {
      {{}},
      {{""}},
      {{"d:"}, 'D'},
      {{"D:", "--watch"}, 'D', std::nullopt, true},
      {{"c", "--from", "+15"}, 'C', 15},
      {{"C:", "--from", "0"}, 'C', 0},
      {{"C:", "--from"}},
      {{"C:", "--from", "-"}},
      {{"C:", "--from", "-5"}},
      {{"C:", "--from", "12x"}},
      {{"C:", "--from", "9223372036854775808"}},
      {{"C:", "--from", "5", "--from", "7"}, 'C', 7},
      {{"C:", "--from", "--watch"}},
      {{"C:", "--color", "--watch"}, 'C', std::nullopt, true},
  };
  for (const Row& row : rows) {
    const UsnReadOptions options = parse_usn_read_options(row.arguments);
    EXPECT_EQ(options.drive, row.drive) << testing::PrintToString(row.arguments);
    EXPECT_EQ(options.from_usn, row.from) << testing::PrintToString(row.arguments);
    EXPECT_EQ(options.watch, row.watch) << testing::PrintToString(row.arguments);
  }
}

TEST(Commands, AnswersOnTheRightStream) {
  const test::Machine machine;
  machine.write("volumes/D.type", "FAT32");
  machine.write("drives/D/a.txt", "");
  struct Row {
    std::vector<std::string> arguments;
    std::uint32_t exit_code;
    const char* output;
    const char* errors;
  };
  constexpr const char* kVersion = "Kestrix.Hostwarden 2.18.1.0 (Production, hostwarden 0.1.0)\n";
  constexpr const char* kNoService =
      "Error: Windows service error: IO error in winapi call\n\nCaused by:\n*(os error 1063)\n";
  const Row rows[] = {
      {{"version"}, 0, kVersion, ""},
      {{"-V"}, 0, kVersion, ""},
      {{"help"}, 0, "", "Usage: Kestrix.Hostwarden.exe <command> [options]\n\n*--watch\n\n"},
      {{}, 1, "", kNoService},
      {{""}, 1, "", kNoService},
      {{"SCAN"}, 1, "", kNoService},
      {{"status"}, 1, "", "Error: Windows service error: IO error in winapi call\n*1060)\n"},
      {{"usn-read", "d:"},
       1,
       "",
       "Error: Drive D: uses FAT32, but `usn-read` only supports NTFS volumes\n"},
  };
  for (const Row& row : rows) {
    const test::Outcome outcome = test::run(test::finished("hostwarden"), row.arguments);
    EXPECT_EQ(outcome.exit_code, row.exit_code) << testing::PrintToString(row.arguments);
    EXPECT_EQ(outcome.output, row.output);
    EXPECT_TRUE(test::matches(row.errors, outcome.errors)) << outcome.errors;
  }
}

// A full disk may take neither the answer, nor the log, nor what standard error says about it.
TEST(Commands, GoOnWhereNobodyCanBeTold) {
  const test::Machine machine;
  for (const char* name : {"a", "b"}) {
    ASSERT_TRUE(platform::create_service(
        name, {.image_path = "/missing", .start = platform::kAutomaticStart}));
  }
  for (const char* command : {"hostwarden version", "hostwarden status", "boot"}) {
    const std::string script =
        fmt::format("trap '' XFSZ; ulimit -f 0; cd \"{}\"; exec ./{} 2>/dev/full",
                    test::finished("").native(), command);
    EXPECT_EQ(test::run("/bin/sh", {"-c", script}).exit_code, 1) << command;
  }
}

// A file that is opened first would get the number of a closed stream.
TEST(Commands, KeepWhatIsMeantForPeopleOutOfTheLog) {
  const test::Machine machine;
  const std::string script =
      fmt::format("exec \"{}\" version <&- >&- 2>&-", test::finished("hostwarden").native());
  EXPECT_EQ(test::run("/bin/sh", {"-c", script}).exit_code, 1);
  const auto log = std::filesystem::directory_iterator(machine.folder() / "Kestrix/Logs")->path();
  EXPECT_FALSE(test::content_of(log).contains("Production"));
}

TEST(Commands, FailForAUserWithoutAHome) {
  if (geteuid() != 0) GTEST_SKIP() << "takes root";
  const platform::Account stranger = platform::Account::of(54'321);
  const platform::Descriptor program(open(test::finished("hostwarden").c_str(), O_RDONLY));
  const auto child = platform::Child::start({.program = "hostwarden",
                                             .image = &program,
                                             .arguments = {"status"},
                                             .environment = std::vector<std::string>(),
                                             .account = &stranger});
  EXPECT_EQ(child->wait(), 1u);
}

}  // namespace
}  // namespace hostwarden
