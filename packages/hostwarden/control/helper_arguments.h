// What the launcher may tell a helper on its command line.
#pragma once

#include <expected>
#include <string>
#include <vector>

#include "hostwarden/control/messages.h"
#include "platform/process.h"

namespace hostwarden {

/// The arguments that the helper is started with, or why those of the request won't do.
std::expected<std::vector<std::string>, std::string> helper_arguments(const Launch& request,
                                                                      pid_t client);

}  // namespace hostwarden
