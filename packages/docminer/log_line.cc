#include "docminer/log_line.h"

#include <algorithm>

namespace docminer {

std::string log_line(const logging::Event& event) {
  if (event.level == logging::Level::Trace) return {};
  std::string line = fmt::format("{} {}", logging::name(event.level), event.message);
  for (const logging::Field& field : event.fields) {
    line += fmt::format(" {}={}", field.name, field.value);
  }
  std::ranges::replace(line, '\n', ' ');
  return line + '\n';
}

}  // namespace docminer
