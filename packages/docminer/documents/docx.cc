#include "docminer/documents/paragraphs.h"
#include "docminer/documents/readers.h"
#include "docminer/documents/xml_reader.h"

namespace docminer {
namespace {

constexpr Element kElements[] = {
    {"w:p", kParagraph},       {"w:r", kHoldsSigns},  // elsewhere a tab is a tab stop
    {"w:t", kHoldsText},       {"w:tab", kNone, " "}, {"w:ptab", kNone, " "},
    {"w:br", kNone, " "},      {"w:cr", kNone, " "},  {"w:noBreakHyphen", kNone, "\u2011"},
    {"w:moveFrom", kSkipped},   // by a change that is tracked; the text stands elsewhere too
    {"mc:Fallback", kSkipped},  // repeats a text box for older programs
};

/// Finds the part that holds the text in the archive's list of parts.
class MainPartFinder : public XmlReader {
 public:
  std::string part;

 private:
  void element_starts(std::string_view name, const char** attributes) override {
    constexpr std::string_view kMainPart =
        "application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml";
    if (name != "Override") return;
    std::string_view type, path;
    for (; *attributes; attributes += 2) {
      const std::string_view attribute = attributes[0];
      if (attribute == "ContentType") type = attributes[1];
      if (attribute == "PartName") path = attributes[1];
    }
    if (type != kMainPart || path.empty()) return;
    part = path.starts_with('/') ? path.substr(1) : path;
    stop();
  }
};

Readable<std::string> find_main_part(const platform::Descriptor& file) {
  MainPartFinder finder;
  TRY(read_member(file, "[Content_Types].xml",
                  [&](std::string_view piece) { return finder.feed(piece); }));
  if (!finder.finish()) return std::unexpected(kUndecodable);
  if (!finder.part.empty()) return finder.part;
  constexpr std::string_view kUsualPart = "word/document.xml";
  return std::string(has_member(file, kUsualPart) ? kUsualPart : "document.xml");
}

}  // namespace

Readable<std::string> read_docx(const platform::Descriptor& file) {
  const std::string part = TRY(find_main_part(file));
  return read_paragraphs(file, part, {kElements, {}});
}

}  // namespace docminer
