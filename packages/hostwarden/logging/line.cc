#include "hostwarden/logging/line.h"

#include <atomic>
#include <chrono>

#include "base/utf8.h"
#include "hostwarden/logging/span.h"
#include "platform/process.h"

namespace hostwarden {
namespace {

using namespace std::chrono;

constexpr std::size_t kLongestValue = 2000;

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
  return fmt::format("{}ThreadId({:02})", platform::is_main_thread() ? "main " : "", number);
}

/// Values may come from strangers, such as the path of their program.
std::string fields_text(const std::vector<logging::Field>& fields) {
  std::string text;
  for (const logging::Field& field : fields) {
    std::string value = field.value;
    cut_to(value, kLongestValue);
    text +=
        fmt::format(" {}={}{}", field.name, value, value.size() < field.value.size() ? "..." : "");
  }
  return text;
}

/// "outer{drive=C}:inner: "
std::string spans_text(const LogFilter& filter) {
  std::string text;
  for (const logging::Event& span : current_spans()) {
    if (!filter.passes(span.level, span.target)) continue;
    text += span.message;
    if (!span.fields.empty()) text += '{' + fields_text(span.fields).substr(1) + '}';
    text += ':';
  }
  return text.empty() ? text : text + ' ';
}

}  // namespace

std::string format_line(const logging::Event& event, const LogFilter& filter) {
  return fmt::format("{} {:>5} {} {}{}: {}{}\n", time_text(system_clock::now()), name(event.level),
                     thread_text(), spans_text(filter), event.target, event.message,
                     fields_text(event.fields));
}

}  // namespace hostwarden
