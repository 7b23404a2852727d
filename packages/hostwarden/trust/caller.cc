#include "hostwarden/trust/caller.h"

#include <fmt/format.h>

#include "base/ignoring_case.h"
#include "hostwarden/trust/package_family.h"
#include "hostwarden/trust/signer.h"

namespace hostwarden {
namespace {

namespace fs = std::filesystem;

bool may_ask(std::string_view program, HelperKind wanted) {
  return equal_ignoring_case(program, "Kestrix.exe") ||
         (wanted == HelperKind::NtfsScanner && equal_ignoring_case(program, "node.exe"));
}

/// The path is the system's own and has no links in it.
bool is_in_launcher_package(const fs::path& program) {
  for (const fs::path& folder : package_folders()) {
    std::error_code error;
    const fs::path packages = fs::canonical(folder, error);
    if (error) continue;
    const fs::path below = program.lexically_relative(packages);
    if (!below.empty() && is_launcher_package(below.begin()->native())) return true;
  }
  return false;
}

}  // namespace

platform::Result<Caller> caller_of(const platform::MessagePipe& pipe) {
  const ucred peer = TRY(pipe.peer());
  auto process = TRY(platform::Process::behind(pipe.descriptor()));
  auto image = TRY(platform::image_of(process));
  return Caller{peer.uid, std::move(process), std::move(image)};
}

std::expected<void, std::string> check_caller(const Caller& caller, HelperKind wanted) {
  const fs::path& program = caller.image.path;
  if (const std::string name = program.filename(); !may_ask(name, wanted)) {
    return std::unexpected(fmt::format("{} may not request {}", name, names(wanted).kind));
  }
  TRY(verify_signer(caller.image.file, program));
  if (!is_in_launcher_package(program)) {
    return std::unexpected("not inside this flavor's Kestrix package folder");
  }
  return {};
}

}  // namespace hostwarden
