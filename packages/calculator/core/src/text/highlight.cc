/*
 * Writes pieces straight into one string of JSON, each object with a comma behind it; json() takes
 * the last comma away.
 */
#include "text/highlight.h"

#include "text/append_all.h"
#include "text/json_text.h"

namespace calculator {

void HighlightList::reserve(std::size_t tokens) {
  constexpr std::size_t kAnswer = 100;  // the answer that is put before short lists
  constexpr std::size_t kTokenAndSpace = 110;
  json_.reserve(kAnswer + kTokenAndSpace * tokens);
}

void HighlightList::add(std::string_view type, std::string_view subtype, std::string_view text) {
  if (subtype.empty()) {
    append_all(json_, R"({"text":)");
  } else {
    append_all(json_, R"({"subtype":")", subtype, R"(","text":)");
  }
  // Only the text is escaped, as it is what the user typed.
  append_json_string(json_, text);
  append_all(json_, R"(,"type":")", type, R"("},)");
}

}  // namespace calculator
