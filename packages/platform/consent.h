// Whether the programs of a user may use the camera or the microphone, as the system's service
// camsvc keeps it. It is the program `camsvc` in the system folder:
//   camsvc read CAPABILITY SID           prints the consent, and 1 behind it if another decides it
//   camsvc change CAPABILITY SID VALUE
// Its exit code is the system's error.
#pragma once

#include <optional>
#include <string>

#include "platform/child.h"

namespace platform {

struct Consent {
  std::int32_t value;
  /// By a policy or the setting for all users, so that the user's own has no effect.
  bool decided_elsewhere;
};

/// A change that camsvc makes in its own time, and ends even if nobody asks any more.
class ConsentChange {
 public:
  explicit ConsentChange(Child request) : request_(std::move(request)) {}

  /// Nothing while camsvc works longer than one waits.
  std::optional<Result<void>> outcome(Patience patience) const;
  void end() const { request_.kill(1); }

 private:
  Child request_;
};

/// The consents for one capability: "webcam", "microphone".
class ConsentManager {
 public:
  /// Fails where the machine has no camsvc.
  static Result<ConsentManager> open(std::string_view capability);

  /// A camsvc that takes longer is ended.
  Result<Consent> read(const std::string& sid, Patience patience) const;
  Result<ConsentChange> change(const std::string& sid, std::int32_t value) const;

 private:
  ConsentManager(std::filesystem::path program, std::string_view capability)
      : program_(std::move(program)), capability_(capability) {}

  std::filesystem::path program_;
  std::string capability_;
};

}  // namespace platform
