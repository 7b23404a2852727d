#pragma once

#include <expected>
#include <functional>
#include <string>
#include <string_view>

#include "base/try.h"
#include "platform/descriptor.h"

namespace docminer {

/// What a reader of documents failed at, as the launcher shows it.
template <class T>
using Readable = std::expected<T, std::string>;

inline constexpr const char* kUndecodable = "failed to decode content";

bool has_member(const platform::Descriptor& archive, std::string_view name);
/// Hands over the content of a ZIP archive's member, piece by piece, until `take` answers false.
Readable<void> read_member(const platform::Descriptor& archive, std::string_view name,
                           const std::function<bool(std::string_view)>& take);

}  // namespace docminer
