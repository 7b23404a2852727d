/*
 * Builds socket addresses that hold while the folder's descriptor stays open.
 */
#include "platform/socket_address.h"

#include <sys/socket.h>

#include <fmt/format.h>

namespace platform {

Result<sockaddr_un> socket_address(const Descriptor& folder, std::string_view name) {
  sockaddr_un address = {.sun_family = AF_UNIX, .sun_path = {}};
  const std::string path = fmt::format("/proc/self/fd/{}/{}", folder.number(), name);
  // One byte stays zero to end the path: with descriptor 5, names have up to 91 bytes.
  if (name.empty() || name.contains('/') || path.size() >= sizeof address.sun_path) {
    return failure(kInvalidName);
  }
  path.copy(address.sun_path, path.size());
  return address;
}

}  // namespace platform
