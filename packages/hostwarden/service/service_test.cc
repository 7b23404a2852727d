/*
 * Runs the built program's commands on a test machine and watches the service through its state,
 * its log and its exit codes. One test follows a whole life from installation to removal; the
 * others make trouble, such as killed or failing updates, starts during an update, locks of
 * another user, a blocked folder and too few descriptors. Start and stop return before the service
 * has changed its state, so most steps are followed by a wait for the state that should come.
 */
#include "hostwarden/service/service_test.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include "platform/child.h"
#include "tests/cases.h"
#include "tests/fast_clock.h"
#include "tests/launcher.h"

namespace hostwarden {
namespace {

namespace fs = std::filesystem;

TEST_F(ServiceTest, LivesItsLife) {
  const fs::path package =
      machine.install(test::finished("hostwarden"), machine.package() / "Kestrix.Hostwarden.exe");
  machine.install(test::stand_in(), machine.package() / "Kestrix.Tracetap.exe");
  test::Launcher launcher(machine.install(test::stand_in(), machine.package() / "Kestrix.exe"));
  const auto ask = [&](const char* request) -> std::string {
    auto pipe = launcher.connect("kestrix-hostwarden-Production");
    if (!pipe || !pipe->write(test::from_hex(request))) return "nobody there";
    const auto reply = pipe->read(8192, {.time = std::chrono::seconds(10)});
    return reply ? test::to_hex(*reply) : "no reply";
  };
  // A ping is twelve zero bytes and its answer sixteen, which makes 32 digits in hex. The texts
  // that ask() returns on failure differ from it, so they count as no pong.
  const std::string pong(32, '0');
  const auto pings = [&] { return ask("000000000000000000000000") == pong; };

  EXPECT_EQ(test::run(package, {"initialize"}).exit_code, 0);
  EXPECT_TRUE(becomes("Running"));
  EXPECT_TRUE(eventually(pings));
  const std::string launched = test::from_hex(ask("02020000fcffffff00000000"));
  ASSERT_EQ(launched.size(), 16u);
  ASSERT_EQ(launched[0], 2);

  // The service stops although its helper runs on, and whoever starts it at once gets it back.
  EXPECT_EQ(run("stop"), 0);
  EXPECT_EQ(run("start"), 0);
  EXPECT_TRUE(becomes("Running"));
  EXPECT_TRUE(eventually(pings));
  // Starting a service that already runs counts as success.
  EXPECT_EQ(run("start"), 0);
  EXPECT_EQ(run("status"), 0);
  EXPECT_TRUE(log().contains(" INFO hostwarden: Service state state=Running\n"));
  // Bytes 4 to 7 of the reply hold the helper's process id. The helper has outlived the stop, so
  // the test has to end it itself.
  std::uint32_t helper;
  std::memcpy(&helper, &launched[4], sizeof helper);
  test::end(static_cast<pid_t>(helper));

  EXPECT_EQ(run("stop"), 0);
  EXPECT_TRUE(becomes("Stopped"));
  EXPECT_EQ(platform::query_service(kServiceName)->exit_code, 0);
  EXPECT_FALSE(pings());
  EXPECT_EQ(run("stop"), 0);
  // Two bad entries lie beside the good one: a file with a text where "deleted" is set, and a
  // folder with the name of an entry. The boot complains about the folder alone and exits with 1,
  // but still starts the service.
  machine.write("services/damaged.json",
                R"({"image_path": "/bin/true", "display_name": "", "description": "", "type": 16,
                    "start": 2, "error_control": 1, "account": "", "deleted": "no"})");
  fs::create_directory(machine.folder() / "services/folder.json");
  const test::Outcome boot = test::run(test::finished("boot"));
  EXPECT_EQ(boot.errors, "folder: Access is denied. (os error 5)\n");
  EXPECT_EQ(boot.exit_code, 1);
  EXPECT_TRUE(becomes("Running"));

  EXPECT_EQ(run("uninstall"), 0);
  // With no registration left, state() gives the error code of the query instead of a name.
  EXPECT_TRUE(becomes("1060"));
  EXPECT_EQ(run("uninstall"), 1);
  EXPECT_TRUE(fs::exists(program));
}

TEST_F(ServiceTest, IsMendedByTheNextCommand) {
  const auto initialize = [] {
    return platform::Child::start(
               {.program = test::finished("hostwarden"), .arguments = {"initialize"}})
        .value();
  };
  // The twelve runs are killed after 0, 8, 16 and so on up to 88 ms, so that the interruption hits
  // different steps of the installation. The next run has to succeed from whatever was left
  // behind.
  for (int moment = 0; moment < 12; ++moment) {
    const platform::Child interrupted = initialize();
    std::this_thread::sleep_for(std::chrono::milliseconds(8 * moment));
    interrupted.kill(1);
    EXPECT_EQ(initialize().wait({.time = std::chrono::seconds(30)}), 0) << moment;
    EXPECT_TRUE(becomes("Running")) << moment;
  }
  // One entry may remain, the program itself; a second would be a leftover of an interrupted run.
  EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1) << "something is left over";
}

TEST_F(ServiceTest, IsReplacedWhileOthersStartIt) {
  EXPECT_EQ(run("initialize"), 0);
  for (int round = 0; round < 5; ++round) {
    const auto update = platform::Child::start(
                            {.program = test::finished("hostwarden"), .arguments = {"initialize"}})
                            .value();
    // Ten starts, 10 ms apart, fall into the update. Each may fail while the program is being
    // replaced, so their results are dropped and the update's exit code decides.
    for (int start = 0; start < 10; ++start) {
      (void)platform::start_service(kServiceName);
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_EQ(update.wait(), 0);
  }
}

TEST_F(ServiceTest, GoesOnWhereAnUpdateFindsNoRoom) {
  EXPECT_EQ(run("initialize"), 0);
  EXPECT_TRUE(becomes("Running"));
  // The shell's limit on file size passes on to the program through exec, so writing the new file
  // breaks off while the old service is running.
  const std::string script =
      fmt::format("ulimit -f 1000; exec \"{}\" initialize", test::finished("hostwarden").native());
  EXPECT_TRUE(test::run("/bin/sh", {"-c", script})
                  .errors.starts_with("Error: Filesystem error: The file size exceeds the limit"));
  EXPECT_EQ(state(), "Running");
  EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1) << "something is left over";
}

TEST_F(ServiceTest, IsNotHeldUpByAnotherUser) {
  if (geteuid() != 0) GTEST_SKIP() << "takes two users";
  // The other user must be able to pass through the machine's folder, or it would never get to the
  // files that it tries to lock.
  chmod(machine.folder().c_str(), 0755);
  EXPECT_EQ(run("install"), 0);
  EXPECT_TRUE(becomes("Running"));
  EXPECT_EQ(run("stop"), 0);
  EXPECT_TRUE(becomes("Stopped"));

  // Made before the fork, so that parent and child share its descriptor and the child can tell
  // when it has tried its locks.
  platform::Event locked;
  const pid_t stranger = fork();
  if (stranger == 0) {
    // The group goes first, because a process that has given up root may no longer change it.
    // Reading the state shows that the stranger can query the service. _exit() keeps the child
    // from running the parent's test clean-up.
    if (setgid(65'534) != 0 || setuid(65'534) != 0 || state() != "Stopped") _exit(1);
    const fs::path services = machine.folder() / "services";
    struct flock reading = {};
    reading.l_type = F_RDLCK;
    for (const fs::path& path :
         {services, services / ".lock", services / fmt::format("{}.state", kServiceName)}) {
      // Results are ignored on purpose: the stranger takes whichever locks it can get. Both kinds
      // are tried because they don't exclude each other on Linux, and a read lock suits a
      // descriptor opened for reading. The descriptors stay open, since closing them would release
      // the locks.
      const int file = open(path.c_str(), O_RDONLY);
      flock(file, LOCK_EX);
      fcntl(file, F_OFD_SETLK, &reading);
    }
    locked.set();
    while (true) pause();
  }
  EXPECT_TRUE(platform::wait_for(locked.descriptor(), POLLIN, {.time = std::chrono::seconds(10)}));
  EXPECT_EQ(state(), "Stopped");
  EXPECT_EQ(run("start"), 0);
  EXPECT_TRUE(becomes("Running"));
  kill(stranger, SIGKILL);
  waitpid(stranger, nullptr, 0);
}

TEST_F(ServiceTest, RefusesAPlaceThatIsTaken) {
  // A folder that isn't empty stands where the program file belongs, so it can't be removed like a
  // file.
  fs::create_directories(program / "in the way");
  {
    const test::FastClock clock(100);
    const test::Outcome outcome = test::run(test::finished("hostwarden"), {"initialize"});
    EXPECT_TRUE(test::matches("Error: Filesystem error: *", outcome.errors)) << outcome.errors;
  }
  EXPECT_TRUE(logs("ERROR hostwarden::service: failed to remove service executable error="));
  EXPECT_EQ(state(), "1060");

  fs::remove_all(folder);
  // The installation folder now leads elsewhere, and the program must refuse to follow the link.
  fs::create_directory_symlink("/tmp", folder);
  EXPECT_EQ(test::run(test::finished("hostwarden"), {"initialize"}).errors,
            "Error: Filesystem error: Service installation directory is a reparse point\n\n"
            "Caused by:\nService installation directory is a reparse point\n");
}

TEST_F(ServiceTest, SaysThatItCouldNotRun) {
#ifdef __SANITIZE_ADDRESS__
  GTEST_SKIP() << "the sanitizers need descriptors themselves";
#endif
  // In the raw string the backslashes stay as they are: they protect the inner quotes once the
  // script stands between the quotes of sh -c.
  const std::string script =
      fmt::format(R"(ulimit -n 7; exec \"{}\")", test::finished("hostwarden").native());
  ASSERT_TRUE(platform::create_service(kServiceName,
                                       {.image_path = fmt::format("/bin/sh -c \"{}\"", script)}));
  // The start succeeds because it doesn't wait for the service; the failure shows later in the log
  // and in the exit code.
  EXPECT_EQ(run("start"), 0);
  EXPECT_TRUE(logs("ERROR hostwarden::service: Failed to run service error=WindowsService("));
  EXPECT_TRUE(becomes("Stopped"));
  EXPECT_EQ(platform::query_service(kServiceName)->exit_code, platform::kTooManyOpenFiles);
}

TEST_F(ServiceTest, TakesThePlaceOfTheOldScanner) {
  constexpr const char* kOldName = "kestrix-ntfs-scanner-Production";
  ASSERT_TRUE(platform::create_service(kOldName, {.image_path = "/bin/true"}));
  EXPECT_EQ(run("initialize"), 0);
  EXPECT_EQ(platform::query_service(kOldName).error().code, platform::kServiceDoesNotExist);
  EXPECT_TRUE(log().contains(
      " INFO hostwarden::service: Removed legacy kestrix-ntfs-scanner-Production service\n"));
}

}  // namespace
}  // namespace hostwarden
