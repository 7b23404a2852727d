#include "text/highlight.h"

#include "text/append_all.h"
#include "text/json_text.h"

namespace calculator {

void HighlightList::reserve(std::size_t pieces) {
  constexpr std::size_t kUsualPiece = 64;
  json_.reserve(kUsualPiece * pieces);
}

void HighlightList::add(std::string_view type, std::string_view subtype, std::string_view text) {
  std::string escaped;
  if (needs_json_escapes(text)) text = escaped = escape_json(text);
  if (subtype.empty()) {
    append_all(json_, R"({"text":")", text, R"(","type":")", type, R"("},)");
  } else {
    append_all(json_, R"({"subtype":")", subtype, R"(","text":")", text, R"(","type":")", type,
               R"("},)");
  }
}

}  // namespace calculator
