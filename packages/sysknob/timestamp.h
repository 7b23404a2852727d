#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace sysknob {

/// Milliseconds since 1970 of "2024-05-01 10:15:00", which is UTC. There may be a T or a colon in
/// the middle, fractions of a second behind it, and a Z at the end. A day that its month doesn't
/// have runs on into the next.
std::optional<std::uint64_t> parse_timestamp(std::string_view text);

/// What a timestamp looks like, without telling it: "00/00/0000 00:00:00", in quotes.
std::string timestamp_shape(std::string_view text);

}  // namespace sysknob
