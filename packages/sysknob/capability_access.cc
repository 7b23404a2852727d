#include "sysknob/capability_access.h"

#include <thread>

#include <fmt/format.h>

#include "platform/consent.h"

namespace sysknob {
namespace {

using namespace std::chrono_literals;
using helper::attempt, helper::Failure, helper::Result;
using platform::ConsentManager;

// The system has other values too; they allow nothing.
constexpr std::int32_t kAllowed = 1;
constexpr std::int32_t kDenied = 2;

constexpr auto kLongestWait = 3s;
constexpr auto kPause = 50ms;

Result<ConsentManager> open_consents(std::string_view capability) {
  return attempt(ConsentManager::open(capability), "reach camsvc");
}
Result<platform::Consent> read_consent(const ConsentManager& consents, const User& user) {
  return attempt(consents.read(user.sid, {.time = kLongestWait}), "read the consent");
}

}  // namespace

Result<void> set_capability_access(User& user, std::string_view capability, bool allow) {
  const ConsentManager consents = TRY(open_consents(capability));
  if (TRY(read_consent(consents, user)).decided_elsewhere) {
    return Failure(
        fmt::format("a policy or the system-wide setting decides {} access", capability));
  }
  const std::int32_t wanted = allow ? kAllowed : kDenied;
  const std::string deed = fmt::format("change {} access", capability);
  const Failure too_slow(fmt::format("Windows did not {}", deed));
  const auto start = std::chrono::steady_clock::now();

  // An earlier change that ends after this one would undo it.
  std::optional<platform::ConsentChange>& change = user.changes[capability];
  if (change && !change->outcome({.time = kLongestWait})) {
    change->end();  // or one that hangs would keep off all later ones
    return too_slow;
  }
  change = TRY(attempt(consents.change(user.sid, wanted), deed));
  while (TRY(read_consent(consents, user)).value != wanted) {
    if (const auto outcome = change->outcome({.time = 0s})) TRY(attempt(*outcome, deed));
    if (std::chrono::steady_clock::now() - start > kLongestWait) return too_slow;
    std::this_thread::sleep_for(kPause);
  }
  return {};
}

Result<bool> toggle_camera_mute(User& user) {
  const ConsentManager consents = TRY(open_consents(kCamera));
  const bool was_allowed = TRY(read_consent(consents, user)).value == kAllowed;
  TRY(set_capability_access(user, kCamera, !was_allowed));
  return was_allowed;
}

}  // namespace sysknob
