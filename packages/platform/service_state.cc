#include "platform/service_state.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <cerrno>
#include <cstddef>
#include <cstdio>

#include "platform/files.h"

namespace platform {
namespace {

template <class Value>
Result<void> write_value(const Descriptor& file, const Value& value, std::size_t position) {
  const std::string_view bytes(reinterpret_cast<const char*>(&value), sizeof value);
  return write_at(file, bytes, static_cast<std::int64_t>(position));
}

}  // namespace

Result<ServiceStatus> read_state(const Descriptor& file) {
  // Everyone may read the file, and so hold a lock for reading, which says nothing.
  struct flock lock = {};
  lock.l_type = F_RDLCK;
  if (fcntl(file.number(), F_OFD_GETLK, &lock) != 0) return last_failure();
  StoredState stored;
  if (pread(file.number(), &stored, sizeof stored, 0) < 0) return last_failure();

  const ServiceStatus& reported = stored.reported;
  const bool said_goodbye = reported.state == ServiceState::Stopped;
  if (lock.l_type != F_UNLCK) {
    if (said_goodbye || stored.stop_requested) return ServiceStatus{ServiceState::Stopping, 0};
    return reported;
  }
  return ServiceStatus{ServiceState::Stopped, said_goodbye ? reported.exit_code : kProcessAborted};
}

Result<Descriptor> create_state(const std::filesystem::path& path) {
  // A new file, which nobody else has open, and which is complete when others find it.
  const std::filesystem::path fresh = path.native() + ".new";
  if (unlink(fresh.c_str()) != 0 && errno != ENOENT) return last_failure();
  Descriptor file(open(fresh.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
  if (!file) return last_failure();
  struct flock lock = {};
  lock.l_type = F_WRLCK;
  if (fcntl(file.number(), F_OFD_SETLK, &lock) != 0) return last_failure();
  TRY(write_value(file, StoredState(), 0));
  if (fchmod(file.number(), 0644) != 0 || rename(fresh.c_str(), path.c_str()) != 0) {
    return last_failure();
  }
  return file;
}

Result<void> write_report(const Descriptor& file, ServiceStatus status) {
  return write_value(file, status, offsetof(StoredState, reported));
}

Result<void> write_stop_request(const Descriptor& file) {
  return write_value(file, true, offsetof(StoredState, stop_requested));
}

}  // namespace platform
