#pragma once

#include <algorithm>
#include <chrono>
#include <mutex>

namespace hostwarden {

/// For an event that any user can cause as often as he likes: the log tells the first ones, and
/// then one every two seconds, which takes less than half of the day's file.
class RateLimit {
 public:
  bool passes() {
    using namespace std::chrono;
    constexpr int kAtOnce = 100;
    constexpr seconds kPause{2};
    const std::lock_guard lock(mutex_);
    const auto now = steady_clock::now();
    if (paid_until_ >= now + kAtOnce * kPause) return false;
    paid_until_ = std::max(paid_until_, now) + kPause;
    return true;
  }

 private:
  std::mutex mutex_;
  std::chrono::steady_clock::time_point paid_until_;
};

}  // namespace hostwarden
