#include "tests/launcher.h"

#include <linux/sched.h>
#include <signal.h>
#include <sys/socket.h>
#include <sys/syscall.h>

#include <array>
#include <stdexcept>

#include "platform/process.h"

namespace test {
namespace {

std::array<platform::Descriptor, 2> make_channel() {
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends) != 0) {
    throw std::runtime_error("no socket");
  }
  return {platform::Descriptor(ends[0]), platform::Descriptor(ends[1])};
}

}  // namespace

std::filesystem::path stand_in() { return STAND_IN; }

Launcher::Launcher(const std::filesystem::path& program, const platform::Account* account)
    : Launcher(program, account, make_channel()) {}

Launcher::Launcher(const std::filesystem::path& program, const platform::Account* account,
                   std::array<platform::Descriptor, 2> channel)
    : channel_(std::move(channel[0])),
      child_(platform::Child::start({.program = program,
                                     .account = account,
                                     .descriptors = {channel[1].number(), -1, STDERR_FILENO},
                                     .new_session = true})
                 .value()) {}

Launcher::~Launcher() {
  child_.kill(0);
  (void)child_.wait();
}

platform::Result<platform::MessagePipe> Launcher::connect(std::string_view pipe) const {
  send(channel_.number(), pipe.data(), pipe.size(), MSG_NOSIGNAL);
  std::uint32_t code = platform::kBrokenPipe;
  iovec part = {&code, sizeof code};
  alignas(cmsghdr) char space[CMSG_SPACE(sizeof(int))];
  msghdr message = {};
  message.msg_iov = &part;
  message.msg_iovlen = 1;
  message.msg_control = space;
  message.msg_controllen = sizeof space;
  recvmsg(channel_.number(), &message, MSG_CMSG_CLOEXEC);
  const cmsghdr* const header = CMSG_FIRSTHDR(&message);
  if (!header) return platform::failure(code);
  return platform::MessagePipe(
      platform::Descriptor(*reinterpret_cast<const int*>(CMSG_DATA(header))));
}

void end(pid_t process) {
  const auto running = platform::Process::open(process);
  if (!running) return;
  kill(process, SIGKILL);
  (void)running->wait({.time = std::chrono::seconds(10)});
}

bool can_take_ids() {
  constexpr int kPeerProcess = 77;  // SO_PEERPIDFD, which older headers lack
  const auto channel = make_channel();
  int peer = -1;
  socklen_t size = sizeof peer;
  const bool is_known =
      getsockopt(channel[0].number(), SOL_SOCKET, kPeerProcess, &peer, &size) == 0;
  const platform::Descriptor closed(peer);
  return is_known && geteuid() == 0;
}

pid_t start_with_id(pid_t id) {
  clone_args arguments = {};
  arguments.exit_signal = SIGCHLD;
  arguments.set_tid = reinterpret_cast<std::uintptr_t>(&id);
  arguments.set_tid_size = 1;
  const auto started = static_cast<pid_t>(syscall(SYS_clone3, &arguments, sizeof arguments));
  while (started == 0) pause();
  return started;
}

}  // namespace test
