#pragma once

#include <chrono>
#include <future>

#include "docminer/isolation/cpu_budget.h"
#include "platform/cpu_time.h"

namespace docminer {

/// Gives the calling thread a low priority, for good. The first failure is told to the log.
void become_background();

/// Runs the work on a thread of low priority and charges its processor time to the budget.
/// What the work throws comes back to the caller.
template <class Work>
auto in_background(const Work& work) {
  std::chrono::nanoseconds cpu_time{};
  auto result = std::async(std::launch::async, [&] {
    become_background();
    auto result = work();
    cpu_time = platform::thread_cpu_time();
    return result;
  });
  result.wait();
  cpu_budget().charge(cpu_time);
  return result.get();
}

}  // namespace docminer
