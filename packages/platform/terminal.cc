#include "platform/terminal.h"

#include <fcntl.h>
#include <signal.h>
#include <stdlib.h>
#include <sys/ioctl.h>
#include <termios.h>
#include <unistd.h>

namespace platform {

Result<Terminal> Terminal::open(TerminalSize size) {
  // Not inherited: as long as another child had it, the terminal would not hang up.
  Descriptor master(posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC | O_NONBLOCK));
  if (!master || unlockpt(master.number()) != 0) return last_failure();
  Descriptor other_side(ioctl(master.number(), TIOCGPTPEER, O_RDWR | O_NOCTTY | O_CLOEXEC));
  termios settings;
  if (!other_side || tcgetattr(master.number(), &settings) != 0) return last_failure();
  settings.c_iflag |= IUTF8;  // backspace takes a whole character away
  if (tcsetattr(master.number(), TCSANOW, &settings) != 0) return last_failure();
  Terminal terminal(std::move(master), std::move(other_side));
  TRY(terminal.resize(size));
  return terminal;
}

Terminal::~Terminal() {
  if (!master_) return;
  // The system only tells the first program. That may be a script, which does nothing about it
  // before the command that it waits for has ended.
  const pid_t group = tcgetpgrp(descriptor());
  if (group > 0) killpg(group, SIGHUP);
}

Result<void> Terminal::resize(TerminalSize size) const {
  const winsize window = {
      .ws_row = size.rows, .ws_col = size.columns, .ws_xpixel = 0, .ws_ypixel = 0};
  if (ioctl(descriptor(), TIOCSWINSZ, &window) != 0) return last_failure();
  return {};
}

Result<std::size_t> Terminal::read(std::span<char> room) const {
  while (true) {
    const ssize_t count = ::read(descriptor(), room.data(), room.size());
    if (count > 0) return static_cast<std::size_t>(count);
    if (count == 0 || errno == EIO) return failure(kHandleEof);
    if (errno == EAGAIN) return failure(kNoData);
    if (errno != EINTR) return last_failure();
  }
}

Result<std::size_t> Terminal::write(std::string_view text) const {
  while (true) {
    const ssize_t count = ::write(descriptor(), text.data(), text.size());
    if (count >= 0) return static_cast<std::size_t>(count);
    if (errno == EAGAIN) return 0;
    if (errno != EINTR) return last_failure();
  }
}

}  // namespace platform
