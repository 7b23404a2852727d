#include "docminer/documents/xml_reader.h"

#include <algorithm>

namespace docminer {
namespace {

constexpr int kDeepest = 10'000;
/// A tag or comment; the parser keeps it whole.
constexpr std::size_t kLongestTag = 16 << 20;

/// Without the XML declaration: it may say that the file "stands alone", and then references to
/// unknown entities would be errors.
std::string_view without_declaration(std::string_view text) {
  if (text.starts_with("\uFEFF")) text.remove_prefix(3);
  text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
  if (!text.starts_with("<?xml ")) return text;
  const std::size_t end = text.find("?>");
  return end == std::string_view::npos ? text : text.substr(end + 2);
}

}  // namespace

XmlReader::XmlReader() : parser_(XML_ParserCreate("UTF-8")) {
  XML_Parser parser = parser_.get();
  XML_UseForeignDTD(parser, XML_TRUE);
  XML_SetUserData(parser, this);
  // With a handler for everything else, entities that the file itself defines aren't expanded.
  XML_SetDefaultHandler(parser, [](void*, const char*, int) {});
  // In attributes they are, and the values that a file gives to attributes in advance come again
  // with each element. Documents have neither, and a small file could go on for hours.
  XML_SetBillionLaughsAttackProtectionMaximumAmplification(parser, 2);
  XML_SetAttlistDeclHandler(
      parser, [](void* data, const char*, const char*, const char*, const char* value, int) {
        if (value) static_cast<XmlReader*>(data)->end(State::Malformed);
      });
  XML_SetElementHandler(
      parser,
      [](void* data, const char* name, const char** attributes) {
        auto& self = *static_cast<XmlReader*>(data);
        if (++self.depth_ > kDeepest) return self.end(State::Malformed);
        self.element_starts(name, attributes);
      },
      [](void* data, const char*) {
        auto& self = *static_cast<XmlReader*>(data);
        --self.depth_;
        self.element_ends(XML_GetCurrentByteCount(self.parser_.get()) == 0);
      });
  XML_SetCharacterDataHandler(parser, [](void* data, const char* text, int length) {
    static_cast<XmlReader*>(data)->characters({text, static_cast<std::size_t>(length)});
  });
}

void XmlReader::end(State state) {
  state_ = state;
  XML_StopParser(parser_.get(), XML_FALSE);
}

void XmlReader::parse(std::string_view piece, bool last) {
  if (XML_Parse(parser_.get(), piece.data(), static_cast<int>(piece.size()), last) ==
      XML_STATUS_OK) {
    return;
  }
  const XML_Error error = XML_GetErrorCode(parser_.get());
  // Said at the end, of elements that are still open.
  if (error == XML_ERROR_ABORTED || (last && error == XML_ERROR_NO_ELEMENTS)) return;
  state_ = State::Malformed;
}

bool XmlReader::feed(std::string_view piece) {
  if (state_ == State::Beginning) {
    state_ = State::Reading;
    piece = without_declaration(piece);
  }
  fed_ += piece.size();
  parse(piece, false);
  const auto told =
      static_cast<std::size_t>(std::max<XML_Index>(XML_GetCurrentByteIndex(parser_.get()), 0));
  if (state_ == State::Reading && fed_ - told > kLongestTag) state_ = State::Malformed;
  return state_ == State::Reading;
}

bool XmlReader::finish() {
  if (state_ == State::Reading) parse({}, true);
  return state_ != State::Malformed;
}

}  // namespace docminer
