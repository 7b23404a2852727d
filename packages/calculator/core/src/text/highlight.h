// The typed line cut into pieces, each with the kind of thing it is, for the host to colour.
#pragma once

#include <string>
#include <string_view>

namespace calculator {

/// Written as JSON at once, as results are: a long line has thousands of pieces.
class HighlightList {
 public:
  /// Makes room for the pieces of so many tokens and the spaces between them.
  void reserve(std::size_t tokens);
  /// Type and subtype need no escapes; the subtype is empty where the type says it all.
  void add(std::string_view type, std::string_view subtype, std::string_view text);
  void add_all(const HighlightList& pieces) { json_ += pieces.json_; }

  /// {"subtype":"additionOperator","text":"+","type":"operator"}, with commas between them.
  std::string json() && {
    if (!json_.empty()) json_.pop_back();
    return std::move(json_);
  }

 private:
  std::string json_;  // with a comma after each piece
};

}  // namespace calculator
