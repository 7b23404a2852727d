#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "platform/consent.h"

namespace sysknob {

/// Whom the launcher runs for; everything is done to this user's settings alone.
struct User {
  std::string sid;
  /// The last change of each capability, which the system may still be making.
  std::map<std::string_view, std::optional<platform::ConsentChange>> changes = {};
};

}  // namespace sysknob
