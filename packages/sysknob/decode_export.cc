#include "sysknob/decode_export.h"

#include <unicode/utf8.h>

#include <fmt/format.h>

#include "base/utf16.h"
#include "base/utf8.h"

namespace sysknob {
namespace {

using helper::Failure, helper::Result;

Result<std::string> from_utf16(std::string_view bytes) {
  if (bytes.size() % 2 != 0) return Failure("the export ends inside a UTF-16 character");
  auto text = utf8_from_utf16(bytes);
  if (!text) return Failure("invalid utf-16: lone surrogate found");
  return *std::move(text);
}

/// What is wrong at the place where a text stops being UTF-8.
std::string describe_fault(std::string_view text, std::size_t start) {
  std::size_t end = start;
  [[maybe_unused]] UChar32 character;
  U8_NEXT(text.data(), end, text.size(), character);
  // A sequence may be fine as far as it goes.
  if (end == text.size() && U8_IS_LEAD(text[start])) {
    return fmt::format("incomplete utf-8 byte sequence from index {}", start);
  }
  return fmt::format("invalid utf-8 sequence of {} bytes from index {}", end - start, start);
}

}  // namespace

Result<std::string> decode_export(std::string bytes) {
  constexpr std::string_view kUtf16Mark = "\xFF\xFE";
  constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";
  if (bytes.starts_with(kUtf16Mark)) {
    return from_utf16(std::string_view(bytes).substr(kUtf16Mark.size()));
  }
  if (bytes.starts_with(kUtf8Mark)) bytes.erase(0, kUtf8Mark.size());
  if (const std::size_t valid = valid_length(bytes); valid < bytes.size()) {
    return Failure(describe_fault(bytes, valid));
  }
  return bytes;
}

}  // namespace sysknob
