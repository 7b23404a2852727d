#pragma once

#include <system_error>
#include <thread>
#include <utility>

#include "platform/error.h"

namespace platform {

/// A thread of its own for `work`; an error where the system has none left.
template <class Work>
Result<std::jthread> start_thread(Work&& work) try {
  return std::jthread(std::forward<Work>(work));
} catch (const std::system_error&) {
  return failure(kNoMoreThreads);
}

}  // namespace platform
