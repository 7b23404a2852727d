// The two ways in which a helper is started. Both return its process id and don't wait for it. A
// user has only so many helpers at the same time: any program can have the launcher ask for more.
#pragma once

#include <expected>
#include <string>
#include <vector>

#include "hostwarden/control/messages.h"
#include "hostwarden/trust/caller.h"
#include "hostwarden/trust/signer.h"

namespace hostwarden {

/// Under the service's own account.
std::expected<pid_t, Failed> start_as_service(const VerifiedFile& program,
                                              std::vector<std::string> arguments,
                                              const Caller& client);

/// As the user of the client's session, who must be allowed to administer the machine.
std::expected<pid_t, Failed> start_in_session(const VerifiedFile& program,
                                              std::vector<std::string> arguments,
                                              const Caller& client);

}  // namespace hostwarden
