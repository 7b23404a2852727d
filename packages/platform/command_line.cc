#include "platform/command_line.h"

namespace platform {
namespace {

constexpr std::string_view kBlanks = " \t\n\v";

}  // namespace

// A backslash stands for itself, except in a row of them that ends at a double quote: there two
// stand for one, and one that is left over makes the quote a part of the word.

std::string quote_argument(std::string_view word) {
  if (!word.empty() && word.find_first_of(" \t\n\v\"") == word.npos) return std::string(word);
  std::string quoted = "\"";
  std::size_t backslashes = 0;
  for (const char c : word) {
    if (c == '"') quoted.append(backslashes + 1, '\\');
    backslashes = c == '\\' ? backslashes + 1 : 0;
    quoted += c;
  }
  return quoted.append(backslashes, '\\') + '"';
}

std::vector<std::string> split_command_line(std::string_view line) {
  std::vector<std::string> words;
  for (std::size_t at = 0; (at = line.find_first_not_of(kBlanks, at)) != line.npos;) {
    std::string& word = words.emplace_back();
    std::size_t backslashes = 0;
    for (bool in_quotes = false; at < line.size(); ++at) {
      const char c = line[at];
      if (c == '"') {
        word.resize(word.size() - (backslashes + 1) / 2);
        if (backslashes % 2 == 1) {
          word += c;
        } else {
          in_quotes = !in_quotes;
        }
      } else if (in_quotes || !kBlanks.contains(c)) {
        word += c;
      } else {
        break;
      }
      backslashes = c == '\\' ? backslashes + 1 : 0;
    }
  }
  return words;
}

}  // namespace platform
