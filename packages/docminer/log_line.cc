/*
 * Writes an event out as text: text_of() joins message and fields, log_line() adds the level and
 * keeps it to one line.
 */
#include "docminer/log_line.h"

#include <algorithm>

namespace docminer {

std::string text_of(const logging::Event& event) {
  std::string text = event.message;
  for (const logging::Field& field : event.fields) {
    text += fmt::format(" {}={}", field.name, field.value);
  }
  return text;
}

std::string log_line(const logging::Event& event) {
  if (event.level == logging::Level::Trace) return {};
  std::string line = fmt::format("{} {}", logging::name(event.level), text_of(event));
  // Comes before the closing newline is added, which must stay.
  std::ranges::replace(line, '\n', ' ');
  return line + '\n';
}

}  // namespace docminer
