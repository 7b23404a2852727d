#include "docminer/documents/paragraphs.h"
#include "docminer/documents/readers.h"

namespace docminer {
namespace {

constexpr Element kElements[] = {
    {"text:p", kParagraph | kHoldsAll},
    {"text:h", kParagraph | kHoldsAll},
    {"text:s", kNone, " "},
    {"text:tab", kNone, " "},
    {"text:line-break", kNone, " "},
    {"loext:content-control", kHoldsAll},  // a field of a form
    {"text:note-citation", kSkipped},      // the number of a footnote
    {"text:tracked-changes", kSkipped},    // what was deleted
};

}  // namespace

Readable<std::string> read_odt(const platform::Descriptor& file) {
  // Of a comment, whose author and date stand in elements of other names, the text remains.
  return read_paragraphs(file, "content.xml", {kElements, "text:"});
}

}  // namespace docminer
