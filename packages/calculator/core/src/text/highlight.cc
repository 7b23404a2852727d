#include "text/highlight.h"

#include "text/append_all.h"
#include "text/json_text.h"

namespace calculator {

void HighlightList::reserve(std::size_t tokens) {
  constexpr std::size_t kTokenAndSpace = 90;  // as much as numbers and operators take
  json_.reserve(kTokenAndSpace * tokens);
}

void HighlightList::add(std::string_view type, std::string_view subtype, std::string_view text) {
  std::string escaped;
  if (needs_json_escapes(text)) text = escaped = escape_json(text);
  append_all(json_, "{");
  if (!subtype.empty()) append_all(json_, R"("subtype":")", subtype, R"(",)");
  append_all(json_, R"("text":")", text, R"(","type":")", type, R"("},)");
}

}  // namespace calculator
