#pragma once

#include <memory>
#include <thread>

#include "perfwatch/network/traffic.h"
#include "platform/drive_devices.h"
#include "platform/event.h"
#include "platform/trace_file.h"

namespace perfwatch {

/// Counts the traffic that a trace tells of, on a thread of its own, until the trace's session
/// stops or this goes.
class Consumer {
 public:
  /// The processes of this session count.
  static platform::Result<std::unique_ptr<Consumer>> start(platform::TraceReader trace,
                                                           std::uint32_t session);
  ~Consumer();

  bool is_running() const { return !ended_.is_set(); }
  Traffic& traffic() { return traffic_; }

 private:
  Consumer(platform::TraceReader trace, std::uint32_t session)
      : trace_(std::move(trace)), traffic_(session) {}
  void consume();

  platform::TraceReader trace_;
  const std::vector<platform::DriveDevice> drives_ = platform::drive_devices();
  Traffic traffic_;
  platform::Event stop_, ended_;
  std::jthread thread_;
};

}  // namespace perfwatch
