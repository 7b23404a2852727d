// The two trace sessions of a recording.
#pragma once

#include <filesystem>

#include "helper/trace_session.h"
#include "platform/accounts.h"

namespace tracetap {

/// For whom is recorded.
struct Launcher {
  std::uint32_t process;
  std::string package;  // its full name; empty for a launcher that isn't installed as one
  platform::Account user;
};

/// The kernel's session is the last member, so that it stops first.
struct Sessions {
  helper::TraceSession javascript;
  helper::TraceSession kernel;
};

/// Whether somebody else has stopped one of them.
inline bool has_stopped(const Sessions& sessions) {
  return sessions.kernel.has_stopped() || sessions.javascript.has_stopped();
}

/// First stops what earlier helpers left: sessions for the same launcher, and those whose launcher
/// is gone.
helper::Result<Sessions> start_sessions(const Launcher& launcher);

/// Writes what a session has recorded into a file, and returns how many events it could not take.
helper::Result<std::uint32_t> take_snapshot(const std::string& session,
                                            const std::filesystem::path& file);

/// Whether both fit into the room that the system has for them.
helper::Result<void> check_lengths(std::string_view session, std::string_view file);

}  // namespace tracetap
