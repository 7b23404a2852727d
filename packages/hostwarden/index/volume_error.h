// Why a volume could not be read.
#pragma once

#include <expected>
#include <string>

#include "base/error_chain.h"
#include "platform/error.h"

namespace hostwarden {

struct VolumeError {
  enum Kind { Windows, InvalidVolumeData, Cancelled };

  VolumeError(platform::Error system) : kind(Windows), system(system) {}
  VolumeError(Kind kind) : kind(kind) {}

  /// "Windows API error: Access is denied. (0x80070005)", and the system's error as the cause.
  ErrorChain chain() const;
  /// For the log: "Windows(...)"
  std::string debug_text() const;

  Kind kind;
  platform::Error system{0};  // of `Windows`
};

template <class T>
using VolumeResult = std::expected<T, VolumeError>;

}  // namespace hostwarden
