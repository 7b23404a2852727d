#include "platform/command_line.h"

#include <algorithm>

namespace platform {
namespace {

constexpr std::string_view kBlanks = " \t";

/// Takes one argument off the front of a text that doesn't begin with a blank.
std::string take_argument(std::string_view& text) {
  std::string argument;
  bool is_quoted = false;
  const auto take = [&](std::size_t count) { text.remove_prefix(count); };
  while (!text.empty() && (is_quoted || !kBlanks.contains(text.front()))) {
    if (const auto backslashes = std::min(text.find_first_not_of('\\'), text.size())) {
      take(backslashes);
      const bool count = text.starts_with('"');
      argument.append(count ? backslashes / 2 : backslashes, '\\');
      if (!count || backslashes % 2 == 0) continue;
      argument += '"';
      take(1);
    } else if (is_quoted && text.starts_with("\"\"")) {
      argument += '"';
      take(2);
    } else {
      if (text.front() == '"') {
        is_quoted = !is_quoted;
      } else {
        argument += text.front();
      }
      take(1);
    }
  }
  return argument;
}

}  // namespace

std::string escape(std::string_view text, bool in_quotes, std::string_view quote) {
  std::string result(in_quotes ? "\"" : "");
  std::size_t backslashes = 0;
  for (const char c : text) {
    if (c == '"') {
      result.append(backslashes, '\\').append(quote);
    } else {
      result += c;
    }
    backslashes = c == '\\' ? backslashes + 1 : 0;
  }
  if (in_quotes) result.append(backslashes, '\\').append("\"");
  return result;
}

std::string quote_argument(std::string_view argument) {
  return escape(argument, argument.empty() || argument.find_first_of(" \t\n\v\"") != argument.npos);
}

std::vector<std::string> split_command_line(std::string_view text) {
  std::vector<std::string> arguments;
  while (true) {
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    if (text.empty()) return arguments;
    arguments.push_back(take_argument(text));
  }
}

}  // namespace platform
