/*
 * Tries to bring up the launcher and reports how that went. An attempt may start the program from
 * its package's folder; where that fails or isn't tried, it asks the system through activate.
 * launch repeats this with pauses and keeps the last attempt and, where there were several, the
 * first.
 */
#include "bootkick/launch.h"

#include <thread>

#include <fmt/ranges.h>

#include "base/utf8.h"
#include "platform/child.h"
#include "platform/packages.h"

namespace bootkick {
namespace {

using namespace std::chrono_literals;
namespace fs = std::filesystem;

constexpr int kAttempts = 100;
constexpr auto kPause = 3s;
constexpr auto kEarlyDeath = 5s;  // a program that ends later has been used

std::optional<fs::path> find_program(const std::string& application) {
  const auto id = platform::ApplicationId::parse(application);
  if (!id) return std::nullopt;
  const auto packages = platform::installed_packages(id->family);
  if (!packages) return std::nullopt;
  for (const platform::Package& package : *packages) {
    const fs::path program = package.folder / "Kestrix/Kestrix.exe";
    std::error_code error;
    // A package without the program is passed over for the next in the list.
    if (fs::exists(program, error)) return program;
  }
  return std::nullopt;
}

ExeOutcome start_program(const fs::path& program, const std::vector<std::string>& arguments) {
  std::error_code error;
  if (!fs::exists(program, error)) return Missing();
  const auto child =
      platform::Child::start({.program = program, .arguments = arguments, .new_session = true});
  if (!child) return CreateFailed(child.error().result_code());
  const auto exit_code = child->wait({.time = kEarlyDeath});
  // No exit code, as when the five seconds run out, is taken for 0, like a program that ended
  // well. So behind this line there is a code to read.
  if (exit_code.value_or(0) == 0) return Launched();
  return DiedEarly(*exit_code);
}

ActivationResult activate(const Command& command) {
  const auto id = platform::ApplicationId::parse(command.application);
  if (!id) return std::unexpected(platform::Error(platform::kInvalidParameter).result_code());
  // Nothing is quoted: "a b" and "c" become the one string a b c.
  const auto process =
      platform::activate(*id, fmt::format("{}", fmt::join(command.arguments, " ")));
  if (!process) return std::unexpected(process.error().result_code());
  return {};
}

Attempt attempt(const Command& command, bool tries_program) {
  Attempt attempt;
  if (tries_program) {
    const auto program = find_program(command.application);
    // The log is UTF-8, and a path may be anything.
    if (program) attempt.resolved = to_valid_utf8(*program);
    attempt.exe = program ? start_program(*program, command.arguments) : NotResolved();
  }
  if (!attempt.succeeded()) attempt.activation = activate(command);
  return attempt;
}

}  // namespace

LaunchReport launch(const Command& command) {
  LaunchReport report;
  while (true) {
    // The program itself is tried once at most, and after an update not at all.
    report.last = attempt(command, report.attempts == 0 && !command.update);
    ++report.attempts;
    // No pause follows the last attempt, so 100 attempts have 99 pauses, 297 seconds.
    if (report.last.succeeded() || report.attempts == kAttempts) return report;
    if (!report.first) report.first = report.last;
    std::this_thread::sleep_for(kPause);
  }
}

}  // namespace bootkick
