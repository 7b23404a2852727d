#include "proctool/launch/command_line.h"

#include <algorithm>

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "platform/command_line.h"

namespace proctool {
namespace {

std::string child_argument(const std::string& text) {
  return platform::escape(text, text.empty() || text.find_first_of(" \t") != std::string::npos);
}

/// Whether the interpreter of batch files takes every character for itself.
bool is_plain(std::string_view text) {
  constexpr std::string_view kPlain =
      "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789#$*+-./:?@\\_";
  for (std::size_t at = 0; at < text.size(); ++at) {
    const auto byte = static_cast<unsigned char>(text[at]);
    if (byte < 0x80 && !kPlain.contains(text[at])) return false;
    // Control characters above ASCII.
    if (byte == 0xC2 && static_cast<unsigned char>(text[at + 1]) < 0xA0) return false;
  }
  return true;
}

std::string batch_argument(const std::string& text) {
  const bool is_enclosed = text.empty() || text.ends_with('\\') || !is_plain(text);
  std::string result;
  for (const char c : platform::escape(text, is_enclosed, "\"\"")) {
    result += c;
    // An empty part of a variable that always exists keeps the sign from beginning another.
    if (c == '%') result += "%cd:~,%";
  }
  return result;
}

/// With a blank before each.
std::string write(const Arguments& arguments, auto quoted) {
  if (arguments.are_verbatim) return fmt::format(" {}", fmt::join(arguments.texts, " "));
  std::string line;
  for (const std::string& text : arguments.texts) line.append(" ").append(quoted(text));
  return line;
}

}  // namespace

std::string child_command_line(const std::string& command, const Arguments& arguments) {
  return platform::escape(command, true) + write(arguments, child_argument);
}

std::string terminal_command_line(const std::string& program, const Arguments& arguments) {
  return platform::quote_argument(program) + write(arguments, platform::quote_argument);
}

LaunchResult<std::string> batch_command_line(const std::string& script,
                                             const Arguments& arguments) {
  if (script.contains('"') || script.ends_with('\\')) {
    return std::unexpected("Windows file names may not contain `\"` or end with `\\`");
  }
  const auto has_line_end = [](const std::string& text) {
    return text.find_first_of("\r\n") != std::string::npos;
  };
  if (!arguments.are_verbatim && std::ranges::any_of(arguments.texts, has_line_end)) {
    return std::unexpected("batch file arguments are invalid");
  }
  return fmt::format("cmd.exe /e:ON /v:OFF /d /c \"\"{}\"{}\"", script,
                     write(arguments, batch_argument));
}

}  // namespace proctool
