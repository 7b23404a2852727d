#include "platform/message_pipe.h"

#include <poll.h>
#include <sys/socket.h>

#include <algorithm>
#include <array>

namespace platform {
namespace {

/// The system only tells when most of what was sent has been read. Slow readers take long for that,
/// but there is room for a message long before.
constexpr std::chrono::milliseconds kRetryTime{100};

/// Calls `send`, again whenever there is room, until it returns how much it has sent.
template <class Send>
Result<std::size_t> send_some(int socket, Patience patience, Send send) {
  while (true) {
    const auto count = send(MSG_DONTWAIT | MSG_NOSIGNAL);
    if (count >= 0) return static_cast<std::size_t>(count);
    if (errno == EINTR) continue;
    if (errno == EPIPE || errno == ECONNRESET) return failure(kNoData);
    if (errno != EAGAIN) return last_failure();
    const auto time = std::min(patience.time.value_or(kRetryTime), kRetryTime);
    const auto ready = wait_for(socket, POLLOUT, {.time = time, .stop = patience.stop});
    if (!ready && (ready.error().code != kTimeout || patience.time == time)) {
      return Failure(ready.error());
    }
    if (patience.time) *patience.time -= time;
  }
}

}  // namespace

Result<MessagePipe> MessagePipe::connect(std::string_view name) {
  return MessagePipe(TRY(connect_to_pipe(name, SOCK_SEQPACKET)));
}

MessagePipe::MessagePipe(Descriptor socket) : socket_(std::move(socket)) {
  // An empty message and the end look the same, but only a message has a sender.
  const int on = 1;
  setsockopt(descriptor(), SOL_SOCKET, SO_PASSCRED, &on, sizeof on);
}

MessagePipe::~MessagePipe() {
  if (!socket_) return;
  shutdown(descriptor(), SHUT_RD);
  for (Result<std::string_view> message; message || message.error().code == kMoreData;) {
    message = read(1, {.time = std::chrono::milliseconds(0)});
  }
}

Result<std::string_view> MessagePipe::read(std::size_t most, Patience patience) {
  if (buffer_.size() < most) buffer_.resize(most);
  while (true) {
    iovec part = {buffer_.data(), most};
    alignas(cmsghdr) char sender[CMSG_SPACE(sizeof(ucred))];
    msghdr header = {};
    header.msg_iov = &part;
    header.msg_iovlen = 1;
    header.msg_control = sender;
    header.msg_controllen = sizeof sender;
    const ssize_t size = recvmsg(descriptor(), &header, MSG_DONTWAIT | MSG_CMSG_CLOEXEC);
    if (size < 0) {
      // A reset tells that the peer left without reading everything; what it wrote is still there.
      if (errno == EINTR || errno == ECONNRESET) continue;
      if (errno != EAGAIN) return last_failure();
      TRY(wait_for(descriptor(), POLLIN, patience));
      continue;
    }
    if (size == 0 && header.msg_controllen == 0) return failure(kBrokenPipe);
    if (header.msg_flags & MSG_TRUNC) return failure(kMoreData);
    return std::string_view(buffer_.data(), static_cast<std::size_t>(size));
  }
}

Result<void> MessagePipe::write(std::string_view message, Patience patience) {
  TRY(send_some(descriptor(), patience, [&](int flags) {
    return send(descriptor(), message.data(), message.size(), flags);
  }));
  return {};
}

Result<void> MessagePipe::write_all(std::span<const std::string> messages, Patience patience) {
  while (!messages.empty()) {
    std::array<iovec, 64> parts;
    std::array<mmsghdr, 64> headers = {};
    const std::size_t count = std::min(messages.size(), headers.size());
    for (std::size_t i = 0; i < count; ++i) {
      parts[i] = {const_cast<char*>(messages[i].data()), messages[i].size()};
      headers[i].msg_hdr.msg_iov = &parts[i];
      headers[i].msg_hdr.msg_iovlen = 1;
    }
    messages = messages.subspan(TRY(send_some(descriptor(), patience, [&](int flags) {
      return sendmmsg(descriptor(), headers.data(), static_cast<unsigned>(count), flags);
    })));
  }
  return {};
}

Result<MessagePipeServer> MessagePipeServer::create(std::string_view name, PipeAccess access,
                                                    int backlog) {
  return MessagePipeServer(TRY(PipeName::create(name, SOCK_SEQPACKET, access, backlog)));
}

Result<MessagePipe> MessagePipeServer::accept(Patience patience) {
  while (true) {
    Descriptor socket(accept4(descriptor(), nullptr, nullptr, SOCK_CLOEXEC));
    if (socket) return MessagePipe(std::move(socket));
    if (errno == EINTR || errno == ECONNABORTED) continue;
    if (errno != EAGAIN) return last_failure();
    TRY(wait_for(descriptor(), POLLIN, patience));
  }
}

}  // namespace platform
