// A program in a terminal: what the thread of JavaScript and the terminal's own thread share.
#pragma once

#include <algorithm>
#include <atomic>
#include <mutex>
#include <queue>
#include <string>

#include "node-binding/error.h"
#include "platform/backlog.h"
#include "platform/child.h"

namespace proctool {

/// Output that the host has, or could have, and has not acknowledged. Above this the terminal isn't
/// read: the program waits, and memory doesn't grow.
constexpr std::size_t kMostOutstanding = 1 << 20;
/// The most that is read after each look at that limit.
constexpr std::size_t kMostRead = 65536;

struct Session {
  explicit Session(platform::ChildProcess process) : child(std::move(process)) {}

  platform::ChildProcess child;
  platform::Event changed;  // wakes the terminal's thread
  std::atomic<bool> is_closed = false;

  std::mutex mutex;               // guards all that follows
  std::queue<std::string> input;  // in the pieces that the host wrote
  bool takes_input = true;
  platform::Backlog output{kMostOutstanding + kMostRead};  // read and not yet handed to the host
  std::uint64_t unacknowledged = 0;
  bool is_announced = false;  // the host is about to take the output, or doing so

  bool is_full() const { return unacknowledged + output.bytes().size() > kMostOutstanding; }
  void acknowledge(std::uint64_t bytes) { unacknowledged -= std::min(unacknowledged, bytes); }
};

/// Hands the host all output that is there by now.
binding::Result<void> deliver_output(Session& session, napi_env env, napi_value on_event);
binding::Result<void> deliver_exit(std::uint32_t exit_code, napi_env env, napi_value on_event);

}  // namespace proctool
