// Users of the machine, and acting as one of them.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include <sys/types.h>

#include "platform/process.h"

namespace platform {

struct Account {
  uid_t user;
  gid_t group;
  std::vector<gid_t> groups;  // with `group`

  static Account of(uid_t user);

  /// "S-1-5-21-1-2-3-1000"; root is "S-1-5-18".
  std::string sid() const;
  /// Whether the user may administer the machine: root, and who is in the group `sudo`.
  bool is_elevated() const;
  /// What a program of the user finds in its environment; nothing for a user without an entry.
  std::optional<std::vector<std::string>> environment() const;
};

/// The user who runs a process, whatever rights its program has beyond the user's.
Result<Account> account_of(const Process& process);

/// The session that a process belongs to.
Result<pid_t> session_of(const Process& process);
/// The user of a session, who must be the expected one. What the session's first process runs by
/// now doesn't tell alone: anybody can make that `sudo`, which is root's while it asks for a
/// password. Programs whose session has lost that process are still the expected user's.
Result<Account> account_of_session(pid_t session, uid_t expected);

/// While this lives, the files that its thread makes and opens are the user's, with the user's
/// rights; so do threads that it starts meanwhile. Only root can act as others.
class ActingAs {
 public:
  static Result<ActingAs> begin(const Account& account);
  ActingAs(ActingAs&& other) noexcept : before_(std::exchange(other.before_, std::nullopt)) {}
  /// Ends the program if there is no way back: it must not go on as somebody else.
  ~ActingAs();

 private:
  explicit ActingAs(std::optional<Account> before) : before_(std::move(before)) {}

  std::optional<Account> before_;  // nothing where nothing had to change
};

}  // namespace platform
