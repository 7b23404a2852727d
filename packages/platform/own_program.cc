#include "platform/own_program.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <sys/stat.h>

#include "platform/descriptor.h"

namespace platform {

namespace fs = std::filesystem;

constexpr const char* kOwnProgram = "/proc/self/exe";

Result<fs::path> own_program() {
  std::error_code error;
  fs::path program = fs::read_symlink(kOwnProgram, error);
  if (error) return Failure(error_from(error.value()));
  return program;
}

Result<void> copy_own_program(const fs::path& copy) {
  std::error_code error;
  fs::copy_file(kOwnProgram, copy, fs::copy_options::overwrite_existing, error);
  if (error) return Failure(error_from(error.value()));
  const Descriptor file(open(copy.c_str(), O_RDONLY | O_CLOEXEC));
  // It got the mode of the other file, which may let others write.
  if (!file || fchmod(file.number(), 0755) != 0 || fsync(file.number()) != 0) return last_failure();
  return {};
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
