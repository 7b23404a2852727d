#include "platform/own_program.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>

#include "platform/new_files.h"

namespace platform {

namespace fs = std::filesystem;

constexpr const char* kOwnProgram = "/proc/self/exe";

void begin_program() {
  for (int number = STDIN_FILENO; number <= STDERR_FILENO; ++number) {
    if (fcntl(number, F_GETFD) >= 0) continue;
    // The lowest free number is this one.
    open("/dev/null", number == STDIN_FILENO ? O_WRONLY : O_RDONLY);
  }
  signal(SIGXFSZ, SIG_IGN);
}

Result<fs::path> own_program() {
  std::error_code error;
  fs::path program = fs::read_symlink(kOwnProgram, error);
  if (error) return Failure(error_from(error.value()));
  return program;
}

bool has_own_file() {
  const auto program = own_program();
  std::error_code error;
  return program && fs::equivalent(*program, kOwnProgram, error);
}

Result<void> copy_own_program(const fs::path& copy) {
  const Descriptor program(open(kOwnProgram, O_RDONLY | O_CLOEXEC));
  if (!program || (unlink(copy.c_str()) != 0 && errno != ENOENT)) return last_failure();
  TRY(copy_file(program, copy));
  const Descriptor file(open(copy.c_str(), O_RDONLY | O_CLOEXEC));
  if (!file || fchmod(file.number(), 0755) != 0 || fsync(file.number()) != 0) return last_failure();
  return {};
}

std::vector<std::string> environment_with(std::vector<std::string> variables) {
  const std::vector<std::string> changed = variables;
  for (char** variable = environ; *variable; ++variable) {
    const std::string_view own = *variable;
    const std::string_view name = own.substr(0, own.find('=') + 1);
    if (std::ranges::none_of(changed, [&](const auto& other) { return other.starts_with(name); })) {
      variables.emplace_back(own);
    }
  }
  return variables;
}

Result<fs::path> library_of(const void* function) {
  Dl_info library;
  if (!dladdr(function, &library)) return failure(kFileNotFound);
  std::error_code error;
  fs::path path = fs::canonical(library.dli_fname, error);
  if (error) return Failure(error_from(error.value()));
  return path;
}

}  // namespace platform
