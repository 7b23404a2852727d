#pragma once

#include <chrono>
#include <cstdint>

namespace platform {

/// The system tells times in 100 ns since 1601.
using SystemTicks = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
inline constexpr std::chrono::seconds kUntil1970(11'644'473'600);

}  // namespace platform
