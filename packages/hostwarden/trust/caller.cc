/*
 * Finds the process behind a pipe and decides whether it may have a helper. caller_of() collects
 * the user, the process and its image; check_caller() then tests name, signature and package in
 * turn and stops at the first that fails.
 */
#include "hostwarden/trust/caller.h"

#include <fmt/format.h>

#include "base/ignoring_case.h"
#include "hostwarden/trust/package_family.h"
#include "hostwarden/trust/signer.h"
#include "platform/packages.h"

namespace hostwarden {
namespace {

// Case doesn't matter in either name. node.exe gets the scanner and no other kind.
bool may_ask(std::string_view program, HelperKind wanted) {
  return equal_ignoring_case(program, "Kestrix.exe") ||
         (wanted == HelperKind::NtfsScanner && equal_ignoring_case(program, "node.exe"));
}

}  // namespace

platform::Result<Caller> caller_of(const platform::MessagePipe& pipe) {
  const ucred peer = TRY(pipe.peer());
  auto process = TRY(platform::Process::behind(pipe.descriptor()));
  auto image = TRY(platform::image_of(process));
  return Caller{peer.uid, std::move(process), std::move(image)};
}

std::expected<void, std::string> check_caller(const Caller& caller, HelperKind wanted,
                                              const platform::Event* stop) {
  const std::filesystem::path& program = caller.image.path;
  // Comparing the name needs no look at the file, so a wrong one is refused before the signature
  // check.
  if (const std::string name = program.filename(); !may_ask(name, wanted)) {
    return std::unexpected(fmt::format("{} may not request {}", name, names(wanted).kind));
  }
  TRY(verify_signer(caller.image.file, program, stop));
  // A path outside a package and a package of another family give the same refusal.
  const auto package = platform::package_of(program);
  if (!package || !is_launcher_package(package->full_name)) {
    return std::unexpected("not inside this flavor's Kestrix package folder");
  }
  return {};
}

}  // namespace hostwarden
