/*
 * Decides where the system's state lives. The other functions build on `machine_folder()`, which
 * reads the environment and the user afresh on each call, so a changed variable takes effect at
 * once.
 */
#include "platform/machine_folder.h"

#include <pwd.h>
#include <unistd.h>
#include <cstdlib>

namespace platform {
namespace {

namespace fs = std::filesystem;

/// An empty variable counts as none.
const char* variable(const char* name) {
  const char* const value = std::getenv(name);
  return value && *value ? value : nullptr;
}

}  // namespace

fs::path machine_folder() {
  if (const char* folder = variable("KESTRIX_MACHINE")) {
    std::error_code ignored;  // the working folder may have gone
    return fs::absolute(folder, ignored);
  }
  // Comes before the XDG and home variables, so root gets the same folder whatever those say.
  if (geteuid() == 0) return "/var/lib/kestrix";
  if (const char* state = variable("XDG_STATE_HOME")) return fs::path(state) / "kestrix";
  if (const char* home = variable("HOME")) return fs::path(home) / ".local/state/kestrix";
  const passwd* const user = getpwuid(geteuid());  // not every user has an entry
  return fs::path(user ? user->pw_dir : "/") / ".local/state/kestrix";
}

Result<fs::path> machine_folder(std::string_view name) {
  const fs::path folder = machine_folder() / name;
  std::error_code error;
  if (fs::is_directory(folder, error)) return folder;
  // Judged by the error and not by the returned bool, which is also false if somebody else made
  // the folder meanwhile.
  if (fs::create_directories(folder, error); error) return Failure(error_from(error.value()));
  return folder;
}

fs::path drive_folder(char letter) {
  const fs::path drives = machine_folder() / "drives";
  std::error_code error;
  // Without `drives`, C is `/` but D is still `drives/D`, which doesn't exist.
  if (!fs::exists(drives, error) && letter == 'C') return "/";
  return drives / std::string(1, letter);
}

}  // namespace platform
