// Failures of the helper programs: what was being done, and behind it why it failed.
#pragma once

#include "base/error_chain.h"
#include "platform/error.h"

namespace helper {

template <class T>
using Result = std::expected<T, ErrorChain>;
using Failure = std::unexpected<ErrorChain>;

/// What the system said, alone or behind what it kept us from doing.
inline ErrorChain because(const platform::Error& error) {
  return ErrorChain(platform::with_result_code(error));
}
inline ErrorChain because(const platform::Error& error, std::string deed) {
  return ErrorChain(std::move(deed), because(error));
}

/// The value of a call to the system, or its error as above.
template <class T, class... Deed>
Result<T> attempt(platform::Result<T> result, Deed... deed) {
  if (!result) return Failure(because(result.error(), deed...));
  if constexpr (std::is_void_v<T>) {
    return {};
  } else {
    return *std::move(result);
  }
}

/// The same for what isn't a call to the system itself.
template <class T>
Result<T> attempt(Result<T> result, std::string deed) {
  if (!result) return Failure(ErrorChain(std::move(deed), std::move(result).error()));
  return result;
}

}  // namespace helper
