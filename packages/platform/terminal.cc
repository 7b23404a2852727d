#include "platform/terminal.h"

#include <fcntl.h>
#include <stdlib.h>
#include <sys/ioctl.h>
#include <termios.h>

namespace platform {

Result<Terminal> Terminal::open(TerminalSize size) {
  // Not inherited: as long as another child had it, the terminal would not hang up.
  Descriptor master(posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC | O_NONBLOCK));
  char name[64];
  if (!master || grantpt(master.number()) != 0 || unlockpt(master.number()) != 0 ||
      ptsname_r(master.number(), name, sizeof name) != 0) {
    return last_failure();
  }
  termios settings;
  if (tcgetattr(master.number(), &settings) != 0) return last_failure();
  settings.c_iflag |= IUTF8;  // backspace takes a whole character away
  if (tcsetattr(master.number(), TCSANOW, &settings) != 0) return last_failure();
  Terminal terminal(std::move(master), name);
  TRY(terminal.resize(size));
  return terminal;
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
