#include "hostwarden/control/start_program.h"

#include <map>
#include <mutex>

#include <fmt/format.h>

#include "platform/accounts.h"
#include "platform/child.h"

namespace hostwarden {
namespace {

std::unexpected<Failed> failed(SpawnError kind, std::string_view what,
                               const platform::Error& error) {
  return std::unexpected(
      Failed{kind, fmt::format("{}: {}", what, platform::with_result_code(error))});
}

constexpr std::size_t kMostHelpersOfUser = 32;  // a launcher needs five

/// Fails for a user who has so many already. A few who ask at the same moment may get one more.
platform::Result<pid_t> start_for(uid_t user, const platform::Start& start) {
  static std::mutex mutex;
  static std::multimap<uid_t, platform::Child> running;
  {
    const std::lock_guard lock(mutex);
    std::erase_if(running, [](const auto& helper) { return helper.second.has_ended(); });
    if (running.count(user) >= kMostHelpersOfUser) {
      return platform::failure(platform::kNoProcessSlots);
    }
  }
  const auto child = TRY(platform::Child::start(start));  // which that user can hold up
  const std::lock_guard lock(mutex);
  running.emplace(user, child);
  return child.id();
}

}  // namespace

std::expected<pid_t, Failed> start_as_service(const VerifiedFile& program,
                                              std::vector<std::string> arguments,
                                              const Caller& client) {
  const auto process = start_for(
      client.user,
      {.program = program.path(), .image = &program.file(), .arguments = std::move(arguments)});
  if (process) return *process;
  return failed(SpawnError::SpawnFailed, "CreateProcessW failed for " + program.path().native(),
                process.error());
}

std::expected<pid_t, Failed> start_in_session(const VerifiedFile& program,
                                              std::vector<std::string> arguments,
                                              const Caller& client) {
  const auto session = platform::session_of(client.process);
  if (!session) {
    return failed(SpawnError::NotElevatable, "failed to resolve caller session", session.error());
  }
  const auto user = platform::account_of_session(*session, client.user);
  if (!user) {
    return failed(SpawnError::NotElevatable,
                  fmt::format("WTSQueryUserToken(session {}) failed", *session), user.error());
  }
  if (!user->is_elevated()) {
    return std::unexpected(
        Failed{SpawnError::NotElevatable,
               "the console user has no elevated linked token (standard account, "
               "or UAC disabled)"});
  }
  const auto process = start_for(client.user, {.program = program.path(),
                                               .image = &program.file(),
                                               .arguments = std::move(arguments),
                                               .environment = user->environment(),
                                               .account = &*user});
  if (process) return *process;
  return failed(SpawnError::SpawnFailed,
                "CreateProcessAsUserW failed for " + program.path().native(), process.error());
}

}  // namespace hostwarden
