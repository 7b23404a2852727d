#include "sysknob/handle_request.h"

#include "log/event.h"
#include "sysknob/capability_access.h"
#include "sysknob/program_energy.h"

namespace sysknob {
namespace {

using helper::Result;

Result<Response> perform(User& user, ToggleCameraMute) {
  return CameraMuted{TRY(toggle_camera_mute(user))};
}
Result<Response> perform(User& user, SetMicrophoneAccess request) {
  TRY(set_capability_access(user, kMicrophone, request.allow));
  return Done{};
}
Result<Response> perform(const User& user, ReadProgramEnergy request) {
  return TRY(read_program_energy(user.sid, request.from, request.to));
}

std::string show(ToggleCameraMute) { return "ToggleCameraMute"; }
std::string show(SetMicrophoneAccess request) {
  return fmt::format("SetMicrophoneAccess({})", request.allow);
}
std::string show(ReadProgramEnergy request) {
  return fmt::format("ReadProgramEnergy {{ from: {}, to: {} }}", request.from, request.to);
}
std::string show(Done) { return "Done"; }
std::string show(CameraMuted response) { return fmt::format("CameraMuted({})", response.muted); }
std::string show(const ProgramEnergy& energy) {
  return fmt::format("{} programs in {} readings", energy.programs.size(), energy.readings.size());
}
std::string show(const Failed& failed) { return failed.text; }

}  // namespace

Response handle_request(User& user, const Request& request) {
  auto result = std::visit([&](const auto& asked) { return perform(user, asked); }, request);
  const Response response = result ? *std::move(result) : Failed{result.error().on_one_line()};

  const bool failed = std::holds_alternative<Failed>(response);
  const auto text = [](const auto& message) { return show(message); };
  logging::write({.level = failed ? logging::Level::Warn : logging::Level::Info,
                  .target = "sysknob",
                  .message = fmt::format("{}{}: {}", std::visit(text, request),
                                         failed ? " failed" : "", std::visit(text, response)),
                  .fields = {}});
  return response;
}

}  // namespace sysknob
