// What happened, as the log tells it in one line.
#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <string>
#include <variant>

namespace bootkick {

struct NotResolved {};
struct Launched {};
struct Missing {};
struct CreateFailed {
  std::uint32_t code;
};
struct DiedEarly {
  std::uint32_t exit_code;
};
/// Of starting the launcher's program itself.
using ExeOutcome = std::variant<NotResolved, Launched, Missing, CreateFailed, DiedEarly>;
/// Of asking the system to start it. Even a failure can have the code 0.
using ActivationResult = std::expected<void, std::uint32_t>;

struct Attempt {
  std::optional<ExeOutcome> exe;  // nothing where it was not tried
  std::optional<ActivationResult> activation;
  std::optional<std::string> resolved;  // the program's path

  bool succeeded() const;
};

struct LaunchReport {
  Attempt last;
  std::optional<Attempt> first;  // where there were several
  int attempts = 0;
};

enum class ParentOutcome { AlreadyGone, Exited, Timeout };

struct CompletedByEvent {};
struct CompletedByStatus {
  std::string package;
};
struct PendingRegistration {};
struct NotCompleted {};
using DeploymentOutcome =
    std::variant<CompletedByEvent, CompletedByStatus, PendingRegistration, NotCompleted>;

struct WaitReport {
  ParentOutcome parent;
  std::optional<DeploymentOutcome> deployment;
};

/// "outcome=launched exe=launched activation=skipped resolved=… attempts=1"
std::string summary(const LaunchReport& launch, const std::optional<WaitReport>& wait);

/// "0x80070005"
std::string code_text(std::uint32_t code);

}  // namespace bootkick
