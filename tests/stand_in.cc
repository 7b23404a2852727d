// Plays the launcher: connects to the pipes whose names it gets on its standard input, a socket,
// and hands each connection to the test. Elsewhere it plays a program that runs.
#include <sys/socket.h>
#include <unistd.h>

#include "platform/pipe_names.h"

namespace {

/// The error's number, and with 0 the connection.
void answer(const platform::Result<platform::Descriptor>& connection) {
  std::uint32_t code = connection ? 0 : connection.error().code;
  iovec part = {&code, sizeof code};
  alignas(cmsghdr) char space[CMSG_SPACE(sizeof(int))] = {};
  msghdr message = {};
  message.msg_iov = &part;
  message.msg_iovlen = 1;
  if (connection) {
    message.msg_control = space;
    message.msg_controllen = sizeof space;
    cmsghdr* const header = CMSG_FIRSTHDR(&message);
    header->cmsg_level = SOL_SOCKET;
    header->cmsg_type = SCM_RIGHTS;
    header->cmsg_len = CMSG_LEN(sizeof(int));
    *reinterpret_cast<int*>(CMSG_DATA(header)) = connection->number();
  }
  sendmsg(0, &message, MSG_NOSIGNAL);
}

}  // namespace

int main() {
  alarm(60);
  char name[256];
  ssize_t size = recv(0, name, sizeof name, 0);
  if (size < 0) pause();  // no test behind it
  for (; size > 0; size = recv(0, name, sizeof name, 0)) {
    answer(platform::connect_to_pipe({name, static_cast<std::size_t>(size)}, SOCK_SEQPACKET));
  }
}
