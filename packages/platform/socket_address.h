#pragma once

#include <string_view>

#include <sys/un.h>

#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

/// The address of a socket with this name in an open folder, by way of its descriptor: the paths of
/// sockets end at 107 bytes.
Result<sockaddr_un> socket_address(const Descriptor& folder, std::string_view name);

}  // namespace platform
