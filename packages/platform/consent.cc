#include "platform/consent.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <fstream>

#include "platform/files.h"
#include "platform/machine_folder.h"

namespace platform {
namespace {

Result<void> error_of(std::uint32_t exit_code) {
  if (exit_code != 0) return failure(exit_code);
  return {};
}

/// A file in memory that takes what a consent needs, and no more however much is printed.
Result<Descriptor> make_output() {
  Descriptor output(memfd_create("consent", MFD_CLOEXEC | MFD_ALLOW_SEALING));
  if (!output || ftruncate(output.number(), 4096) != 0 ||
      fcntl(output.number(), F_ADD_SEALS, F_SEAL_GROW) != 0) {
    return last_failure();
  }
  return output;
}

}  // namespace

std::optional<Result<void>> ConsentChange::outcome(Patience patience) const {
  const auto exit_code = request_.wait(patience);
  if (!exit_code) return std::nullopt;
  return error_of(*exit_code);
}

Result<ConsentManager> ConsentManager::open(std::string_view capability) {
  std::filesystem::path program = TRY(machine_folder("System32")) / "camsvc";
  if (access(program.c_str(), X_OK) != 0) return last_failure();
  return ConsentManager(std::move(program), capability);
}

Result<Consent> ConsentManager::read(const std::string& sid, Patience patience) const {
  const Descriptor output = TRY(make_output());
  ChildProcess camsvc = TRY(ChildProcess::start({.program = program_,
                                                 .arguments = {"read", capability_, sid},
                                                 .descriptors = {-1, output.number(), -1}}));
  TRY(wait_for(camsvc.descriptor(), POLLIN, patience));
  TRY(error_of(camsvc.collect()));

  std::ifstream text(path_of(output));
  Consent consent = {};
  if (!(text >> consent.value)) return failure(kInvalidData);
  text >> consent.decided_elsewhere;
  return consent;
}

Result<ConsentChange> ConsentManager::change(const std::string& sid, std::int32_t value) const {
  return ConsentChange(TRY(Child::start(
      {.program = program_, .arguments = {"change", capability_, sid, std::to_string(value)}})));
}

}  // namespace platform
