#include "proctool/launch/command_line.h"

#include <algorithm>

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "base/try.h"

namespace proctool {
namespace {

/// An ordinary quote, and one for the interpreter of batch files.
constexpr std::string_view kQuote = "\\\"";
constexpr std::string_view kBatchQuote = "\"\"";

/// Backslashes mean themselves, except before a quote: there two stand for one.
std::string escape(std::string_view text, bool is_enclosed, std::string_view quote = kQuote) {
  std::string result(is_enclosed ? "\"" : "");
  std::size_t backslashes = 0;
  for (const char c : text) {
    if (c == '"') {
      result.append(backslashes, '\\').append(quote);
    } else {
      result += c;
    }
    backslashes = c == '\\' ? backslashes + 1 : 0;
  }
  if (is_enclosed) result.append(backslashes, '\\').append("\"");
  return result;
}

std::string enclose_if_any(const std::string& text, std::string_view characters) {
  return escape(text, text.empty() || text.find_first_of(characters) != std::string::npos);
}

std::string child_argument(const std::string& text) { return enclose_if_any(text, " \t"); }
std::string terminal_argument(const std::string& text) { return enclose_if_any(text, " \t\n\v\""); }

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
  for (const char c : escape(text, is_enclosed, kBatchQuote)) {
    result += c;
    // An empty part of a variable that always exists keeps the sign from beginning another.
    if (c == '%') result += "%cd:~,%";
  }
  return result;
}

/// With a blank before each.
std::string write(const Arguments& arguments, std::string (*quoted)(const std::string&)) {
  if (arguments.are_verbatim) return fmt::format(" {}", fmt::join(arguments.texts, " "));
  std::string line;
  for (const std::string& text : arguments.texts) line.append(" ").append(quoted(text));
  return line;
}

}  // namespace

std::string child_command_line(const std::string& command, const Arguments& arguments) {
  return escape(command, true) + write(arguments, child_argument);
}

std::string terminal_command_line(const std::string& program, const Arguments& arguments) {
  return terminal_argument(program) + write(arguments, terminal_argument);
}

LaunchResult<std::string> batch_command_line(const std::string& script, const Arguments& arguments) {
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
