#include "platform/pipe_names.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>

#include <fmt/format.h>

#include "platform/machine_folder.h"
#include "platform/socket_address.h"

namespace platform {
namespace {

Result<Descriptor> open_folder() {
  const auto folder = TRY(machine_folder("pipes"));
  Descriptor descriptor(open(folder.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
  if (!descriptor) return last_failure();
  return descriptor;
}

Result<Descriptor> make_socket(int type) {
  Descriptor socket(::socket(AF_UNIX, type | SOCK_CLOEXEC | SOCK_NONBLOCK, 0));
  if (!socket) return last_failure();
  return socket;
}

Result<Descriptor> connect_to(const sockaddr_un& address, int socket_type) {
  Descriptor socket = TRY(make_socket(socket_type));
  const auto* const generic = reinterpret_cast<const sockaddr*>(&address);
  if (connect(socket.number(), generic, sizeof address) == 0) return socket;
  if (errno == EAGAIN) return failure(kPipeBusy);
  return last_failure();
}

bool is_strange(const Descriptor& folder, const std::string& name) {
  struct stat entry;
  return fstatat(folder.number(), name.c_str(), &entry, AT_SYMLINK_NOFOLLOW) == 0 &&
         entry.st_uid != geteuid();
}

/// Held while a user's programs look at a name and take it, one after the other.
Result<Descriptor> lock_names(const Descriptor& folder) {
  const std::string name = fmt::format(".lock-{}", geteuid());
  Descriptor lock(
      openat(folder.number(), name.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600));
  if (!lock || flock(lock.number(), LOCK_EX) != 0) return last_failure();
  return lock;
}

}  // namespace

Result<PipeName> PipeName::create(std::string_view name, int socket_type, PipeAccess access,
                                  int backlog) {
  Descriptor folder = TRY(open_folder());
  const sockaddr_un address = TRY(socket_address(folder, name));
  Descriptor socket = TRY(make_socket(socket_type));
  const Descriptor lock = TRY(lock_names(folder));

  const std::string entry(name);
  if (access == PipeAccess::Owner || !is_strange(folder, entry)) {
    const auto server = connect_to(address, socket_type);
    if (server || server.error().code == kPipeBusy) return failure(kAccessDenied);
  }
  unlinkat(folder.number(), entry.c_str(), 0);
  // Before the name exists: nobody gets in between.
  if (fchmod(socket.number(), 0600) != 0) return last_failure();
  const auto* const generic = reinterpret_cast<const sockaddr*>(&address);
  if (bind(socket.number(), generic, sizeof address) != 0) {
    return errno == EADDRINUSE ? failure(kAccessDenied) : last_failure();
  }
  PipeName result(std::move(folder), entry, std::move(socket));
  if (listen(result.descriptor(), backlog) != 0) return last_failure();
  if (access == PipeAccess::Everyone &&
      fchmodat(result.folder_.number(), entry.c_str(), 0666, 0) != 0) {
    return last_failure();
  }
  return result;
}

PipeName::PipeName(Descriptor folder, std::string name, Descriptor socket)
    : folder_(std::move(folder)), name_(std::move(name)), socket_(std::move(socket)) {}

PipeName::~PipeName() {
  // While the socket still listens nobody else can take the name, so it is ours that goes.
  if (socket_) unlinkat(folder_.number(), name_.c_str(), 0);
}

Result<Descriptor> connect_to_pipe(std::string_view name, int socket_type) {
  const Descriptor folder = TRY(open_folder());
  return connect_to(TRY(socket_address(folder, name)), socket_type);
}

Result<ucred> peer_of(int socket) {
  ucred peer;
  socklen_t size = sizeof peer;
  if (getsockopt(socket, SOL_SOCKET, SO_PEERCRED, &peer, &size) != 0) return last_failure();
  return peer;
}

}  // namespace platform
