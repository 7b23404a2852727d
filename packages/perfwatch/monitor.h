/*
 * Holds what lasts from one request to the next: whom the counting is for, and a counter for each
 * kind, which `handle_request` fills, reads and empties.
 */
#pragma once

#include <optional>

#include "perfwatch/disk_counter.h"
#include "perfwatch/gpu_counter.h"
#include "perfwatch/messages.h"
#include "perfwatch/network/network_counter.h"

namespace perfwatch {

/// What is counted at the moment.
struct Monitor {
  pid_t host;
  std::uint32_t session;  // the launcher's
  std::optional<NetworkCounter> network = std::nullopt;
  std::optional<DiskCounter> disk = std::nullopt;
  std::optional<GpuCounter> gpu = std::nullopt;
};

Response handle_request(Monitor& monitor, const Request& request);

}  // namespace perfwatch
