#include "platform/accounts.h"

#include <grp.h>
#include <pwd.h>
#include <sys/syscall.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>

#include <fmt/format.h>

namespace platform {
namespace {

std::optional<passwd> entry_of(uid_t user, std::string& texts) {
  texts.resize(16'384);
  passwd entry;
  passwd* found = nullptr;
  getpwuid_r(user, &entry, texts.data(), texts.size(), &found);
  if (!found) return std::nullopt;
  return entry;
}

/// The raw calls change this thread alone; those of the C library change all threads.
bool act_as(const Account& account) {
  if (syscall(SYS_setgroups, account.groups.size(), account.groups.data()) != 0) return false;
  syscall(SYS_setfsgid, account.group);
  syscall(SYS_setfsuid, account.user);
  // Neither tells whether it worked, but both return what was in force.
  return static_cast<gid_t>(syscall(SYS_setfsgid, -1)) == account.group &&
         static_cast<uid_t>(syscall(SYS_setfsuid, -1)) == account.user;
}

}  // namespace

Account Account::of(uid_t user) {
  std::string texts;
  const auto entry = entry_of(user, texts);
  if (!entry) return {user, static_cast<gid_t>(user), {static_cast<gid_t>(user)}};
  std::vector<gid_t> groups;
  int count = 0;
  // The user may join one between two calls. A place that isn't filled would be root's group.
  while (getgrouplist(entry->pw_name, entry->pw_gid, groups.data(), &count) < 0) {
    groups.resize(static_cast<std::size_t>(count));
  }
  groups.resize(static_cast<std::size_t>(count));
  return {user, entry->pw_gid, std::move(groups)};
}

std::string Account::sid() const {
  return user == 0 ? "S-1-5-18" : fmt::format("S-1-5-21-1-2-3-{}", user);
}

bool Account::is_elevated() const {
  if (user == 0) return true;
  std::string texts(16'384, '\0');
  struct group entry;
  struct group* found = nullptr;
  getgrnam_r("sudo", &entry, texts.data(), texts.size(), &found);
  return found && std::ranges::find(groups, entry.gr_gid) != groups.end();
}

std::vector<std::string> Account::environment() const {
  const std::string path = "PATH=/usr/local/bin:/usr/bin:/bin";
  std::string texts;
  const auto entry = entry_of(user, texts);
  if (!entry) return {path};
  return {fmt::format("HOME={}", entry->pw_dir), fmt::format("USER={}", entry->pw_name),
          fmt::format("LOGNAME={}", entry->pw_name), fmt::format("SHELL={}", entry->pw_shell),
          path};
}

Result<Account> account_of(const Process& process) {
  std::ifstream file(fmt::format("/proc/{}/status", process.id()));
  std::string label;
  uid_t user = 0;
  while (file >> label && label != "Uid:") file.ignore(1 << 20, '\n');
  file >> user;
  if (!file || process.has_ended()) return failure(kInvalidParameter);
  return Account::of(user);
}

Result<pid_t> session_of(const Process& process) {
  const pid_t session = getsid(process.id());
  if (session < 0) return last_failure();
  if (process.has_ended()) return failure(kInvalidParameter);
  return session;
}

Result<Account> account_of_session(pid_t session, uid_t expected) {
  const auto first = Process::open(session);
  if (!first) return Account::of(expected);
  Account account = TRY(account_of(*first));
  if (account.user != expected) return failure(kNoToken);
  return account;
}

Result<ActingAs> ActingAs::begin(const Account& account) {
  if (account.user == geteuid()) return ActingAs(std::nullopt);
  if (geteuid() != 0) return failure(kAccessDenied);
  std::vector<gid_t> groups(static_cast<std::size_t>(std::max(getgroups(0, nullptr), 0)));
  getgroups(static_cast<int>(groups.size()), groups.data());
  ActingAs acting(Account{geteuid(), getegid(), std::move(groups)});
  if (!act_as(account)) return failure(kAccessDenied);
  return acting;
}

ActingAs::~ActingAs() {
  if (before_ && !act_as(*before_)) std::abort();
}

}  // namespace platform
