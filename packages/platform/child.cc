#include "platform/child.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/syscall.h>
#include <sys/wait.h>

#include <atomic>
#include <system_error>
#include <thread>

#include <fmt/format.h>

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

/// Starts the program and returns its id.
Result<pid_t> spawn(const Start& start) {
  Preparation child;
  std::vector<int> descriptors = start.descriptors;
  if (start.image) descriptors.push_back(start.image->number());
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
  std::string program = start.program;
  if (start.image) {
    // Opened once more, the image is closed when the program begins.
    const std::string image = fmt::format("/proc/self/fd/{}", count - 1);
    posix_spawn_file_actions_addopen(&child.actions, count, image.c_str(), O_PATH | O_CLOEXEC, 0);
    posix_spawn_file_actions_addclose(&child.actions, count - 1);
    program = fmt::format("/proc/self/fd/{}", count);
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
  posix_spawnattr_setflags(&child.attributes, POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSIGMASK |
                                                  (start.new_session ? POSIX_SPAWN_SETSID : 0));

  std::vector<std::string> arguments = {start.program};
  arguments.insert(arguments.end(), start.arguments.begin(), start.arguments.end());
  const std::vector<char*> environment =
      start.environment ? pointers(*start.environment) : std::vector<char*>();
  pid_t id;
  const auto begin = [&] {
    return posix_spawn(&id, program.c_str(), &child.actions, &child.attributes,
                       pointers(arguments).data(),
                       start.environment ? environment.data() : environ);
  };
  const int error = start.account ? as_user(*start.account, begin) : begin();
  if (error != 0) return Failure(error_from(error));
  return id;
}

}  // namespace

struct Child::State {
  pid_t id;
  Descriptor process;
  std::atomic<std::int64_t> killed_with = -1;
  std::uint32_t exit_code = 0;  // read after `ended` only
  Event ended;

  std::uint32_t collect() {
    siginfo_t info = {};
    while (waitid(P_PID, id, &info, WEXITED) != 0 && errno == EINTR) {
    }
    if (info.si_code == CLD_EXITED) return static_cast<std::uint32_t>(info.si_status);
    if (info.si_status == SIGKILL && killed_with >= 0) {
      return static_cast<std::uint32_t>(killed_with);
    }
    return 128 + static_cast<std::uint32_t>(info.si_status);
  }
};

Result<Child> Child::start(const Start& start, OnExit on_exit) try {
  const auto state = std::make_shared<State>();
  state->id = TRY(spawn(start));
  // A child that nobody could end or collect must not stay.
  const auto give_up = [&](int error) {
    ::kill(state->id, SIGKILL);
    state->collect();
    return Failure(error_from(error));
  };
  state->process = Descriptor(pidfd_open(state->id, 0));
  if (!state->process) return give_up(errno);
  try {
    std::thread([state, on_exit = std::move(on_exit)] {
      state->exit_code = state->collect();
      state->ended.set();
      if (on_exit) on_exit(state->exit_code);
    }).detach();
  } catch (const std::system_error& error) {
    return give_up(error.code().value());
  }
  return Child(state);
} catch (const std::system_error& error) {  // there are no more threads or descriptors
  return Failure(error_from(error.code().value()));
}

pid_t Child::id() const { return state_->id; }

Result<std::uint32_t> Child::wait(Patience patience) const {
  TRY(wait_for(state_->ended.descriptor(), POLLIN, patience));
  return state_->exit_code;
}

void Child::kill(std::uint32_t exit_code) const {
  std::int64_t nobody = -1;
  state_->killed_with.compare_exchange_strong(nobody, exit_code);
  pidfd_send_signal(state_->process.number(), SIGKILL, nullptr, 0);
}

}  // namespace platform
