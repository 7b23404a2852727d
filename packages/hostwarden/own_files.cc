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

fs::path own_file(const char* variable, const fs::path& place) {
  if (const auto path = read_variable(variable)) return *path;
  return read_variable("LOCALAPPDATA").value_or(platform::machine_folder()) / "Kestrix" / place;
}

}  // namespace hostwarden
