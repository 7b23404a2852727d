// What the shell of the desktop offers to a library in its own process. The process that loads the
// library defines these functions; none of them throws or waits.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace shell {

using Window = std::uint64_t;  // 0 is none
using Icon = std::uint64_t;

/// A message on its way to a window, as hooks get to see it.
struct SentMessage {
  std::intptr_t parameter;
  std::uintptr_t value;
  std::uint32_t message;
  Window window;
};

/// What the parameter of a message points to that copies data from one program to another.
struct CopiedData {
  std::uintptr_t kind;
  std::uint32_t size;
  const std::byte* bytes;
};

#pragma GCC visibility push(default)
bool is_window(Window window) noexcept;
/// Writes the name of the window's class, cut where the room ends, and returns its length.
std::size_t class_name(Window window, std::span<char> room) noexcept;
/// The copy belongs to this process; 0 if there is none.
Icon copy_icon(Icon icon) noexcept;
void destroy_icon(Icon icon) noexcept;
void post_message(Window window, std::uint32_t message) noexcept;
std::intptr_t call_next_hook(int code, std::uintptr_t value, std::intptr_t parameter) noexcept;
#pragma GCC visibility pop

}  // namespace shell
