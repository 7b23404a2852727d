#include "platform/child.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/ioctl.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <time.h>

#include <system_error>

#include "platform/command_line.h"
#include "platform/thread.h"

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

std::vector<std::string> arguments_of(const Start& start) {
  if (!start.command_line.empty()) return split_command_line(start.command_line);
  std::vector<std::string> arguments = {start.program};
  arguments.insert(arguments.end(), start.arguments.begin(), start.arguments.end());
  return arguments;
}

/// All that a child needs until its program begins. It has our memory until then, so it only makes
/// system calls.
struct Beginning {
  const Start& start;
  const std::vector<Descriptor>& copies;  // of the child's descriptors, and then of the image
  std::vector<char*> arguments;
  std::vector<char*> environment;
};

/// Out of the way of the numbers that the child is to have: one of ours may be among them.
Result<std::vector<Descriptor>> copy_descriptors(const Start& start) {
  std::vector<int> descriptors = start.descriptors;
  if (start.image) descriptors.push_back(start.image->number());
  const Descriptor nothing(open("/dev/null", O_RDWR | O_CLOEXEC));
  if (!nothing) return last_failure();
  std::vector<Descriptor> copies;
  for (const int ours : descriptors) {
    copies.emplace_back(fcntl(ours < 0 ? nothing.number() : ours, F_DUPFD_CLOEXEC,
                              static_cast<int>(descriptors.size())));
    if (!copies.back()) return last_failure();
  }
  return copies;
}

/// Ends the child unless its program begins in time, which takes the timer away. Whoever starts it
/// waits until then, and its user may have stopped it.
void end_if_stopped() {
  sigevent end = {};
  end.sigev_notify = SIGEV_SIGNAL;
  end.sigev_signo = SIGKILL;
  const itimerspec once = {.it_interval = {}, .it_value = {.tv_sec = 5, .tv_nsec = 0}};
  timer_t timer;
  if (timer_create(CLOCK_MONOTONIC, &end, &timer) == 0) timer_settime(timer, 0, &once, nullptr);
}

/// The child's part. Returns only if it fails.
void begin(const Beginning& child) {
  const Start& start = child.start;
  // A host such as Node ignores some signals, and its threads block others.
  for (int number = 1; number < NSIG; ++number) signal(number, SIG_DFL);
  sigset_t none;
  sigemptyset(&none);
  sigprocmask(SIG_SETMASK, &none, nullptr);

  int count = 0;
  for (const Descriptor& copy : child.copies) {
    if (dup2(copy.number(), count++) < 0) return;
  }
  const int image = count - 1;
  if (start.image) fcntl(image, F_SETFD, FD_CLOEXEC);
  if (start.new_session) {
    setsid();
    ioctl(0, TIOCSCTTY, 0);  // only terminals heed it
  }
  close_range(static_cast<unsigned>(count), ~0U, 0);

  // Late, and here rather than on a thread of ours, since the user may stop and end what is the
  // user's. The raw calls change no other thread.
  if (const Account* const account = start.account) {
    end_if_stopped();
    if (syscall(SYS_setgroups, account->groups.size(), account->groups.data()) != 0 ||
        syscall(SYS_setresgid, account->group, account->group, account->group) != 0 ||
        syscall(SYS_setresuid, account->user, account->user, account->user) != 0) {
      return;
    }
  }
  if (!start.folder.empty() && chdir(start.folder.c_str()) != 0) return;
  char* const* const environment = start.environment ? child.environment.data() : environ;
  if (start.image) {
    execveat(image, "", child.arguments.data(), environment, AT_EMPTY_PATH);
  } else {
    execve(start.program.c_str(), child.arguments.data(), environment);
  }
}

/// Starts the program and returns its id.
Result<pid_t> spawn(const Start& start) {
  const std::vector<Descriptor> copies = TRY(copy_descriptors(start));
  const std::vector<std::string> arguments = arguments_of(start);
  const Beginning child = {start, copies, pointers(arguments),
                           start.environment ? pointers(*start.environment) : std::vector<char*>()};

  // A handler of ours that ran in the child would change our memory.
  sigset_t all, before;
  sigfillset(&all);
  pthread_sigmask(SIG_SETMASK, &all, &before);
  volatile int error = 0;
  const pid_t id = vfork();
  if (id == 0) {
    begin(child);
    error = errno;
    _exit(1);
  }
  if (id < 0) error = errno;
  pthread_sigmask(SIG_SETMASK, &before, nullptr);
  if (error == 0) return id;
  if (id > 0) collect_child(id);
  if (error == EAGAIN) return failure(kNoProcessSlots);
  std::error_code ignored;
  if (start.folder.empty() || is_directory(start.folder, ignored)) {
    return Failure(error_from(error));
  }
  return failure(kNoFolder);
}

}  // namespace

bool is_program(const std::filesystem::path& path) {
  std::error_code ignored;
  return is_regular_file(path, ignored) && access(path.c_str(), X_OK) == 0;
}

Result<ChildProcess> ChildProcess::start(const Start& start) {
  keep_ended_children();
  const pid_t id = TRY(spawn(start));
  Descriptor process(pidfd_open(id, 0));
  if (process) return ChildProcess(id, std::move(process));
  const Error error = last_error();
  // A child that nobody could end must not stay.
  ::kill(id, SIGKILL);
  collect_child(id);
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

Result<Child> Child::start(const Start& start) try {
  const auto state = std::make_shared<State>(TRY(ChildProcess::start(start)));
  const auto collect = [state] {
    state->exit_code = state->process.collect();
    state->ended.set();
  };
  TRY(start_thread(collect)).detach();  // or the child goes, too
  return Child(state);
} catch (const std::system_error& error) {  // no more descriptors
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
