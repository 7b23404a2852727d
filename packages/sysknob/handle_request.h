#pragma once

#include "sysknob/messages.h"
#include "sysknob/user.h"

namespace sysknob {

Response handle_request(User& user, const Request& request);

}  // namespace sysknob
