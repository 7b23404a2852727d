#include "platform/pipe_names.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <chrono>
#include <cstdio>

#include <fmt/format.h>

#include "platform/files.h"
#include "platform/lock.h"
#include "platform/machine_folder.h"
#include "platform/socket_address.h"

namespace platform {
namespace {

Result<Descriptor> open_folder() {
  const auto folder = TRY(machine_folder("pipes"));
  // Every user's programs make pipes; only the owner of one may remove it. The folder's owner says
  // so at every look, since a program may have been killed when it had just made the folder.
  chmod(folder.c_str(), 01777);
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

/// Renames a socket to the name of whatever stands there. In one step: a stranger who waits for the
/// moment in between would get the name.
bool replace_entry(const Descriptor& folder, const std::string& socket, const std::string& name) {
  const int place = folder.number();
  while (renameat(place, socket.c_str(), place, name.c_str()) != 0) {
    if (errno != EISDIR) return false;
    // A folder doesn't give way to a socket, but they can change places.
    if (renameat2(place, socket.c_str(), place, name.c_str(), RENAME_EXCHANGE) == 0) return true;
    if (errno != ENOENT) return false;
  }
  return true;
}

}  // namespace

Result<PipeName> PipeName::create(std::string_view name, int socket_type, PipeAccess access,
                                  int backlog) {
  Descriptor folder = TRY(open_folder());
  const sockaddr_un wanted = TRY(socket_address(folder, name));
  // Programs look at a name and take it one after the other. Those of other users than the
  // machine's owner have names that nobody else wants.
  const Descriptor lock = TRY(lock_own_folder(machine_folder()));
  if (access == PipeAccess::Owner || !is_strange(folder, std::string(name))) {
    const auto server = connect_to(wanted, socket_type);
    if (server || server.error().code == kPipeBusy) return failure(kAccessDenied);
  }
  const auto now = std::chrono::steady_clock::now().time_since_epoch().count();
  return serve(std::move(folder), fmt::format(".{:x}", now), name, socket_type, access, backlog);
}

Result<PipeName> PipeName::create_random(std::string_view name, int socket_type, int backlog) {
  return serve(TRY(open_folder()), fmt::format(".{}", name), name, socket_type, PipeAccess::Owner,
               backlog);
}

Result<PipeName> PipeName::serve(Descriptor folder, std::string first_name, std::string_view name,
                                 int socket_type, PipeAccess access, int backlog) {
  const sockaddr_un address = TRY(socket_address(folder, first_name));
  Descriptor socket = TRY(make_socket(socket_type));
  if (bind(socket.number(), reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) {
    return last_failure();
  }
  PipeName result(std::move(folder), std::move(first_name), std::move(socket));
  std::string last_name(name);
  const mode_t mode = access == PipeAccess::Everyone ? 0666 : 0600;
  if (fchmodat(result.folder_.number(), result.name_.c_str(), mode, 0) != 0 ||
      listen(result.descriptor(), backlog) != 0 ||
      !replace_entry(result.folder_, result.name_, last_name)) {
    return last_failure();
  }
  result.name_ = std::move(last_name);
  return result;
}

PipeName::PipeName(Descriptor folder, std::string name, Descriptor socket)
    : folder_(std::move(folder)), name_(std::move(name)), socket_(std::move(socket)) {}

PipeName::~PipeName() {
  // While the socket still listens nobody else can take the name, so it is ours that goes.
  if (socket_) unlinkat(folder_.number(), name_.c_str(), 0);
}

void remove_left_pipes(std::string_view prefix) {
  const auto folder = open_folder();
  if (!folder) return;
  for (const auto& entry : entries_of(path_of(*folder)).value_or(Paths())) {
    const std::string name = entry.filename();
    const auto address = socket_address(*folder, name);
    if (!address || !name.starts_with(prefix)) continue;
    // A pipe that is served refuses a socket of another type, without its program noticing.
    const auto server = connect_to(*address, SOCK_DGRAM);
    if (!server && server.error().code == kFileNotFound) {
      unlinkat(folder->number(), name.c_str(), 0);
    }
  }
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
