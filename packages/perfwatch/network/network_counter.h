#pragma once

#include <memory>

#include "helper/trace_session.h"
#include "perfwatch/network/consumer.h"
#include "perfwatch/network/image_queue.h"
#include "perfwatch/stopwatch.h"

namespace perfwatch {

/// Counts what processes send and receive.
class NetworkCounter {
 public:
  /// For a launcher who may know about the processes of one session.
  static helper::Result<NetworkCounter> start(pid_t host, std::uint32_t session);
  helper::Result<NetworkCounts> take();
  /// Not once somebody else has stopped the trace.
  bool is_running() const { return consumer_->is_running(); }

 private:
  NetworkCounter(std::unique_ptr<Consumer> consumer, helper::TraceSession session)
      : consumer_(std::move(consumer)), session_(std::move(session)) {}

  std::unique_ptr<Consumer> consumer_;
  helper::TraceSession session_;
  ImageQueue images_;
  std::uint32_t events_lost_ = 0;  // so far
  Stopwatch stopwatch_;
};

}  // namespace perfwatch
