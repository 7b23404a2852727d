#include "hostwarden/own_files.h"

#include <cstdlib>
#include <optional>

#include "base/utf8.h"
#include "platform/machine_folder.h"

namespace hostwarden {
namespace {

namespace fs = std::filesystem;

std::optional<fs::path> read_variable(const char* name) {
  const char* const value = std::getenv(name);
  return value && *value && is_utf8(value) ? std::optional<fs::path>(value) : std::nullopt;
}

}  // namespace

std::expected<fs::path, ErrorChain> own_file(const char* variable, const fs::path& place) {
  if (const auto path = read_variable(variable)) return *path;
  if (const auto folder = read_variable("LOCALAPPDATA")) return *folder / "Kestrix" / place;
  const auto program = platform::own_program();
  if (program) return program->parent_path() / place;
  return std::unexpected(ErrorChain("failed to get current exe path",
                                    ErrorChain(platform::with_os_error(program.error()))));
}

}  // namespace hostwarden
