#include "bootkick/log_file.h"

#include <ctime>
#include <fstream>

#include <fmt/chrono.h>

#include "platform/own_program.h"

namespace bootkick {

void log_line(std::string_view text) {
  const auto program = platform::own_program();
  if (!program) return;
  const std::time_t now = std::time(nullptr);
  std::tm local;
  localtime_r(&now, &local);
  // One write: other instances may append at the same time.
  std::ofstream log(program->parent_path() / "Kestrix.Bootkick.log", std::ios::app);
  log << fmt::format("[{:%Y-%m-%d %H:%M:%S}] {}\r\n", local, text) << std::flush;
}

void log_update(std::string_view text) { log_line(fmt::format("[update] {}", text)); }

}  // namespace bootkick
