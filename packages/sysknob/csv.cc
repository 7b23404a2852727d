#include "sysknob/csv.h"

#include "base/trimmed.h"

namespace sysknob {
namespace {

/// Takes everything up to a separator, which goes too; all of it where there is none.
std::string_view take_until(std::string_view& text, char separator) {
  const std::size_t end = std::min(text.find(separator), text.size());
  const std::string_view taken = text.substr(0, end);
  text.remove_prefix(std::min(end + 1, text.size()));
  return taken;
}

/// Takes a field off a text that begins behind its opening quote.
std::string take_quoted(std::string_view& text) {
  std::string field(take_until(text, '"'));
  while (text.starts_with('"')) {
    field += '"';
    text.remove_prefix(1);
    field += take_until(text, '"');
  }
  return field;
}

}  // namespace

std::optional<std::string_view> next_csv_line(std::string_view& text) {
  while (!text.empty()) {
    const std::string_view line = trimmed(take_until(text, '\n'));
    if (!line.empty()) return line;
  }
  return std::nullopt;
}

std::vector<std::string> split_csv_fields(std::string_view line) {
  std::vector<std::string> fields;
  while (true) {
    line = trimmed(line);
    const bool is_quoted = line.starts_with('"');
    if (is_quoted) {
      line.remove_prefix(1);
      fields.push_back(take_quoted(line));
    }
    const bool is_last = !line.contains(',');
    const std::string_view rest = take_until(line, ',');
    if (!is_quoted) fields.emplace_back(trimmed(rest));
    if (is_last) return fields;
  }
}

}  // namespace sysknob
