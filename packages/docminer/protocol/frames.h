// Both standard streams carry frames: the length in 8 bytes, little-endian, and that many bytes.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <string>
#include <string_view>

#include "platform/descriptor.h"
#include "platform/error.h"

namespace docminer {

/// Standard input, read ahead by a thread. The end of the input ends the program at once, whatever
/// it is doing, and so does a broken frame: nobody else watches the stream.
class Requests {
 public:
  /// Starts the thread, which lasts as long as the program, and so must this.
  platform::Result<void> start();
  /// Waits for the next frame's content.
  std::string next();

 private:
  [[noreturn]] void read_ahead();

  std::mutex mutex_;
  std::condition_variable arrived_;
  std::deque<std::string> frames_;
};

platform::Result<void> write_frame(const platform::Descriptor& output, std::string_view content);

}  // namespace docminer
