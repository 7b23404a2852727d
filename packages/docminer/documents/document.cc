/*
 * Gets the text out of a document: opens the file, chooses a reader by the extension of its name,
 * and treats any other file as plain UTF-8 text. The file is opened before the format is looked
 * up, so one that can't be opened gives the same error whatever its name. A reader's words about a
 * failure are wrapped by unreadable() into an InvalidInput error; only plain text that isn't UTF-8
 * is UnsupportedMedia.
 */
#include "docminer/documents/document.h"

#include <algorithm>

#include <fmt/format.h>

#include "base/ignoring_case.h"
#include "base/utf8.h"
#include "docminer/documents/readers.h"
#include "docminer/input_file.h"
#include "docminer/protocol/response.h"

namespace docminer {
namespace {

using Kind = ExtractError::Kind;

struct Format {
  std::string_view extension;
  Readable<std::string> (*read)(const platform::Descriptor& file);
};
constexpr Format kFormats[] = {{".docx", read_docx}, {".odt", read_odt}, {".rtf", read_rtf}};

// The extension includes its dot: "Report.DOCX" gives ".DOCX" and matches, "a.rtf.txt" gives
// ".txt" and answers null, as does a name without an extension.
const Format* find_format(const std::filesystem::path& path) {
  const std::string extension = path.extension();
  const auto format = std::ranges::find_if(kFormats, [&](const Format& format) {
    return equal_ignoring_case(format.extension, extension);
  });
  return format == std::end(kFormats) ? nullptr : format;
}

/// Up to the limit; the last character may be torn there.
platform::Result<std::string> read_beginning(const platform::Descriptor& file) {
  // The extra bytes let the caller see that the file goes on beyond the limit.
  constexpr std::size_t kMost = kLongestText + 4;
  std::string text(64 << 10, '\0');
  std::size_t size = 0;
  while (size < kMost) {
    // Doubles the buffer but never beyond kMost, so a huge file costs no more memory than that.
    if (size == text.size()) text.resize(std::min(2 * text.size(), kMost));
    const std::size_t count = TRY(platform::read_some(file, &text[size], text.size() - size));
    if (count == 0) break;
    size += count;
  }
  text.resize(size);
  return text;
}

Extraction<std::string> read_plain_text(const platform::Descriptor& file, const std::string& path) {
  auto text = read_beginning(file);
  if (!text) return unreadable(path, platform::with_os_error(text.error()));
  const std::size_t valid = valid_length(*text);
  // A bad byte is forgiven only near the end of a text that was cut. Cut at kLongestText + 4, a
  // character of four bytes with three present leaves kLongestText + 1 valid bytes and passes; a
  // bad byte at offset 10 is refused, and so is one anywhere in a file within the limit.
  if (valid < text->size() && (text->size() <= kLongestText || valid < kLongestText - 3)) {
    return failed(Kind::UnsupportedMedia, fmt::format("{} is not valid UTF-8 text", path));
  }
  // Drops the torn character.
  text->resize(valid);
  return *std::move(text);
}

}  // namespace

Extraction<std::string> extract_document(const std::filesystem::path& path) {
  const std::string shown = to_valid_utf8(path);
  const auto file = open_input(path);
  if (!file) {
    return failed(Kind::InvalidInput, fmt::format("Failed to open file {}: {}", shown,
                                                  platform::with_os_error(file.error())));
  }
  const Format* const format = find_format(path);
  if (!format) return read_plain_text(*file, shown);
  auto text = format->read(*file);
  if (text) return *std::move(text);
  return unreadable(path, text.error());
}

std::unexpected<ExtractError> unreadable(const std::filesystem::path& path,
                                         std::string_view reason) {
  return failed(Kind::InvalidInput,
                fmt::format("Failed to extract text from {}: {}", to_valid_utf8(path), reason));
}

}  // namespace docminer
