#include "platform/child.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/syscall.h>
#include <sys/wait.h>

#include <system_error>
#include <thread>

#include <fmt/format.h>

#include "platform/command_line.h"

extern "C" {  // which the header forgets
#include <sys/pidfd.h>
}

namespace platform {
namespace {

std::vector<char*> pointers(const std::vector<std::string>& texts) {
  std::vector<char*> result;
  for (const std::string& text : texts) result.push_back(const_cast<char*>(text.c_str()));
  result.push_back(nullptr);
  return result;
}

/// What happens in the child before its program begins.
class Preparation {
 public:
  Preparation() {
    posix_spawn_file_actions_init(&actions);
    posix_spawnattr_init(&attributes);
  }
  Preparation(const Preparation&) = delete;
  ~Preparation() {
    posix_spawn_file_actions_destroy(&actions);
    posix_spawnattr_destroy(&attributes);
  }

  posix_spawn_file_actions_t actions;
  posix_spawnattr_t attributes;
};

/// Gives the child a terminal as its three descriptors. The first that the leader of a session
/// opens is the one that it runs in.
void give_terminal(Preparation& child, const std::filesystem::path& terminal) {
  posix_spawn_file_actions_addopen(&child.actions, 0, terminal.c_str(), O_RDWR, 0);
  posix_spawn_file_actions_adddup2(&child.actions, 0, 1);
  posix_spawn_file_actions_adddup2(&child.actions, 0, 2);
  posix_spawn_file_actions_addclosefrom_np(&child.actions, 3);
}

/// Returns our copies, to be closed when the child has its own.
Result<std::vector<Descriptor>> give_descriptors(Preparation& child,
                                                 const std::vector<int>& descriptors) {
  // Out of the way first: one of ours may have the number that another is to get.
  std::vector<Descriptor> copies;
  const int count = static_cast<int>(descriptors.size());
  for (const int ours : descriptors) {
    copies.emplace_back(ours < 0 ? open("/dev/null", O_RDWR | O_CLOEXEC)
                                 : fcntl(ours, F_DUPFD_CLOEXEC, count));
    if (!copies.back()) return last_failure();
  }
  for (int number = 0; number < count; ++number) {
    posix_spawn_file_actions_adddup2(&child.actions, copies[number].number(), number);
  }
  posix_spawn_file_actions_addclosefrom_np(&child.actions, count);
  return copies;
}

/// Does something on a thread that has become the user: the raw calls change no other thread.
int as_user(const Account& account, const std::function<int()>& action) {
  int error = 0;
  std::thread([&] {
    const bool changed =
        syscall(SYS_setgroups, account.groups.size(), account.groups.data()) == 0 &&
        syscall(SYS_setresgid, account.group, account.group, account.group) == 0 &&
        syscall(SYS_setresuid, account.user, account.user, account.user) == 0;
    error = changed ? action() : errno;
  }).join();
  return error;
}

std::vector<std::string> arguments_of(const Start& start) {
  if (!start.command_line.empty()) return split_command_line(start.command_line);
  std::vector<std::string> arguments = {start.program};
  arguments.insert(arguments.end(), start.arguments.begin(), start.arguments.end());
  return arguments;
}

/// Opens the image, the child's descriptor `number`, once more, so that it is closed when the
/// program begins. Returns the path to start.
std::string give_image(Preparation& child, int number) {
  const std::string image = fmt::format("/proc/self/fd/{}", number);
  posix_spawn_file_actions_addopen(&child.actions, number + 1, image.c_str(), O_PATH | O_CLOEXEC,
                                   0);
  posix_spawn_file_actions_addclose(&child.actions, number);
  return fmt::format("/proc/self/fd/{}", number + 1);
}

/// Starts the program and returns its id.
Result<pid_t> spawn(const Start& start) {
  Preparation child;
  const bool has_terminal = !start.terminal.empty();
  std::string program = start.program;
  std::vector<Descriptor> copies;
  if (has_terminal) {
    give_terminal(child, start.terminal);
  } else {
    std::vector<int> descriptors = start.descriptors;
    if (start.image) descriptors.push_back(start.image->number());
    copies = TRY(give_descriptors(child, descriptors));
    if (start.image) program = give_image(child, static_cast<int>(start.descriptors.size()));
  }
  if (!start.folder.empty()) {
    posix_spawn_file_actions_addchdir_np(&child.actions, start.folder.c_str());
  }

  // A host such as Node ignores some signals, and its threads block others.
  sigset_t all, none;
  sigfillset(&all);
  sigemptyset(&none);
  posix_spawnattr_setsigdefault(&child.attributes, &all);
  posix_spawnattr_setsigmask(&child.attributes, &none);
  const int session = start.new_session || has_terminal ? POSIX_SPAWN_SETSID : 0;
  posix_spawnattr_setflags(&child.attributes,
                           POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSIGMASK | session);

  const std::vector<std::string> arguments = arguments_of(start);
  const std::vector<char*> environment =
      start.environment ? pointers(*start.environment) : std::vector<char*>();
  pid_t id;
  const auto begin = [&] {
    return posix_spawn(&id, program.c_str(), &child.actions, &child.attributes,
                       pointers(arguments).data(),
                       start.environment ? environment.data() : environ);
  };
  const int error = start.account ? as_user(*start.account, begin) : begin();
  if (error == 0) return id;
  std::error_code ignored;
  if (start.folder.empty() || is_directory(start.folder, ignored)) {
    return Failure(error_from(error));
  }
  return failure(kNoFolder);
}

}  // namespace

Result<ChildProcess> ChildProcess::start(const Start& start) {
  // Whoever started this program may have had the signal ignored, and with it how children end.
  struct sigaction action;
  if (sigaction(SIGCHLD, nullptr, &action) == 0 && action.sa_handler == SIG_IGN) {
    signal(SIGCHLD, SIG_DFL);
  }
  const pid_t id = TRY(spawn(start));
  Descriptor process(pidfd_open(id, 0));
  if (process) return ChildProcess(id, std::move(process));
  const Error error = last_error();
  // A child that nobody could end must not stay.
  ::kill(id, SIGKILL);
  while (waitpid(id, nullptr, 0) < 0 && errno == EINTR) {
  }
  return Failure(error);
}

ChildProcess::ChildProcess(ChildProcess&& other) noexcept
    : id_(other.id_),
      process_(std::move(other.process_)),
      is_collected_(std::exchange(other.is_collected_, true)),
      killed_with_(other.killed_with_.load()) {}

ChildProcess::~ChildProcess() {
  if (is_collected_) return;
  kill(1);
  collect();
}

bool ChildProcess::has_ended() const {
  return wait_for(descriptor(), POLLIN, {.time = std::chrono::milliseconds(0)}).has_value();
}

std::uint32_t ChildProcess::collect() {
  siginfo_t info = {};
  while (waitid(P_PID, id_, &info, WEXITED) != 0 && errno == EINTR) {
  }
  is_collected_ = true;
  if (info.si_code == CLD_EXITED) return static_cast<std::uint32_t>(info.si_status);
  if (info.si_status == SIGKILL && killed_with_ >= 0) {
    return static_cast<std::uint32_t>(killed_with_);
  }
  return 128 + static_cast<std::uint32_t>(info.si_status);
}

void ChildProcess::kill(std::uint32_t exit_code) const {
  std::int64_t nobody = -1;
  killed_with_.compare_exchange_strong(nobody, exit_code);
  pidfd_send_signal(descriptor(), SIGKILL, nullptr, 0);
}

struct Child::State {
  ChildProcess process;
  std::uint32_t exit_code = 0;  // read after `ended` only
  Event ended = {};
};

Result<Child> Child::start(const Start& start, OnExit on_exit) try {
  const auto state = std::make_shared<State>(TRY(ChildProcess::start(start)));
  std::thread([state, on_exit = std::move(on_exit)] {
    state->exit_code = state->process.collect();
    state->ended.set();
    if (on_exit) on_exit(state->exit_code);
  }).detach();
  return Child(state);
} catch (const std::system_error& error) {  // no more threads or descriptors: the child goes, too
  return Failure(error_from(error.code().value()));
}

pid_t Child::id() const { return state_->process.id(); }

bool Child::has_ended() const { return state_->process.has_ended(); }

Result<std::uint32_t> Child::wait(Patience patience) const {
  TRY(wait_for(state_->ended.descriptor(), POLLIN, patience));
  return state_->exit_code;
}

void Child::kill(std::uint32_t exit_code) const { state_->process.kill(exit_code); }

}  // namespace platform
