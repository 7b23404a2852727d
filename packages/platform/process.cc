#include "platform/process.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/stat.h>

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <sstream>

#include <fmt/format.h>

extern "C" {  // which the header forgets
#include <sys/pidfd.h>
}

namespace platform {
namespace {

std::optional<std::uint64_t> read_start_time(pid_t id) {
  std::ifstream file(fmt::format("/proc/{}/stat", id));
  const std::string text((std::istreambuf_iterator<char>(file)), {});
  if (text.empty()) return std::nullopt;
  // The name before the last bracket may hold blanks and brackets; the start is field 22.
  std::istringstream fields(text.substr(text.rfind(')') + 1));
  std::string field;
  for (int number = 3; number <= 22; ++number) fields >> field;
  return std::stoull(field);
}

}  // namespace

Result<Process> Process::open(pid_t id) {
  Descriptor descriptor(pidfd_open(id, 0));
  if (!descriptor) return last_failure();
  return Process(id, std::move(descriptor));
}

bool Process::has_ended() const { return wait({.time = std::chrono::milliseconds(0)}).has_value(); }

Result<void> Process::wait(Patience patience) const {
  return wait_for(descriptor_.number(), POLLIN, patience);
}

Result<std::uint64_t> Process::start_time() const {
  const auto time = read_start_time(id_);
  if (!time || has_ended()) return failure(kInvalidParameter);
  return *time;
}

std::uint64_t own_start_time() { return read_start_time(getpid()).value(); }

bool is_running(std::uint32_t id) {
  const auto process = Process::open(static_cast<pid_t>(id));
  return process && !process->has_ended();
}

Result<std::vector<Process>> processes_of(uid_t user) {
  std::vector<Process> processes;
  std::error_code error;
  std::filesystem::directory_iterator folders("/proc", error);
  if (error) return Failure(error_from(error.value()));
  for (const auto& folder : folders) {
    const pid_t id = std::atoi(folder.path().filename().c_str());
    struct stat status;
    if (id == 0 || stat(folder.path().c_str(), &status) != 0 || status.st_uid != user) continue;
    // One that ended meanwhile doesn't run any more.
    if (auto process = Process::open(id)) processes.push_back(*std::move(process));
  }
  return processes;
}

Result<ProcessImage> image_of(const Process& process) {
  const std::string link = fmt::format("/proc/{}/exe", process.id());
  ProcessImage image = {Descriptor(open(link.c_str(), O_RDONLY | O_CLOEXEC)), {}};
  if (!image.file) return last_failure();
  std::error_code error;
  image.path = std::filesystem::read_symlink(link, error);
  if (error) return Failure(error_from(error.value()));
  if (process.has_ended()) return failure(kInvalidParameter);  // the id may mean another by now

  struct stat opened, standing;
  if (fstat(image.file.number(), &opened) != 0 || stat(image.path.c_str(), &standing) != 0) {
    return last_failure();
  }
  if (opened.st_dev != standing.st_dev || opened.st_ino != standing.st_ino) {
    return failure(kFileNotFound);
  }
  return image;
}

}  // namespace platform
