// The program beside installed packages. Its clock runs fast, for it can wait for minutes.
#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include <fmt/format.h>

#include "bootkick/command.h"
#include "bootkick/report.h"
#include "platform/child.h"
#include "tests/cases.h"
#include "tests/eventually.h"
#include "tests/fast_clock.h"
#include "tests/machine.h"

namespace bootkick {
namespace {

using namespace std::chrono_literals;
namespace fs = std::filesystem;

constexpr std::string_view kApplication = "App_0123456789abc!App";

std::string full_name(std::string_view version) {
  return fmt::format("App_{}_x64__0123456789abc", version);
}

// Runs the finished program on a machine of its own. It is copied into that machine's bin, so that
// the log, which bootkick writes beside itself, lands there too. Tests install packages, start the
// copy, and then read the log and the arguments that the installed scripts wrote down.
class Bootkick : public testing::Test {
 protected:
  Bootkick() {
    fs::create_directory(machine_.folder() / "bin");
    fs::copy_file(test::finished("bootkick"), program_);
  }

  fs::path folder_of(std::string_view version) const {
    return machine_.folder() / "ProgramFiles/WindowsApps" / full_name(version);
  }
  /// Its programs write down their arguments. The system starts another than bootkick does.
  void install(std::string_view version, int exit_code = 0) {
    const auto add_program = [&](std::string_view name, int code) {
      // The script writes to another file and renames it, so that arguments_of, which waits for
      // the file to exist, can't read it half written.
      const std::string script = fmt::format(
          "#!/bin/sh\nprintf '[%s]' \"$@\" > \"$0.new\"; mv \"$0.new\" \"$0.arguments\"\nexit {}\n",
          code);
      fs::permissions(machine_.write(folder_of(version) / name, script), fs::perms::owner_all);
    };
    // Kestrix.exe is what bootkick looks for itself; Activated.exe is what the applications file
    // names. Which of them has its arguments written down tells who started it.
    add_program("Kestrix/Kestrix.exe", exit_code);
    add_program("Kestrix/Activated.exe", 0);
    machine_.write(folder_of(version) / "applications", "App Kestrix/Activated.exe\n");
  }
  void set_status(std::string_view version, std::string_view words) {
    machine_.write("packages/" + full_name(version), words);
  }
  void tell(std::string_view event) {
    std::ofstream(machine_.folder() / "packages/events", std::ios::app) << event << '\n';
  }

  platform::Child start(std::vector<std::string> arguments) {
    return start(program_, std::move(arguments));
  }
  platform::Child start(const fs::path& program, std::vector<std::string> arguments) {
    const test::FastClock clock(speed_, "@2025-03-07 09:05:02");
    return platform::Child::start({.program = program, .arguments = std::move(arguments)}).value();
  }
  /// The exit code.
  std::uint32_t run(std::vector<std::string> arguments) {
    return start(std::move(arguments)).wait({.time = 60s}).value();
  }
  /// The last line, without its time.
  std::string log() const {
    const std::string text = whole_log();
    const std::size_t begin = text.rfind("[2025-03-07 ");
    // "[2025-03-07 09:05:02] " is 22 characters long. A log without a dated line comes back whole.
    return begin == text.npos ? text : text.substr(begin + 22);
  }
  std::string whole_log() const {
    return test::content_of(machine_.folder() / "bin/Kestrix.Bootkick.log");
  }
  std::string arguments_of(const fs::path& program) const {
    const fs::path file = program.native() + ".arguments";
    // The script may still run when bootkick has ended, so its file is waited for.
    EXPECT_TRUE(test::eventually([&] { return exists(file); }));
    return test::content_of(file);
  }

  test::Machine machine_;
  fs::path program_ = machine_.folder() / "bin/bootkick";
  int speed_ = 500;
};

// ActivationResult() is a success, and std::unexpected(0) a failure with the code 0, which must
// not pass for success. The last row is a launch that was never tried, because the parent did not
// end in time.
TEST(Summary, TellsTheLastAttemptTheFirstAndTheWait) {
  const std::string program = "D:\\Apps\\Kestrix\\Kestrix.exe";
  const Attempt activated = {.exe = {}, .activation = ActivationResult(), .resolved = {}};
  const Attempt no_object = {.exe = {}, .activation = std::unexpected(0), .resolved = {}};
  const std::pair<std::string, const char*> rows[] = {
      {summary({.last = {Launched(), {}, program}, .first = {}, .attempts = 1}, {}),
       R"(outcome=launched exe=launched activation=skipped resolved=D:\Apps\Kestrix\Kestrix.exe attempts=1)"},
      {summary({.last = activated,
                .first = {{DiedEarly(3), std::unexpected(0x80004005), program}},
                .attempts = 3},
               {}),
       "outcome=launched exe=skipped activation=ok resolved=none attempts=3 "
       "first_exe=died-early(exit=0x00000003) first_activation=failed(0x80004005) "
       R"(first_resolved=D:\Apps\Kestrix\Kestrix.exe)"},
      {summary(
           {.last = no_object, .first = {{NotResolved(), std::unexpected(0), {}}}, .attempts = 100},
           {}),
       "outcome=failed exe=skipped activation=failed(0x00000000) resolved=none attempts=100 "
       "first_exe=not-resolved first_activation=failed(0x00000000) first_resolved=none"},
      {summary({}, WaitReport{ParentOutcome::Timeout, {}}),
       "outcome=failed exe=skipped activation=skipped resolved=none attempts=0 "
       "mode=wait-for-package-update parent=timeout deployment=skipped"},
  };
  for (const auto& [line, expected] : rows) EXPECT_EQ(line, expected);
}

// The lambda gives the application's id or "none". A first word that is no id is dropped and the
// next is taken as it stands, so "unchecked" passes. 4294967296 is one more than 32 bits hold. One
// plus sign before the number is let through, two are not.
TEST(CommandLine, NeedsAnApplication) {
  const std::string id(kApplication);
  const auto application = [](std::vector<std::string> words) {
    const auto command = read_command(words);
    return command ? command->application : "none";
  };
  EXPECT_EQ(application({}), "none");
  EXPECT_EQ(application({id}), id);
  EXPECT_EQ(application({"word"}), "none");
  EXPECT_EQ(application({"word", "unchecked"}), "unchecked");
  for (const char* parent : {"-1", "4294967296", "12a", "", "+", "++1"}) {
    EXPECT_EQ(application({"--wait-for-package-update", "P", parent, id}), "none") << parent;
  }
  EXPECT_EQ(application({"--wait-for-package-update", "P", "+42", id}), id);
  EXPECT_EQ(application({"--wait-for-package-update", "P", "42"}), "none");
}

TEST_F(Bootkick, StartsTheNewestPackageThatHoldsTheLauncher) {
  install("1.9.0.0");
  install("1.10.0.0");
  // The highest version has a folder but no launcher, so it must be passed over. Of the others
  // 1.10 is newer than 1.9, though as text it would sort before it.
  fs::create_directories(folder_of("2.0.0.0"));
  EXPECT_EQ(run({"ignored-word", std::string(kApplication), "a b", "", "c\"d", "C:\\my dir\\"}), 0);
  const fs::path program = folder_of("1.10.0.0") / "Kestrix/Kestrix.exe";
  EXPECT_EQ(arguments_of(program), "[a b][][c\"d][C:\\my dir\\]");
  EXPECT_EQ(
      log(),
      fmt::format("outcome=launched exe=launched activation=skipped resolved={} attempts=1\r\n",
                  program.native()));
}

TEST_F(Bootkick, AsksTheSystemWhenTheLauncherDies) {
  // At 500 times the speed those five seconds would last 10 milliseconds, in which a script may
  // not have ended.
  speed_ = 1;  // five seconds to die in
  install("1.0.0.0", 3);
  EXPECT_EQ(run({std::string(kApplication), "a b", "c\"d"}), 0);
  // The words are handed over joined by blanks, as a b c"d, and are split anew: two become three,
  // and the quote is lost.
  EXPECT_EQ(arguments_of(folder_of("1.0.0.0") / "Kestrix/Activated.exe"), "[a][b][cd]");
  EXPECT_TRUE(test::matches(
      "outcome=launched exe=died-early(exit=0x00000003) activation=ok resolved=* attempts=1\r\n",
      log()));
}

// With no package installed, 100 attempts fail. The program itself is looked for in the first
// alone, hence not-resolved there and skipped in the last.
TEST_F(Bootkick, GivesUpAfterFiveMinutes) {
  EXPECT_EQ(run({std::string(kApplication)}), 1);
  EXPECT_EQ(log(),
            "outcome=failed exe=skipped activation=failed(0x80070490) resolved=none attempts=100 "
            "first_exe=not-resolved first_activation=failed(0x80070490) first_resolved=none\r\n");
  // 99 pauses of 3 seconds are 297, which leads from 09:05:02 to 09:09:59; the time the attempts
  // themselves take, multiplied by 500, carries the clock past 09:10.
  EXPECT_TRUE(whole_log().starts_with("[2025-03-07 09:1"));
}

class AfterUpdate : public Bootkick {
 protected:
  AfterUpdate() {
    speed_ = 50;  // what a test does meanwhile takes time
    install("2.0.0.0");
    tell("progress 0x00000000 none none");
  }
  platform::Child start_waiting(pid_t parent) {
    return start({"--wait-for-package-update", full_name("2.0.0.0"), std::to_string(parent),
                  std::string(kApplication), "x"});
  }
  /// Until then it doesn't hear of events.
  static void wait_until_it_listens(const platform::Child& launcher) {
    // An open inotify descriptor shows as a link to anon_inode:inotify among the files of the
    // process. The error code keeps a process that is gone from causing an exception.
    const auto is_listening = [&] {
      std::error_code error;
      for (const auto& file :
           fs::directory_iterator(fmt::format("/proc/{}/fd", launcher.id()), error)) {
        if (fs::read_symlink(file, error) == "anon_inode:inotify") return true;
      }
      return false;
    };
    EXPECT_TRUE(test::eventually(is_listening));
  }
  static platform::Child start_parent() {
    return platform::Child::start({.program = "/bin/sleep", .arguments = {"100"}}).value();
  }
  std::string expect_launch(const platform::Child& launcher) {
    EXPECT_EQ(launcher.wait({.time = 60s}), 0);
    const std::string line = log();
    const std::string_view beginning =
        "outcome=launched exe=skipped activation=ok resolved=none attempts=1 "
        "mode=wait-for-package-update ";
    EXPECT_TRUE(line.starts_with(beginning)) << line;
    return line.substr(std::min(beginning.size(), line.size()));
  }
};

TEST_F(AfterUpdate, HearsOfTheUpdateWhileTheParentStillRuns) {
  const platform::Child parent = start_parent();
  const platform::Child launcher = start_waiting(parent.id());
  wait_until_it_listens(launcher);
  const std::string old_name = full_name("2.0.0.0"), new_name = full_name("2.1.0.0");
  // Progress is no end, and the failure comes from another source, so it is logged and the wait
  // goes on. The third event is the success that counts.
  tell(fmt::format("progress 0x00000000 {} {}", old_name, new_name));
  tell(fmt::format("done 0x80073cf3 Other {}", old_name));
  tell(fmt::format("done 0x00000000 {} {}", old_name, new_name));
  EXPECT_TRUE(test::eventually([&] { return !whole_log().empty(); }));
  EXPECT_EQ(
      log(),
      fmt::format(
          "[update] deployment-failed=0x80073cf3 source=Other target={}; continuing to wait\r\n",
          old_name));
  // The update is through, yet the launcher must not start while the parent runs.
  EXPECT_EQ(launcher.wait({.time = 200ms}), platform::failure(platform::kTimeout));
  parent.kill(0);
  EXPECT_EQ(expect_launch(launcher), "parent=exited deployment=completed signal=event\r\n");
}

TEST_F(AfterUpdate, WaitsForNobodyWhoCameLater) {
  install("2.1.0.0");
  // The shell becomes bootkick, which so is older than the process whose id it gets.
  const fs::path id = machine_.folder() / "id";
  // The words behind the script are $0 to $4: the file with the id, bootkick, the flag, the
  // package and the application. The loop turns until the file is there and holds a line.
  const platform::Child launcher = start(
      "/bin/sh", {"-c", "until read id < $0; do :; done; exec $1 $2 $3 $id $4", id, program_,
                  "--wait-for-package-update", full_name("2.0.0.0"), std::string(kApplication)});
  std::this_thread::sleep_for(20ms);  // starts are told apart by hundredths of a second
  const platform::Child stranger = start_parent();
  // The shell's read fails on a line that has no end, so without the newline the loop would go on.
  machine_.write("id", std::to_string(stranger.id()) + '\n');
  EXPECT_TRUE(expect_launch(launcher).starts_with("parent=already-gone "));
  stranger.kill(0);
}

TEST_F(AfterUpdate, FindsTheNewPackageWhenItIsReady) {
  set_status("2.1.0.0", "deploying");
  set_status("2.0.1.0", "servicing");
  for (const char* version : {"1.0.0.0", "2.0.1.0", "2.1.0.0"}) install(version);
  // 0x3FFFFF is 4194303, the top of Linux's range of process ids, so in practice no process has
  // it.
  const platform::Child launcher = start_waiting(0x3FFFFF);
  EXPECT_EQ(launcher.wait({.time = 100ms}), platform::failure(platform::kTimeout));
  fs::remove(machine_.folder() / "packages" / full_name("2.1.0.0"));
  EXPECT_EQ(expect_launch(launcher),
            "parent=already-gone deployment=completed signal=status "
            "package=App_2.1.0.0_x64__0123456789abc\r\n");
}

TEST_F(AfterUpdate, GoesOnWhenNobodyHoldsTheRegistrationUp) {
  set_status("2.0.0.0", "pending");
  const fs::path program = folder_of("2.0.0.0") / "sleep";
  fs::copy_file("/bin/sleep", program);
  const auto user = platform::Child::start({.program = program, .arguments = {"100"}}).value();
  const platform::Child launcher = start_waiting(0x3FFFFF);
  wait_until_it_listens(launcher);
  // The deployment fails for the package itself while its registration is pending. The launcher
  // still waits, until the program that runs from the package's folder is gone.
  tell(fmt::format("done 0x80073cf3 {} {}", full_name("2.0.0.0"), full_name("2.1.0.0")));
  EXPECT_EQ(launcher.wait({.time = 100ms}), platform::failure(platform::kTimeout));
  user.kill(0);
  EXPECT_EQ(expect_launch(launcher),
            "parent=already-gone deployment=pending signal=registration-pending\r\n");
}

TEST_F(AfterUpdate, StartsTheLauncherWhateverIsWrong) {
  install("2.1.0.0");
  const fs::path folder = folder_of("2.1.0.0");
  // Which tells its folder, if it leads a session of its own.
  machine_.write(folder / "Kestrix/Activated.exe",
                 "#!/bin/sh\n[ $(cut -d' ' -f6 /proc/$$/stat) = $$ ] && ln -s $PWD $0.folder\n");
  const fs::path told = folder / "Kestrix/Activated.exe.folder";
  // Nobody can listen to that, which is a line in the log before the start.
  fs::create_directories(machine_.folder() / "packages/events");
  const fs::path log = machine_.write("bin/Kestrix.Bootkick.log", std::string(600, ' '));
  // The log already holds 600 bytes, more than the one block of 512 that the first fault allows,
  // so appending fails. The second makes the log a pipe that nobody reads, where opening it to
  // write could block for ever.
  for (const char* fault : {"ulimit -f 1", "rm $0; mkfifo $0"}) {
    const fs::path gone = machine_.folder() / "gone";
    fs::create_directory(gone);
    // The shell becomes bootkick, which so is told to wait for itself.
    const std::string command =
        fmt::format("{}; cd $1; rmdir $1; exec $2 --wait-for-package-update $3 $$ $4", fault);
    const platform::Child launcher = start(
        "/bin/sh",
        {"-c", command, log, gone, program_, full_name("2.0.0.0"), std::string(kApplication)});
    ASSERT_EQ(launcher.wait({.time = 60s}), 0) << fault;
    EXPECT_TRUE(test::eventually([&] { return fs::is_symlink(told); })) << fault;
    EXPECT_EQ(fs::read_symlink(told), folder) << fault;
    // Otherwise the second round would find the link of the first.
    fs::remove(told);
  }
}

TEST_F(AfterUpdate, WaitsForNothingForEver) {
  speed_ = 500;
  EXPECT_EQ(expect_launch(start_waiting(0x3FFFFF)), "parent=already-gone deployment=timeout\r\n");
  const platform::Child parent = start_parent();
  // An update that never comes, as above, doesn't prevent the start, but a parent that never ends
  // does: main then skips launch, so there are no attempts and the exit code is 1.
  EXPECT_EQ(start_waiting(parent.id()).wait({.time = 60s}), 1);
  EXPECT_EQ(log(),
            "outcome=failed exe=skipped activation=skipped resolved=none attempts=0 "
            "mode=wait-for-package-update parent=timeout deployment=skipped\r\n");
  parent.kill(0);
}

}  // namespace
}  // namespace bootkick
