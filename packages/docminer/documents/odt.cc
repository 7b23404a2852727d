#include "documents/paragraphs.h"
#include "documents/readers.h"

namespace docminer {
namespace {

constexpr ElementRole kElements[] = {
    {"text:p", kParagraph | kHoldsText | kHoldsBlanks},
    {"text:h", kParagraph | kHoldsText | kHoldsBlanks},
    {"text:s", kBlank},
    {"text:tab", kBlank},
    {"text:line-break", kBlank},
    {"text:tracked-changes", kSkipped},  // what was deleted
};

}  // namespace

Readable<std::string> read_odt(const platform::Descriptor& file) {
  // Of a comment, whose author and date stand in elements of other names, the text remains.
  return read_paragraphs(file, "content.xml", {kElements, "text:"});
}

}  // namespace docminer
