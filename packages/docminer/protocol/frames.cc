/*
 * Moves length-prefixed frames over the standard streams. A detached thread reads requests and
 * queues them under a mutex, and next() hands them out in order of arrival. The thread keeps
 * reading while a request is worked on, which is how it notices the end of the input at once.
 */
#include "docminer/protocol/frames.h"

#include <bit>
#include <cstdint>

#include <fmt/format.h>

#include "docminer/give_up.h"
#include "platform/files.h"
#include "platform/thread.h"

namespace docminer {
namespace {

using Length = std::uint64_t;
// Lengths are copied to and from the stream as they lie in memory.
static_assert(std::endian::native == std::endian::little);
// Checked before the frame is allocated, so a broken length can't claim more than 256 MiB.
constexpr Length kLongestRequest = 256 << 20;

[[noreturn]] void lost(const std::string& reason) { give_up("lost its request stream", reason); }

/// Whether the bytes arrived before the input ended.
bool read_exactly(char* target, std::size_t size) {
  static const platform::Descriptor input(STDIN_FILENO);
  const auto count = platform::read_fully(input, target, size);
  if (!count) lost(platform::with_os_error(count.error()));
  return *count == size;
}

}  // namespace

platform::Result<void> Requests::start() {
  TRY(platform::start_thread([this] {
    try {
      read_ahead();
    } catch (const std::exception& error) {  // the memory is used up
      lost(error.what());
    }
  })).detach();
  return {};
}

void Requests::read_ahead() {
  while (true) {
    Length length;
    // The input may end here, between two frames, but not within a frame's content.
    if (!read_exactly(reinterpret_cast<char*>(&length), sizeof length)) end_quietly();
    if (length > kLongestRequest) lost(fmt::format("extraction worker frame of {} bytes", length));
    std::string frame(length, '\0');
    if (!read_exactly(frame.data(), frame.size())) lost("early eof");
    {
      const std::lock_guard lock(mutex_);
      frames_.push_back(std::move(frame));
    }
    arrived_.notify_one();
  }
}

std::string Requests::next() {
  std::unique_lock lock(mutex_);
  // The condition also covers frames that were queued before anyone waited.
  arrived_.wait(lock, [&] { return !frames_.empty(); });
  std::string frame = std::move(frames_.front());
  frames_.pop_front();
  return frame;
}

platform::Result<void> write_frame(const platform::Descriptor& output, std::string_view content) {
  // At once: the end of the input may end the program between two writes.
  const Length length = content.size();
  std::string frame(reinterpret_cast<const char*>(&length), sizeof length);
  frame += content;
  return platform::write_all(output, frame);
}

}  // namespace docminer
