#include "platform/process.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include <algorithm>
#include <array>
#include <charconv>

#include <fmt/format.h>

#include "base/parse_unsigned.h"
#include "platform/files.h"
#include "platform/pipe_names.h"

extern "C" {  // which the header forgets
#include <sys/pidfd.h>
}

namespace platform {
namespace {

/// What `/proc/ID/stat` tells, by its place there.
enum Place { kState = 3, kParent = 4, kFaultsOfChildren = 11, kThreads = 20, kStartTime = 22 };
using Stat = std::array<std::uint64_t, kStartTime + 1>;

std::optional<Stat> read_stat(std::int64_t id) {
  const std::string text = read_kernel_file(fmt::format("/proc/{}/stat", id));
  if (text.empty()) return std::nullopt;
  // The name, which is the second, may hold blanks and brackets. The state is a letter.
  const char* at = &text[text.rfind(')') + 2];
  Stat stat = {};
  stat[kState] = static_cast<unsigned char>(*at++);
  for (std::size_t place = kParent; place < stat.size(); ++place) {
    std::int64_t number = 0;  // some are negative, but none of those above
    at = std::from_chars(at + 1, &text.back(), number).ptr;
    stat[place] = static_cast<std::uint64_t>(number);
  }
  return stat;
}

/// Processes and threads have folders that their ids name, among others.
Result<std::vector<std::uint32_t>> ids_in(const std::filesystem::path& folder) {
  std::vector<std::uint32_t> ids;
  for (const auto& entry : TRY(entries_of(folder))) {
    if (const auto id = parse_unsigned<std::uint32_t>(entry.filename().native())) {
      ids.push_back(*id);
    }
  }
  std::ranges::sort(ids);
  return ids;
}

}  // namespace

Result<Process> Process::open(pid_t id) {
  Descriptor descriptor(pidfd_open(id, 0));
  if (!descriptor) return last_failure();
  return Process(id, std::move(descriptor));
}

Result<Process> Process::behind(int socket) {
  constexpr int kPeerProcess = 77;  // SO_PEERPIDFD, which older headers lack
  const pid_t id = TRY(peer_of(socket)).pid;
  int descriptor;
  socklen_t size = sizeof descriptor;
  if (getsockopt(socket, SOL_SOCKET, kPeerProcess, &descriptor, &size) != 0) {
    // Before Linux 6.5 the id is all that there is.
    return errno == ENOPROTOOPT ? open(id) : last_failure();
  }
  Process process(id, Descriptor(descriptor));
  if (process.has_ended()) return failure(kInvalidParameter);
  return process;
}

bool Process::has_ended() const { return wait({.time = std::chrono::milliseconds(0)}).has_value(); }

Result<void> Process::wait(Patience patience) const {
  return wait_for(descriptor_.number(), POLLIN, patience);
}

Result<std::uint64_t> Process::start_time() const {
  const auto stat = read_stat(id_);
  if (!stat || has_ended()) return failure(kInvalidParameter);
  return (*stat)[kStartTime];
}

std::uint64_t own_start_time() { return figures_of(getpid())->start_time; }

pid_t own_id() { return getpid(); }

uid_t own_user() { return geteuid(); }

bool is_main_thread() { return gettid() == getpid(); }

void keep_ended_children() {
  struct sigaction action;
  if (sigaction(SIGCHLD, nullptr, &action) == 0 && action.sa_handler == SIG_IGN) {
    signal(SIGCHLD, SIG_DFL);
  }
}

void collect_child(pid_t id) {
  while (waitpid(id, nullptr, 0) < 0 && errno == EINTR) {
  }
}

bool is_running(std::uint32_t id) {
  const auto process = Process::open(static_cast<pid_t>(id));
  return process && !process->has_ended();
}

std::optional<std::uint32_t> parent_of(std::uint32_t id) {
  const auto stat = read_stat(id);
  if (!stat) return std::nullopt;
  return static_cast<std::uint32_t>((*stat)[kParent]);
}

std::optional<ProcessFigures> figures_of(std::uint32_t id) {
  const auto stat = read_stat(id);
  // The state is that of the first thread, which may end before the others.
  if (!stat || ((*stat)[kState] == 'Z' && (*stat)[kThreads] == 1)) return std::nullopt;
  return ProcessFigures{.start_time = (*stat)[kStartTime],
                        .threads = static_cast<std::uint32_t>((*stat)[kThreads]),
                        .faults_of_children = (*stat)[kFaultsOfChildren]};
}

Result<std::vector<std::uint32_t>> process_ids() { return ids_in("/proc"); }

Result<std::vector<std::uint32_t>> thread_ids(std::uint32_t process) {
  return ids_in(fmt::format("/proc/{}/task", process));
}

Result<std::vector<Process>> processes_of(uid_t user) {
  std::vector<Process> processes;
  for (const std::uint32_t id : TRY(process_ids())) {
    struct stat status;
    if (stat(fmt::format("/proc/{}", id).c_str(), &status) != 0 || status.st_uid != user) continue;
    // One that ended meanwhile doesn't run any more.
    if (auto process = Process::open(static_cast<pid_t>(id))) {
      processes.push_back(*std::move(process));
    }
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
