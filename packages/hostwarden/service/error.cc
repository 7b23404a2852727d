#include "hostwarden/service/error.h"

#include <fmt/format.h>

namespace hostwarden {

ServiceError::ServiceError(std::string text) : chain(text), debug(std::move(text)) {}

ServiceError::ServiceError(const platform::Error& error)
    : ServiceError(platform::with_os_error(error)) {}

ServiceError::ServiceError(const ErrorKind& kind, const ServiceError& cause)
    : chain(fmt::format(fmt::runtime(kind.text), cause.chain.text()), cause.chain),
      debug(fmt::format("{}({})", kind.name, cause.debug)) {}

ServiceError manager_error(const platform::Error& error) {
  return {kWindowsService, {kWinapi, error}};
}

}  // namespace hostwarden
