/*
 * Streams an XML member of an archive through a parser and collects the text of its paragraphs, as
 * a table of element roles directs. Each start of an element pushes its roles on a stack and each
 * end pops them, so characters and signs are judged by the element directly around them. Every
 * paragraph begins with an empty line, which is taken back if it proves empty. Text beyond
 * kLongestText calls stop().
 */
#include "docminer/documents/paragraphs.h"

#include <algorithm>
#include <vector>

#include "docminer/documents/xml_reader.h"
#include "docminer/protocol/response.h"

namespace docminer {
namespace {

constexpr std::string_view kEmptyLine = "\n\n";

bool is_blank(char character) { return character == ' ' || character == '\n'; }

class ParagraphReader : public XmlReader {
 public:
  explicit ParagraphReader(const Markup& markup) : markup_(markup) {}

  std::string take_text() { return std::move(text_); }

 private:
  // A row of the table goes before the prefix: with the prefix "text:", an unlisted "text:span"
  // holds text and signs, while a listed "text:note-citation" stays skipped.
  Element find(std::string_view name) const {
    const auto row = std::ranges::find(markup_.elements, name, &Element::name);
    if (row != markup_.elements.end()) return *row;
    const bool holds_text = !markup_.text_prefix.empty() && name.starts_with(markup_.text_prefix);
    return {name, holds_text ? kHoldsAll : kNone};
  }
  std::uint8_t innermost() const { return open_.empty() ? 0 : open_.back(); }

  void element_starts(std::string_view name, const char**) override {
    // Taken before the push, since a sign counts by the roles of its parent, not by its own.
    const std::uint8_t around = innermost();
    // Within a skipped element each descendant is skipped too, so even a paragraph there has no
    // effect.
    const Element element = around & kSkipped ? Element{name, kSkipped} : find(name);
    open_.push_back(element.roles);
    if (element.roles & kParagraph) {
      ++paragraphs_;
      append(kEmptyLine);
    } else if (!element.sign.empty() && around & kHoldsSigns && paragraphs_ > 0) {
      append(element.sign);
    }
  }

  void element_ends(bool empty) override {
    if (innermost() & kParagraph) {
      --paragraphs_;
      // Takes back just the line breaks added at the start; append() puts no blank before them, as
      // they are blank themselves.
      if (empty) text_.resize(text_.size() - kEmptyLine.size());
      inner_ended_ = true;
    }
    open_.pop_back();
  }

  void characters(std::string_view text) override {
    if (paragraphs_ > 0 && innermost() & kHoldsText) append(text);
  }

  void append(std::string_view text) {
    // What stands beside a text box or behind a note doesn't grow into its last word.
    if (std::exchange(inner_ended_, false) && !is_blank(text.front()) && !is_blank(text_.back())) {
      text_ += ' ';
    }
    text_ += text;
    if (text_.size() > kLongestText) stop();
  }

  // Not a copy: the markup must outlive the reader.
  const Markup& markup_;
  std::vector<std::uint8_t> open_;  // the roles of the elements around
  int paragraphs_ = 0;              // how many of them are paragraphs: notes stand inside
  bool inner_ended_ = false;        // just now
  std::string text_;
};

}  // namespace

Readable<std::string> read_paragraphs(const platform::Descriptor& archive, std::string_view member,
                                      const Markup& markup) {
  ParagraphReader reader(markup);
  TRY(read_member(archive, member, [&](std::string_view piece) { return reader.feed(piece); }));
  // Tells whether the XML was sound as a whole, which only shows after the last piece.
  if (!reader.finish()) return std::unexpected(kUndecodable);
  return reader.take_text();
}

}  // namespace docminer
