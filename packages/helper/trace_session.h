#pragma once

#include <string>

#include "helper/result.h"
#include "platform/trace_session.h"

namespace helper {

/// A trace session that goes on as long as this lives. Another one that took its name meanwhile
/// isn't touched.
class TraceSession {
 public:
  /// `keeping` begins the warning for a session that can't be stopped.
  static Result<TraceSession> start(std::string name, const platform::TraceSettings& settings,
                                    std::string keeping);
  TraceSession(TraceSession&&) = default;
  ~TraceSession();

  const std::string& name() const { return name_; }
  /// Whether somebody else has stopped it.
  bool has_stopped() const { return platform::has_stopped(session_); }

 private:
  TraceSession(platform::Descriptor session, std::string name, std::string keeping)
      : session_(std::move(session)), name_(std::move(name)), keeping_(std::move(keeping)) {}

  platform::Descriptor session_;
  std::string name_;
  std::string keeping_;
};

/// The names of sessions tell whose they are: behind a prefix stand the process ids of the launcher
/// and, for some, of the helper, as in "1234-5678". None where `name` doesn't fit.
std::vector<std::uint32_t> owners_of(std::string_view name, std::string_view prefix);

/// One that somebody else has stopped is as good.
Result<void> stop_trace_session(const std::string& name);

}  // namespace helper
