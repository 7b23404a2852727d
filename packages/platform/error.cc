#include "platform/error.h"

#include <cerrno>

#include <fmt/format.h>

namespace platform {
namespace {

constexpr std::uint32_t kGeneralFailure = 31;

struct Row {
  std::uint32_t code;
  std::string_view message;
};

constexpr Row kMessages[] = {
    {0, "The operation completed successfully."},
    {kFileNotFound, "The system cannot find the file specified."},
    {kPathNotFound, "The system cannot find the path specified."},
    {kTooManyOpenFiles, "The system cannot open the file."},
    {kAccessDenied, "Access is denied."},
    {6, "The handle is invalid."},
    {kNotEnoughMemory, "Not enough memory resources are available to process this command."},
    {kInvalidData, "The data is invalid."},
    {17, "The system cannot move the file to a different disk drive."},
    {kGeneralFailure, "A device attached to the system is not functioning."},
    {kSharingViolation,
     "The process cannot access the file because it is being used by another process."},
    {kHandleEof, "Reached the end of the file."},
    {kInvalidParameter, "The parameter is incorrect."},
    {kNoProcessSlots, "The system cannot start another process at this time."},
    {kBrokenPipe, "The pipe has been ended."},
    {kDiskFull, "There is not enough space on the disk."},
    {kInvalidName, "The filename, directory name, or volume label syntax is incorrect."},
    {145, "The directory is not empty."},
    {kNoMoreThreads, "No more threads can be created in the system."},
    {kAlreadyExists, "Cannot create a file when that file already exists."},
    {193, "This is not a valid application."},
    {206, "The filename or extension is too long."},
    {kFileTooLarge, "The file size exceeds the limit allowed and cannot be saved."},
    {kPipeBusy, "All pipe instances are busy."},
    {kNoData, "The pipe is being closed."},
    {kPipeNotConnected, "No process is on the other end of the pipe."},
    {kMoreData, "More data is available."},
    {kNoFolder, "The directory name is invalid."},
    {kCloudFileAccessDenied, "Access to the cloud file is denied."},
    {kPipeListening, "Waiting for a process to open the other end of the pipe."},
    {kAborted,
     "The I/O operation has been aborted because of either a thread exit or an application "
     "request."},
    {kNoToken, "An attempt was made to reference a token that does not exist."},
    {kServiceAlreadyRunning, "An instance of the service is already running."},
    {kServiceDoesNotExist, "The specified service does not exist as an installed service."},
    {kServiceNotActive, "The service has not been started."},
    {kNotStartedAsService, "The service process could not connect to the service controller."},
    {kProcessAborted, "The process terminated unexpectedly."},
    {kServiceMarkedForDelete, "The specified service has been marked for deletion."},
    {kServiceExists, "The specified service already exists."},
    {1117, "The request could not be performed because of an I/O device error."},
    {kJournalEntryDeleted, "The journal entry has been deleted from the journal."},
    {kPrivilegeNotHeld, "Not all privileges or groups referenced are assigned to the caller."},
    {kTimeout, "This operation returned because the timeout period expired."},
    {1921, "The name of the file cannot be resolved by the system."},
    {kNoSuchSession,
     "The instance name passed was not recognized as valid by a WMI data provider."},
};

struct Origin {
  int system_number;
  std::uint32_t code;
};

constexpr Origin kOrigins[] = {
    {ENOENT, kFileNotFound},
    {ENOTDIR, kPathNotFound},
    {EACCES, kAccessDenied},
    {EPERM, kAccessDenied},
    {EROFS, kAccessDenied},
    {EISDIR, kAccessDenied},
    {EBADF, 6},
    {ESRCH, kInvalidParameter},
    {ENOMEM, kNotEnoughMemory},
    {EMFILE, kTooManyOpenFiles},
    {ENFILE, kTooManyOpenFiles},
    {EXDEV, 17},
    {EBUSY, kSharingViolation},
    {ETXTBSY, kSharingViolation},
    {EAGAIN, kSharingViolation},
    {EEXIST, kAlreadyExists},
    {ENOTEMPTY, 145},
    {EINVAL, kInvalidParameter},
    {EPIPE, kNoData},
    {ECONNRESET, kBrokenPipe},
    {ECONNREFUSED, kFileNotFound},
    {ENOTCONN, kPipeNotConnected},
    {ENOSPC, kDiskFull},
    {EDQUOT, kDiskFull},
    {EFBIG, kFileTooLarge},
    {ENAMETOOLONG, 206},
    {E2BIG, 206},
    {ELOOP, 1921},
    {ENOEXEC, 193},
    {EIO, 1117},
    {ETIMEDOUT, kTimeout},
};

}  // namespace

std::string_view Error::message() const {
  for (const Row& row : kMessages) {
    if (row.code == code) return row.message;
  }
  return {};
}

std::uint32_t Error::result_code() const {
  if (code == 0 || code & 0x80000000) return code;
  return 0x80070000 | (code & 0xFFFF);
}

Error error_from(int system_number) {
  for (const Origin& origin : kOrigins) {
    if (origin.system_number == system_number) return {origin.code};
  }
  return {kGeneralFailure};
}

Error last_error() { return error_from(errno); }

std::string with_result_code(std::string_view text, std::uint32_t result_code) {
  if (text.empty()) return fmt::format("0x{:08X}", result_code);
  return fmt::format("{} (0x{:08X})", text, result_code);
}

std::string with_result_code(const Error& error) {
  return with_result_code(error.message(), error.result_code());
}

std::string with_os_error(const Error& error) {
  if (error.message().empty()) return fmt::format("os error {}", error.code);
  return fmt::format("{} (os error {})", error.message(), error.code);
}

}  // namespace platform
