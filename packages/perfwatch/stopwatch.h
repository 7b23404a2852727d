#pragma once

#include <chrono>
#include <cstdint>

namespace perfwatch {

class Stopwatch {
 public:
  /// Whole milliseconds since the last lap, or since this was made.
  std::uint64_t lap() {
    const auto now = std::chrono::steady_clock::now();
    const auto time = std::chrono::floor<std::chrono::milliseconds>(now - last_);
    last_ = now;
    return static_cast<std::uint64_t>(time.count());
  }

 private:
  std::chrono::steady_clock::time_point last_ = std::chrono::steady_clock::now();
};

}  // namespace perfwatch
