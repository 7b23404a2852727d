#pragma once

#include "sysknob/messages.h"

namespace sysknob {

/// Whom the launcher runs for; everything is done to this user's settings alone.
struct User {
  std::string sid;
};

Response handle_request(User& user, const Request& request);

}  // namespace sysknob
