// A machine on which the real program runs as its service.
#pragma once

#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "hostwarden/service/registration.h"
#include "tests/machine.h"
#include "tests/run.h"

namespace hostwarden {

// Sets up a machine for one test and offers helpers that run commands, read the state and the log,
// and wait. The service is a process of its own, so its effects are polled for instead of being
// expected at once.
class ServiceTest : public testing::Test {
 protected:
  ServiceTest() {
    // Programs started later inherit both variables, so their logs land in this machine's folder.
    setenv("NTFS_SCANNER_LOG_DIR", (machine.folder() / "Logs").c_str(), 1);
    setenv("HOSTWARDEN_LOG", "debug", 1);
  }
  // The service must be down before the members go, because the machine is destroyed right after
  // this body.
  ~ServiceTest() override {
    (void)platform::stop_service(kServiceName);
    EXPECT_TRUE(eventually([] { return state() != "Running" && state() != "Stopping"; }));
    unsetenv("NTFS_SCANNER_LOG_DIR");
    unsetenv("HOSTWARDEN_LOG");
  }

  // Tries at once and then every 10 ms, 6000 times in all, so it gives up after a minute at the
  // earliest.
  static bool eventually(const std::function<bool()>& condition) {
    for (int attempt = 0; attempt < 6000; ++attempt) {
      if (condition()) return true;
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    return false;
  }

  static std::string state() {
    // Indexed by the state's number, so the order must match the enumeration.
    constexpr const char* kNames[] = {"Starting", "Running", "Stopping", "Stopped"};
    const auto status = platform::query_service(kServiceName);
    return status ? kNames[static_cast<int>(status->state)] : std::to_string(status.error().code);
  }
  static bool becomes(const char* expected) {
    return eventually([&] { return state() == expected; });
  }

  /// The exit code of one of the program's commands.
  static std::uint32_t run(const char* command) {
    const test::Outcome outcome = test::run(test::finished("hostwarden"), {command});
    // A command must write to its error output exactly when it fails.
    EXPECT_EQ(outcome.errors.empty(), outcome.exit_code == 0) << outcome.errors;
    return outcome.exit_code;
  }

  /// What all runs of the program logged, without times and threads:
  /// " INFO hostwarden: Service state state=Running".
  std::string log() const {
    std::string result;
    for (const auto& file : std::filesystem::directory_iterator(machine.folder() / "Logs")) {
      std::ifstream lines(file.path());
      for (std::string line; std::getline(lines, line);) {
        // Keeps six characters after the first blank, the level padded to five and a blank, and
        // then what follows the thread's closing bracket.
        const std::size_t thread_end = line.find(") ") + 2;
        result += line.substr(line.find(' ') + 1, 6) + line.substr(thread_end) + '\n';
      }
    }
    return result;
  }
  bool logs(const std::string& text) const {
    return eventually([&] { return log().contains(text); });
  }

  // Must stay before the two paths, which are initialized from it.
  test::Machine machine;
  const std::filesystem::path folder =
      machine.folder() / "ProgramFiles/Kestrix-Hostwarden-Production";
  const std::filesystem::path program = folder / "Kestrix.Hostwarden.exe";
};

}  // namespace hostwarden
