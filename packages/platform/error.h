// Errors of the operating system, under the numbers that peers and logs know.
#pragma once

#include <cstdint>
#include <expected>
#include <string>
#include <string_view>

#include "base/try.h"

namespace platform {

/// Numbers that somebody here raises or acts on; others are passed on as they come.
enum ErrorCode : std::uint32_t {
  kFileNotFound = 2,
  kPathNotFound = 3,
  kTooManyOpenFiles = 4,
  kAccessDenied = 5,
  kNotEnoughMemory = 8,
  kInvalidData = 13,
  kSharingViolation = 32,
  kHandleEof = 38,
  kInvalidParameter = 87,
  kNoProcessSlots = 89,
  kBrokenPipe = 109,
  kDiskFull = 112,
  kInvalidName = 123,
  kNoMoreThreads = 164,
  kAlreadyExists = 183,
  kFileTooLarge = 223,
  kPipeBusy = 231,
  kNoData = 232,
  kPipeNotConnected = 233,
  kMoreData = 234,
  kNoFolder = 267,
  kCloudFileAccessDenied = 395,
  kPipeListening = 536,
  kAborted = 995,
  kNoToken = 1008,
  kServiceAlreadyRunning = 1056,
  kServiceDoesNotExist = 1060,
  kServiceNotActive = 1062,
  kNotStartedAsService = 1063,
  kProcessAborted = 1067,
  kServiceMarkedForDelete = 1072,
  kServiceExists = 1073,
  kJournalEntryDeleted = 1181,
  kPrivilegeNotHeld = 1300,
  kTimeout = 1460,
  kNoSuchSession = 4201,
};

struct Error {
  std::uint32_t code;  // the system's own, or a result code with the top bit set

  /// What the system says about the number; empty where it says nothing.
  std::string_view message() const;
  /// The number as a 32-bit result code: 5 is 0x80070005.
  std::uint32_t result_code() const;

  bool operator==(const Error&) const = default;
};

template <class T>
using Result = std::expected<T, Error>;
using Failure = std::unexpected<Error>;

/// The error behind an `errno`.
Error error_from(int system_number);
/// The same for the call that just failed.
Error last_error();
inline Failure failure(std::uint32_t code) { return Failure(Error{code}); }
inline Failure last_failure() { return Failure(last_error()); }

/// "Access is denied. (0x80070005)"; the code alone where there is no text.
std::string with_result_code(std::string_view text, std::uint32_t result_code);
std::string with_result_code(const Error& error);
/// "Access is denied. (os error 5)"; "os error 5" where there is no text.
std::string with_os_error(const Error& error);

}  // namespace platform
