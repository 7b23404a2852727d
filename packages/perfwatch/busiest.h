/*
 * Sorts usages by a key and cuts the list to `kMostUsages`. `keep_busiest` finds the key through
 * the `busyness` overload for its element type, so a new kind of usage needs an overload here.
 */
#pragma once

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

#include <fmt/format.h>

#include "log/event.h"
#include "perfwatch/figures.h"
#include "perfwatch/messages.h"

namespace perfwatch {

inline constexpr std::size_t kMostUsages = 512;

inline auto busyness(const NetworkUsage& usage) {
  return sum(usage.bytes_received, usage.bytes_sent);
}
inline auto busyness(const DiskUsage& usage) { return sum(usage.bytes_read, usage.bytes_written); }
// Memory decides only between equal times: {8, 0} goes before {7, 9}, and that before {7, 1}.
inline auto busyness(const GpuUsage& usage) { return std::pair(usage.time, usage.memory); }

/// Puts the busiest processes first, and drops those that an answer has no room for.
template <class Usage>
void keep_busiest(std::vector<Usage>& usages) {
  std::ranges::sort(usages, std::greater(), [](const Usage& usage) { return busyness(usage); });
  if (usages.size() <= kMostUsages) return;
  logging::info("perfwatch",
                fmt::format("Kept the {} busiest of {} processes", kMostUsages, usages.size()));
  usages.resize(kMostUsages);
}

}  // namespace perfwatch
