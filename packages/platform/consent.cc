#include "platform/consent.h"

#include <fcntl.h>
#include <unistd.h>

#include <sstream>

#include "platform/machine_folder.h"

namespace platform {
namespace {

Result<void> error_of(std::uint32_t exit_code) {
  if (exit_code != 0) return failure(exit_code);
  return {};
}

/// What a program prints until it ends.
Result<std::string> output_of(Start start) {
  int ends[2];
  if (pipe2(ends, O_CLOEXEC) != 0) return last_failure();
  const Descriptor output(ends[0]);
  Descriptor input(ends[1]);
  start.descriptors = {-1, input.number(), -1};
  const Child child = TRY(Child::start(start));
  input = Descriptor();

  std::string text;
  char buffer[256];
  for (ssize_t size; (size = ::read(output.number(), buffer, sizeof buffer)) > 0;) {
    text.append(buffer, static_cast<std::size_t>(size));
  }
  TRY(error_of(TRY(child.wait())));
  return text;
}

}  // namespace

std::optional<Result<void>> ConsentChange::outcome() const {
  const auto exit_code = request_.wait({.time = std::chrono::milliseconds(0)});
  if (!exit_code) return std::nullopt;
  return error_of(*exit_code);
}

Result<ConsentManager> ConsentManager::open(std::string_view capability) {
  std::filesystem::path program = TRY(machine_folder("System32")) / "camsvc";
  if (access(program.c_str(), X_OK) != 0) return last_failure();
  return ConsentManager(std::move(program), capability);
}

Result<Consent> ConsentManager::read(const std::string& sid) const {
  std::istringstream output(
      TRY(output_of({.program = program_, .arguments = {"read", capability_, sid}})));
  Consent consent = {};
  if (!(output >> consent.value)) return failure(kInvalidData);
  output >> consent.decided_elsewhere;
  return consent;
}

Result<ConsentChange> ConsentManager::change(const std::string& sid, std::int32_t value) const {
  return ConsentChange(TRY(Child::start(
      {.program = program_, .arguments = {"change", capability_, sid, std::to_string(value)}})));
}

}  // namespace platform
