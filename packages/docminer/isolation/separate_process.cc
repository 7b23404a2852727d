#include "isolation/separate_process.h"

#include <poll.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>

#include "budget/cpu_budget.h"
#include "budget/cpu_time.h"
#include "isolation/background.h"
#include "platform/files.h"

namespace docminer {
namespace {

struct Header {
  std::uint32_t kind;
  std::uint32_t length;
};

void limit(int resource, rlim_t most) {
  const rlimit limits{most, most};
  setrlimit(resource, &limits);
}

/// What the copy does instead of going on like this process.
[[noreturn]] void live(pid_t parent, Urgency urgency, Channel channel,
                       const std::function<void(Channel&)>& work) {
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  if (getppid() != parent) std::_Exit(EXIT_FAILURE);
  limit(RLIMIT_CORE, 0);
#ifndef __SANITIZE_ADDRESS__  // which reserves the whole address space
  limit(RLIMIT_AS, rlim_t{2} << 30);
#endif
  if (urgency == Urgency::Background) become_background();
  try {
    work(channel);
  } catch (...) {  // the memory is used up
    std::_Exit(EXIT_FAILURE);
  }
  std::_Exit(EXIT_SUCCESS);
}

}  // namespace

bool Channel::send(std::uint32_t kind, std::string_view text) {
  const Header header{kind, static_cast<std::uint32_t>(text.size())};
  std::string bytes(sizeof header, '\0');
  std::memcpy(bytes.data(), &header, sizeof header);
  bytes += text;
  return platform::write_all(socket_, bytes).has_value();
}

std::expected<Message, Silence> Channel::receive(platform::Patience patience) {
  while (true) {
    Header header;
    const std::string_view unread = std::string_view(received_).substr(read_);
    if (unread.size() >= sizeof header) {
      std::memcpy(&header, unread.data(), sizeof header);
      if (unread.size() - sizeof header >= header.length) {
        read_ += sizeof header + header.length;
        return Message{header.kind, std::string(unread.substr(sizeof header, header.length))};
      }
    }
    received_.erase(0, std::exchange(read_, 0));

    if (!platform::wait_for(socket_.number(), POLLIN, patience)) {
      return std::unexpected(Silence::TookTooLong);
    }
    constexpr std::size_t kPiece = 64 << 10;
    const std::size_t size = received_.size();
    received_.resize(size + kPiece);
    const auto count = platform::read_some(socket_, &received_[size], kPiece);
    received_.resize(size + count.value_or(0));
    if (count.value_or(0) == 0) return std::unexpected(Silence::Ended);
  }
}

platform::Result<SeparateProcess> SeparateProcess::start(
    Urgency urgency, const std::function<void(Channel&)>& work) {
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) {
    return platform::last_failure();
  }
  platform::Descriptor ours(ends[0]), its(ends[1]);
  const pid_t parent = getpid();
  const pid_t id = fork();
  if (id < 0) return platform::last_failure();
  if (id == 0) {
    ours = platform::Descriptor();
    live(parent, urgency, Channel(std::move(its)), work);
  }
  return SeparateProcess(Channel(std::move(ours)), id);
}

void SeparateProcess::charge() { charge(process_cpu_time(id_)); }

void SeparateProcess::charge(std::chrono::nanoseconds used) {
  if (used <= charged_) return;
  cpu_budget().charge(used - charged_);
  charged_ = used;
}

SeparateProcess::~SeparateProcess() {
  if (id_ == 0) return;
  kill(id_, SIGKILL);
  rusage usage{};
  while (wait4(id_, nullptr, 0, &usage) < 0 && errno == EINTR) {
  }
  charge(used_cpu_time(usage));
}

}  // namespace docminer
