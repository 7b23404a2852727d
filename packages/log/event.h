// What the programs tell about themselves. Each program has its own sink: daily files, standard
// error, or a pipe to the launcher.
#pragma once

#include <concepts>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include <fmt/format.h>

namespace logging {

enum class Level { Error, Warn, Info, Debug, Trace };

/// "ERROR"
std::string_view name(Level level);

/// A text in double quotes; quotes, backslashes and control characters in it are escaped.
std::string quoted(std::string_view text);

/// A text that a field shows as it is, such as an error's message.
struct Shown {
  std::string text;
};

/// A named value, already as it is printed. Texts and paths are quoted.
struct Field {
  Field(std::string_view name, std::string_view text) : name(name), value(quoted(text)) {}
  Field(std::string_view name, const char* text) : Field(name, std::string_view(text)) {}
  Field(std::string_view name, const std::string& text) : Field(name, std::string_view(text)) {}
  Field(std::string_view name, const std::filesystem::path& path) : Field(name, path.native()) {}
  Field(std::string_view name, Shown shown) : name(name), value(std::move(shown.text)) {}
  template <class Number>
  requires std::integral<Number> || std::floating_point<Number> Field(std::string_view name,
                                                                      Number number)
      : name(name), value(fmt::to_string(number)) {}

  std::string_view name;
  std::string value;
};

struct Event {
  Level level;
  std::string_view target;  // the module that speaks: "hostwarden::service"
  std::string message;
  std::vector<Field> fields;
};

using Sink = std::function<void(const Event&)>;

/// Called once, before other threads log; until then events are dropped. The sink itself must bear
/// calls from several threads.
void set_sink(Sink sink);
void write(Event event);

inline void error(std::string_view target, std::string message, std::vector<Field> fields = {}) {
  write({Level::Error, target, std::move(message), std::move(fields)});
}
inline void warn(std::string_view target, std::string message, std::vector<Field> fields = {}) {
  write({Level::Warn, target, std::move(message), std::move(fields)});
}
inline void info(std::string_view target, std::string message, std::vector<Field> fields = {}) {
  write({Level::Info, target, std::move(message), std::move(fields)});
}
inline void debug(std::string_view target, std::string message, std::vector<Field> fields = {}) {
  write({Level::Debug, target, std::move(message), std::move(fields)});
}

}  // namespace logging
