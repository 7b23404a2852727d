#include "hostwarden/control/launch.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <fstream>

#include <fmt/format.h>

#include "hostwarden/control/helper_arguments.h"
#include "log/event.h"
#include "platform/accounts.h"
#include "platform/files.h"
#include "tests/cases.h"
#include "tests/eventually.h"
#include "tests/launcher.h"
#include "tests/machine.h"

namespace hostwarden {
namespace {

namespace fs = std::filesystem;
using enum HelperKind;
using platform::MessagePipeServer, platform::PipeAccess;

TEST(HelperArguments, OfTheUiAccessHelperFollowItsRules) {
  for (const auto& row : test::read_cases("hostwarden/ui_access_arguments.jsonl")) {
    const std::vector<std::string> arguments = row["arguments"];
    const auto result = helper_arguments({UiAccessHelper, arguments}, 4242);
    const std::string error = row.value("error", "");
    if (error.empty()) {
      EXPECT_EQ(result, arguments) << row;
    } else {
      EXPECT_EQ(result.error(), "invalid UI Access helper arguments: " + error) << row;
    }
  }
}

/// What a process was started with, without the program's own name. It takes a moment to appear.
std::vector<std::string> arguments_of(std::uint32_t process) {
  std::vector<std::string> arguments;
  while (arguments.empty()) {
    std::ifstream file(fmt::format("/proc/{}/cmdline", process));
    if (!file) return {"no such process"};
    for (std::string argument; std::getline(file, argument, '\0');) arguments.push_back(argument);
  }
  arguments.erase(arguments.begin());
  return arguments;
}

fs::path image_of(std::uint32_t process) {
  return fs::read_symlink(fmt::format("/proc/{}/exe", process));
}

class Launching : public testing::Test {
 protected:
  Launching() {
    for (const char* name : {"Kestrix.UIAccess.exe", "Kestrix.Tracetap.exe",
                             "Kestrix.Perfwatch.exe", "Kestrix.Sysknob.exe"}) {
      machine_.install(test::stand_in(), package_ / name);
    }
    machine_.install(test::finished("hostwarden"), package_ / "Kestrix.Hostwarden.exe");
    machine_.install(test::stand_in(), package_ / "Kestrix.exe");
    machine_.install(test::stand_in(), package_ / "node.exe");
  }

  /// What a program gets that asks for a helper.
  ControlReply ask(const test::Launcher& launcher, const Launch& request) {
    const auto theirs = launcher.connect("test").value();
    return launch(request, server_.accept().value(), stop_);
  }
  ControlReply ask(std::string_view program, const Launch& request) {
    return ask(test::Launcher(package_ / program), request);
  }
  std::string refusal(const Launch& request) {
    const ControlReply reply = ask("Kestrix.exe", request);
    const auto* const failed = std::get_if<Failed>(&reply);
    return failed ? fmt::format("{} {}", static_cast<int>(failed->kind), failed->detail) : "none";
  }

  test::Machine machine_;
  fs::path package_ = machine_.package();
  platform::Event stop_;
  MessagePipeServer server_ = MessagePipeServer::create("test", PipeAccess::Everyone, 4).value();
};

TEST_F(Launching, StartsEachHelperForItsClient) {
  const test::Launcher launcher(package_ / "Kestrix.exe");
  const std::string id = std::to_string(launcher.id());
  const struct {
    Launch request;
    std::string_view program;
    std::vector<std::string> arguments;
  } kCases[] = {
      {{Tracetap, {}}, "Kestrix.Tracetap.exe", {"--host-pid", id}},
      {{Perfwatch, {}}, "Kestrix.Perfwatch.exe", {"--host-pid", id}},
      {{Sysknob, {}}, "Kestrix.Sysknob.exe", {"--host-pid", id}},
      {{UiAccessHelper, {id, "1", "--sentry-x"}}, "Kestrix.UIAccess.exe", {id, "1", "--sentry-x"}},
  };
  for (const auto& [request, program, arguments] : kCases) {
    if (request.helper == UiAccessHelper && !platform::Account::of(geteuid()).is_elevated())
      continue;
    const ControlReply reply = ask(launcher, request);
    ASSERT_TRUE(std::holds_alternative<Launched>(reply)) << std::get<Failed>(reply).detail;
    const std::uint32_t process = std::get<Launched>(reply).process;
    EXPECT_EQ(image_of(process), package_ / program);
    EXPECT_EQ(arguments_of(process), arguments);
    test::end(static_cast<pid_t>(process));
  }
}

TEST_F(Launching, StartsOneScannerForAllClients) {
  const ControlReply first = ask("node.exe", {NtfsScanner, {"--anything"}});
  ASSERT_TRUE(std::holds_alternative<Launched>(first)) << std::get<Failed>(first).detail;
  const std::uint32_t scanner = std::get<Launched>(first).process;
  EXPECT_EQ(image_of(scanner), package_ / "Kestrix.Hostwarden.exe");
  EXPECT_EQ(arguments_of(scanner), std::vector<std::string>{"scan"});
  const ControlReply second = ask("Kestrix.exe", {NtfsScanner, {}});
  EXPECT_EQ(std::get<Launched>(second).process, 0);

  // It doesn't outlive its package for long.
  const auto old = platform::Process::open(static_cast<pid_t>(scanner)).value();
  fs::remove(package_ / "Kestrix.Hostwarden.exe");
  EXPECT_TRUE(old.wait({.time = std::chrono::seconds(10)}));
  machine_.install(test::finished("hostwarden"), package_ / "Kestrix.Hostwarden.exe");
  const ControlReply third = ask("Kestrix.exe", {NtfsScanner, {}});
  EXPECT_NE(std::get<Launched>(third).process, 0);
}

TEST_F(Launching, GivesAUserOnlySoManyHelpers) {
  const test::Launcher launcher(package_ / "Kestrix.exe");
  std::vector<pid_t> helpers;
  ControlReply reply = ask(launcher, {Tracetap, {}});
  for (; std::holds_alternative<Launched>(reply); reply = ask(launcher, {Tracetap, {}})) {
    helpers.push_back(static_cast<pid_t>(std::get<Launched>(reply).process));
  }
  EXPECT_EQ(helpers.size(), 32u);
  EXPECT_EQ(std::get<Failed>(reply).detail,
            "CreateProcessW failed for " + (package_ / "Kestrix.Tracetap.exe").native() +
                ": The system cannot start another process at this time. (0x80070059)");
  for (const pid_t helper : helpers) test::end(helper);
  EXPECT_TRUE(test::eventually([&] {
    return std::holds_alternative<Launched>(ask(launcher, {Tracetap, {}}));
  }));
}

TEST_F(Launching, TakesAHelperFromTheFolderAbove) {
  fs::remove(package_ / "Kestrix.Tracetap.exe");
  machine_.install(test::stand_in(), package_.parent_path() / "Kestrix.Tracetap.exe");
  const ControlReply reply = ask("Kestrix.exe", {Tracetap, {}});
  const std::uint32_t process = std::get<Launched>(reply).process;
  EXPECT_EQ(image_of(process), package_.parent_path() / "Kestrix.Tracetap.exe");
  test::end(static_cast<pid_t>(process));
}

TEST_F(Launching, TellsTheFirstReasonForARefusal) {
  const std::string folder = package_;
  const fs::path helper = package_ / "Kestrix.Sysknob.exe";
  const Launch request = {Sysknob, {}}, wrong = {Sysknob, {""}};

  EXPECT_EQ(refusal(wrong), "3 the sysknob helper takes no arguments");
  EXPECT_EQ(refusal({Tracetap, {"x"}}), "3 the tracetap takes no arguments");
  EXPECT_EQ(refusal({Perfwatch, {"x"}}), "3 the perfwatch takes no arguments");
  EXPECT_EQ(refusal({UiAccessHelper, {"1"}}),
            "3 invalid UI Access helper arguments: expected <pid> <hwnd>");

  fs::permissions(helper, fs::perms::owner_read);
  EXPECT_EQ(refusal(request), "4 CreateProcessW failed for " + folder +
                                  "/Kestrix.Sysknob.exe: Access is denied. (0x80070005)");
  machine_.sign(helper, {.expired = true});
  EXPECT_EQ(refusal(wrong), "2 target " + folder +
                                "/Kestrix.Sysknob.exe failed signature verification: "
                                "WinVerifyTrust failed with status 0x800b0101");
  fs::remove(helper);
  EXPECT_EQ(refusal(wrong), "1 target binary Kestrix.Sysknob.exe not found near caller: " + folder +
                                "/Kestrix.exe");
  machine_.sign(package_ / "Kestrix.exe", {.trusted = false});
  EXPECT_EQ(refusal(wrong), "2 caller " + folder +
                                "/Kestrix.exe is not a trusted Kestrix process: "
                                "WinVerifyTrust failed with status 0x800b0109");
}

TEST_F(Launching, NeedsAUserWhoMayAdministerTheMachine) {
  if (geteuid() != 0) GTEST_SKIP() << "takes two users";
  chmod(machine_.folder().c_str(), 0755);
  const auto nobody = platform::Account::of(65'534);
  const test::Launcher launcher(package_ / "Kestrix.exe", &nobody);
  const ControlReply reply = ask(launcher, {UiAccessHelper, {std::to_string(launcher.id()), "1"}});
  EXPECT_EQ(std::get<Failed>(reply).kind, SpawnError::NotElevatable);
  EXPECT_EQ(std::get<Failed>(reply).detail,
            "the console user has no elevated linked token (standard account, or UAC disabled)");

  // A user whom the machine doesn't know is in the group of his number, and 27 is `sudo`.
  const auto administrator = platform::Account::of(27);
  const test::Launcher theirs(package_ / "Kestrix.exe", &administrator);
  const ControlReply launched = ask(theirs, {UiAccessHelper, {std::to_string(theirs.id()), "1"}});
  ASSERT_TRUE(std::holds_alternative<Launched>(launched)) << std::get<Failed>(launched).detail;
  const auto helper = static_cast<pid_t>(std::get<Launched>(launched).process);
  EXPECT_EQ(platform::account_of(platform::Process::open(helper).value())->user, 27);
  EXPECT_EQ(arguments_of(static_cast<std::uint32_t>(helper)).size(), 2u);  // then both are there
  EXPECT_TRUE(
      platform::read_kernel_file(fmt::format("/proc/{}/environ", helper)).starts_with("PATH="));
  test::end(helper);
}

TEST_F(Launching, DoesNotTakeAStrangerForTheScanner) {
  // The test's own program isn't signed. What is started in the scanner's place never serves.
  auto pipe =
      MessagePipeServer::create("kestrix-ntfs-scanner-Production", PipeAccess::Everyone, 4).value();
  machine_.install(test::stand_in(), package_ / "Kestrix.Hostwarden.exe");
  const std::jthread stranger([&] {
    (void)pipe.accept();  // the look before the start
    (void)pipe.accept();  // and the first one after it, of many
    stop_.set();
  });
  const ControlReply reply = ask("Kestrix.exe", {NtfsScanner, {}});
  const std::uint32_t process = std::get<Launched>(reply).process;
  EXPECT_EQ(image_of(process), package_ / "Kestrix.Hostwarden.exe");
  test::end(static_cast<pid_t>(process));
}

TEST_F(Launching, TellsTheLog) {
  static std::string events;
  logging::set_sink([](const logging::Event& event) {
    events += event.message;
    for (const auto& [name, value] : event.fields) events += fmt::format(" {}={}", name, value);
  });
  const ControlReply reply = ask("Kestrix.exe", {Tracetap, {}});
  const std::uint32_t process = std::get<Launched>(reply).process;
  test::end(static_cast<pid_t>(process));
  EXPECT_EQ(std::exchange(events, ""),
            fmt::format("Launched elevated helper target=Tracetap pid={}", process));
  ask("Kestrix.exe", {Tracetap, {"x"}});
  EXPECT_EQ(
      std::exchange(events, ""),
      "Elevated launch failed code=InvalidArguments detail=\"the tracetap takes no arguments\"");
  logging::set_sink({});
}

TEST_F(Launching, ServesNobodyWhoHasGone) {
  auto launcher = std::make_optional<test::Launcher>(package_ / "Kestrix.exe");
  const auto theirs = launcher->connect("test").value();
  launcher.reset();
  const ControlReply reply = launch({Tracetap, {}}, server_.accept().value(), stop_);
  EXPECT_EQ(std::get<Failed>(reply).detail,
            "failed to resolve control-pipe caller: The parameter is incorrect. (0x80070057)");
}

}  // namespace
}  // namespace hostwarden
