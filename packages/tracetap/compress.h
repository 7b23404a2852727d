#pragma once

#include <cstdint>
#include <filesystem>

#include "helper/result.h"

namespace tracetap {

/// All that a capture may take, compressed.
inline constexpr std::uint64_t kLargestCapture = 64 << 20;

/// Compresses a file into another and returns that one's size, which is at most `most`: what is
/// left of `kLargestCapture`.
helper::Result<std::uint64_t> compress(const std::filesystem::path& from,
                                       const std::filesystem::path& to, std::uint64_t most);

}  // namespace tracetap
