// The text of documents that keep it in XML, paragraph by paragraph.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "documents/archive_member.h"

namespace docminer {

/// What an element means for the text.
enum Role : std::uint8_t {
  kParagraph = 1,    // begins with an empty line
  kHoldsText = 2,    // the characters directly in it count
  kHoldsBlanks = 4,  // and so do the blanks
  kBlank = 8,        // a space, a tab or the end of a line
  kSkipped = 16,     // with all that is in it
};

struct ElementRole {
  std::string_view name;
  std::uint8_t roles;
};

struct Markup {
  std::span<const ElementRole> elements;
  /// Other elements whose names begin so hold text and blanks.
  std::string_view text_prefix;
};

/// The text of an archive's member, no more than an answer may hold.
Readable<std::string> read_paragraphs(const platform::Descriptor& archive, std::string_view member,
                                      const Markup& markup);

}  // namespace docminer
