#include "hostwarden/logging/line.h"

#include <unistd.h>

#include <atomic>
#include <chrono>

namespace hostwarden {
namespace {

using namespace std::chrono;

std::string time_text(system_clock::time_point time) {
  const auto day = floor<days>(time);
  const year_month_day date(day);
  const hh_mm_ss clock(floor<microseconds>(time - day));
  return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:06}Z", int(date.year()),
                     unsigned(date.month()), unsigned(date.day()), clock.hours().count(),
                     clock.minutes().count(), clock.seconds().count(), clock.subseconds().count());
}

/// Of all threads only the main one has a name.
std::string thread_text() {
  static std::atomic<unsigned> last_number = 0;
  thread_local const unsigned number = ++last_number;
  return fmt::format("{}ThreadId({:02})", gettid() == getpid() ? "main " : "", number);
}

}  // namespace

std::string format_line(const logging::Event& event) {
  std::string line = fmt::format("{} {:>5} {} {}: {}", time_text(system_clock::now()),
                                 name(event.level), thread_text(), event.target, event.message);
  for (const logging::Field& field : event.fields) {
    line += fmt::format(" {}={}", field.name, field.value);
  }
  return line + '\n';
}

}  // namespace hostwarden
