/*
 * Writes dated lines to the log; log_update adds its mark and goes through log_line. The program's
 * path and the file are asked for anew at each call, and where either fails the call ends without
 * a word.
 */
#include "bootkick/log_file.h"

#include <ctime>

#include <fmt/chrono.h>

#include "platform/files.h"
#include "platform/new_files.h"
#include "platform/own_program.h"

namespace bootkick {

void log_line(std::string_view text) {
  const auto program = platform::own_program();
  if (!program) return;
  const std::time_t now = std::time(nullptr);
  std::tm local;
  localtime_r(&now, &local);
  const auto log = platform::open_to_append(program->parent_path() / "Kestrix.Bootkick.log");
  // One write: other instances may append at the same time.
  if (log) write_all(*log, fmt::format("[{:%Y-%m-%d %H:%M:%S}] {}\r\n", local, text));
}

void log_update(std::string_view text) { log_line(fmt::format("[update] {}", text)); }

}  // namespace bootkick
