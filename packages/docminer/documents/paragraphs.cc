#include "documents/paragraphs.h"

#include <algorithm>
#include <vector>

#include "documents/xml_reader.h"
#include "text/utf8.h"

namespace docminer {
namespace {

constexpr std::string_view kEmptyLine = "\n\n";

class ParagraphReader : public XmlReader {
 public:
  explicit ParagraphReader(const Markup& markup) : markup_(markup) {}

  std::string take_text() { return std::move(text_); }

 private:
  std::uint8_t roles_of(std::string_view name) const {
    const auto row = std::ranges::find(markup_.elements, name, &ElementRole::name);
    if (row != markup_.elements.end()) return row->roles;
    const bool holds_text = !markup_.text_prefix.empty() && name.starts_with(markup_.text_prefix);
    return holds_text ? kHoldsText | kHoldsBlanks : 0;
  }
  std::uint8_t innermost() const { return open_.empty() ? 0 : open_.back(); }

  void element_starts(std::string_view name, const char**) override {
    const std::uint8_t around = innermost();
    const std::uint8_t roles = around & kSkipped ? std::uint8_t{kSkipped} : roles_of(name);
    open_.push_back(roles);
    if (roles & kParagraph) {
      ++paragraphs_;
      append(kEmptyLine);
    } else if (roles & kBlank && around & kHoldsBlanks && paragraphs_ > 0) {
      append(" ");
    }
  }

  void element_ends(bool empty) override {
    if (innermost() & kParagraph) {
      --paragraphs_;
      if (empty) text_.resize(text_.size() - kEmptyLine.size());
    }
    open_.pop_back();
  }

  void characters(std::string_view text) override {
    if (paragraphs_ > 0 && innermost() & kHoldsText) append(text);
  }

  void append(std::string_view text) {
    text_ += text;
    if (text_.size() > kLongestText) stop();
  }

  const Markup& markup_;
  std::vector<std::uint8_t> open_;  // the roles of the elements around
  int paragraphs_ = 0;              // how many of them are paragraphs: notes stand inside
  std::string text_;
};

}  // namespace

Readable<std::string> read_paragraphs(const platform::Descriptor& archive, std::string_view member,
                                      const Markup& markup) {
  ParagraphReader reader(markup);
  TRY(read_member(archive, member, [&](std::string_view piece) { return reader.feed(piece); }));
  if (!reader.finish()) return std::unexpected(kUndecodable);
  return reader.take_text();
}

}  // namespace docminer
