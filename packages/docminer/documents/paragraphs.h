// The text of documents that keep it in XML, paragraph by paragraph.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "docminer/documents/archive_member.h"

namespace docminer {

/// What an element means for the text.
enum Roles : std::uint8_t {
  kNone = 0,
  kParagraph = 1,   // begins with an empty line
  kHoldsText = 2,   // the characters directly in it count
  kHoldsSigns = 4,  // and so do the elements that stand for a character
  kHoldsAll = kHoldsText | kHoldsSigns,
  kSkipped = 8,  // with all that is in it
};

struct Element {
  std::string_view name;
  std::uint8_t roles = kNone;
  std::string_view sign = {};  // that it stands for: a blank for a tab
};

struct Markup {
  std::span<const Element> elements;
  /// Other elements whose names begin so hold text and signs.
  std::string_view text_prefix;
};

/// The text of an archive's member, no more than an answer may hold.
Readable<std::string> read_paragraphs(const platform::Descriptor& archive, std::string_view member,
                                      const Markup& markup);

}  // namespace docminer
