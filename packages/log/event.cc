#include "log/event.h"

namespace logging {
namespace {

Sink& sink() {
  static Sink sink;
  return sink;
}

}  // namespace

std::string_view name(Level level) {
  constexpr std::string_view kNames[] = {"ERROR", "WARN", "INFO", "DEBUG", "TRACE"};
  return kNames[static_cast<int>(level)];
}

std::string quoted(std::string_view text) {
  std::string result = "\"";
  for (const char c : text) {
    switch (c) {
      case '"':
        result += "\\\"";
        break;
      case '\\':
        result += "\\\\";
        break;
      case '\n':
        result += "\\n";
        break;
      case '\r':
        result += "\\r";
        break;
      case '\t':
        result += "\\t";
        break;
      case '\0':
        result += "\\0";
        break;
      default:
        if (static_cast<unsigned char>(c) < 0x20 || c == 0x7F) {
          fmt::format_to(std::back_inserter(result), "\\u{{{:x}}}", c);
        } else {
          result += c;
        }
    }
  }
  return result + '"';
}

void set_sink(Sink new_sink) { sink() = std::move(new_sink); }

void write(Event event) {
  if (sink()) sink()(event);
}

}  // namespace logging
