// Why a command of the service failed. What was being done stands around the reason: for people as
// "Failed to install service: Failed to create service: IO error in winapi call", for the log as
// "Install(CreateService(Winapi(Access is denied. (os error 5))))".
#pragma once

#include <expected>
#include <string>

#include "base/error_chain.h"
#include "log/event.h"
#include "platform/error.h"

namespace hostwarden {

struct ErrorKind {
  const char* name;
  const char* text;  // {} is the text of the cause
};

constexpr ErrorKind kWinapi = {"Winapi", "IO error in winapi call"};
constexpr ErrorKind kCreateService = {"CreateService", "Failed to create service: {}"};
constexpr ErrorKind kWindowsService = {"WindowsService", "Windows service error: {}"};
constexpr ErrorKind kFs = {"Fs", "Filesystem error: {}"};
constexpr ErrorKind kInstall = {"Install", "Failed to install service: {}"};

struct ServiceError {
  explicit ServiceError(std::string text);
  ServiceError(const platform::Error& error);
  ServiceError(const ErrorKind& kind, const ServiceError& cause);

  /// As commands return it.
  operator ErrorChain() const { return chain; }
  logging::Field field() const { return {"error", logging::Shown{debug}}; }

  ErrorChain chain;
  std::string debug;
};

template <class T>
using ServiceResult = std::expected<T, ServiceError>;

/// A call of the service manager that failed.
ServiceError manager_error(const platform::Error& error);
inline std::unexpected<ServiceError> manager_failure(const platform::Error& error) {
  return std::unexpected(manager_error(error));
}

}  // namespace hostwarden
