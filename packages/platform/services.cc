#include "platform/services.h"

#include <fcntl.h>
#include <sys/socket.h>
#include <sys/stat.h>

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include "base/utf8.h"
#include "platform/child.h"
#include "platform/command_line.h"
#include "platform/files.h"
#include "platform/lock.h"
#include "platform/machine_folder.h"
#include "platform/new_files.h"
#include "platform/own_program.h"
#include "platform/service_state.h"
#include "platform/socket_address.h"

namespace platform {

NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(ServiceRecord, image_path, display_name, description, type,
                                   start, error_control, account)

namespace {

namespace fs = std::filesystem;
using nlohmann::json;

constexpr const char* kDeleted = "deleted";
constexpr std::size_t kLongestRecord = 1 << 16;

/// Where a service's files lie. Nobody else changes them while this lives.
struct Files {
  static Result<Files> of(std::string_view name) {
    const fs::path path = TRY(machine_folder("services"));
    Descriptor lock = TRY(lock_own_folder(path));
    Descriptor folder(open(path.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
    if (!folder) return last_failure();
    const auto file = [&](std::string_view suffix) {
      return path / fmt::format("{}.{}", name, suffix);
    };
    return Files{file("json"), file("state"), file("control"), std::move(folder), std::move(lock)};
  }

  fs::path record;
  fs::path state;
  fs::path control;
  Descriptor folder;
  Descriptor lock;
};

Result<ServiceStatus> status_of(const Files& files) {
  const Descriptor file(open(files.state.c_str(), O_RDONLY | O_CLOEXEC));
  if (file) return read_state(file);
  if (errno != ENOENT) return last_failure();
  return ServiceStatus{ServiceState::Stopped, 0};  // it never ran
}

/// The record of a service that is installed. One without sense is none: the next installation
/// writes it anew.
Result<ServiceRecord> find(const Files& files) {
  const auto text = read_file(files.record, kLongestRecord);
  if (!text) {
    return failure(text.error().code == kFileNotFound ? kServiceDoesNotExist : text.error().code);
  }
  ServiceRecord record;
  bool is_deleted;
  try {
    const json content = json::parse(*text);
    record = content;
    is_deleted = content.value(kDeleted, false);
  } catch (const json::exception&) {
    return failure(kServiceDoesNotExist);
  }
  if (!is_deleted) return record;
  if (TRY(status_of(files)).state != ServiceState::Stopped) return failure(kServiceMarkedForDelete);
  for (const fs::path& file : {files.state, files.control, files.record}) {
    std::error_code ignored;  // the next look tries again
    fs::remove(file, ignored);
  }
  return failure(kServiceDoesNotExist);
}

Result<void> write_record(const Files& files, const ServiceRecord& record, bool deleted = false) {
  if (!is_utf8(record.image_path)) return failure(kInvalidName);
  json content = record;
  content[kDeleted] = deleted;
  // Everyone may ask for the state of a service.
  const Descriptor file = TRY(replace_file(files.record, content.dump(2), Readers::Everyone));
  if (fsync(file.number()) != 0) return last_failure();  // a power cut could leave it empty
  return {};
}

/// The socket on which the service is told to stop.
Result<Descriptor> make_control(const Files& files) {
  Descriptor socket(::socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0));
  if (!socket) return last_failure();
  const sockaddr_un address = TRY(socket_address(files.folder, files.control.filename().native()));
  unlink(files.control.c_str());
  // Before the name exists: only who started the service may stop it.
  if (fchmod(socket.number(), 0600) != 0 ||
      bind(socket.number(), reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) {
    return last_failure();
  }
  return socket;
}

}  // namespace

Result<void> create_service(std::string_view name, const ServiceRecord& record) {
  const Files files = TRY(Files::of(name));
  const auto existing = find(files);
  if (existing) return failure(kServiceExists);
  if (existing.error().code != kServiceDoesNotExist) return Failure(existing.error());
  return write_record(files, record);
}

Result<void> change_service(std::string_view name, const ServiceRecord& record) {
  const Files files = TRY(Files::of(name));
  TRY(find(files));
  return write_record(files, record);
}

Result<void> delete_service(std::string_view name) {
  const Files files = TRY(Files::of(name));
  return write_record(files, TRY(find(files)), true);
}

Result<ServiceStatus> query_service(std::string_view name) {
  const Files files = TRY(Files::of(name));
  TRY(find(files));
  return status_of(files);
}

Result<void> start_service(std::string_view name) {
  const Files files = TRY(Files::of(name));
  const std::vector<std::string> command = split_command_line(TRY(find(files)).image_path);
  if (command.empty()) return failure(kFileNotFound);

  if (TRY(status_of(files)).state != ServiceState::Stopped) return failure(kServiceAlreadyRunning);
  const Descriptor state = TRY(create_state(files.state));
  const Descriptor control = TRY(make_control(files));
  const fs::path machine = machine_folder();  // which the variable may name as seen from here
  TRY(Child::start({.program = command.front(),
                    .arguments = {command.begin() + 1, command.end()},
                    .environment = environment_with({fmt::format("{}={}", kServiceVariable, name),
                                                     "KESTRIX_MACHINE=" + machine.native()}),
                    .folder = "/",
                    .descriptors = {-1, -1, -1, state.number(), control.number()},
                    .new_session = true}));
  return {};
}

Result<void> stop_service(std::string_view name) {
  const Files files = TRY(Files::of(name));
  TRY(find(files));
  if (TRY(status_of(files)).state == ServiceState::Stopped) return failure(kServiceNotActive);

  const Descriptor state(open(files.state.c_str(), O_WRONLY | O_CLOEXEC));
  const Descriptor socket(::socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0));
  if (!state || !socket) return last_failure();
  const sockaddr_un address = TRY(socket_address(files.folder, files.control.filename().native()));
  // A request is a datagram of any content. Where no more of them fit, the service has its request.
  if (sendto(socket.number(), "", 1, MSG_DONTWAIT | MSG_NOSIGNAL,
             reinterpret_cast<const sockaddr*>(&address), sizeof address) < 0 &&
      errno != EAGAIN) {
    return errno == ECONNREFUSED ? failure(kServiceNotActive) : last_failure();
  }
  return write_stop_request(state);
}

Result<std::vector<std::string>> automatic_services() {
  std::vector<std::string> names;
  for (const fs::path& file : TRY(entries_of(TRY(machine_folder("services"))))) {
    if (file.extension() != ".json") continue;
    const std::string name = file.stem();
    const auto record = find(TRY(Files::of(name)));
    const std::uint32_t error = record ? 0 : record.error().code;
    if (error == kServiceDoesNotExist || error == kServiceMarkedForDelete) continue;
    if (!record || record->start == kAutomaticStart) names.push_back(name);
  }
  return names;
}

}  // namespace platform
