/*
 * Supplies the current time and the system's zone. One process-wide clock answers with the zone
 * that the host chose, else with a detected one that it keeps for a while. `set_system_time_zone`
 * changes that shared state, and a mutex guards it. The date helpers of `Clock` go through the
 * virtual methods, so a `FixedClock` governs them too.
 */
#include "time/clock.h"

#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <optional>
#include <utility>

#include <absl/time/clock.h>

namespace calculator {
namespace {

/// The TZ variable decides alone where it is set, else /etc/localtime. A link such as this names
/// the zone. UTC when nothing usable is found.
TimeZone detect_system_zone() {
  const char* variable = std::getenv("TZ");
  std::string text = variable != nullptr ? variable : "/etc/localtime";
  // A TZ value may begin with a colon, which is no part of the name or path.
  if (text.starts_with(':')) text.erase(0, 1);
  std::error_code error;
  // A plain zone name is usually no link; the error is then ignored and the text itself is tried
  // below.
  const std::filesystem::path target = std::filesystem::read_symlink(text, error);
  if (!error) {
    if (auto zone = TimeZone::from_system_text(target.native())) return *zone;
  }
  return TimeZone::from_system_text(text).value_or(TimeZone());
}

class SystemClock final : public Clock {
 public:
  absl::Time now() const override { return absl::Now(); }

  TimeZone system_zone() const override {
    std::lock_guard lock(mutex_);
    if (chosen_) return *chosen_;
    const absl::Time time = absl::Now();
    // Detection reads the environment and the file system, so its result serves for five minutes.
    // The absolute difference also renews it after the machine's clock was set back that far.
    // `detected_at_` is not read before the first detection.
    if (!detected_ || absl::AbsDuration(time - detected_at_) >= kDetectionInterval) {
      detected_ = detect_system_zone();
      detected_at_ = time;
    }
    return *detected_;
  }

  void choose_zone(TimeZone zone) {
    std::lock_guard lock(mutex_);
    // Nothing in this class clears the choice, so detection no longer matters after the first
    // call.
    chosen_ = std::move(zone);
  }

 private:
  static constexpr absl::Duration kDetectionInterval = absl::Minutes(5);

  mutable std::mutex mutex_;
  std::optional<TimeZone> chosen_;
  mutable std::optional<TimeZone> detected_;
  mutable absl::Time detected_at_;
};

// Built on first use, which the language makes safe across threads. Callers of `system_clock` get
// it as const; `set_system_time_zone` needs it mutable.
SystemClock& the_system_clock() {
  static SystemClock clock;
  return clock;
}

}  // namespace

ZonedTime Clock::now_in_system_zone() const { return {now(), system_zone()}; }
CivilDate Clock::today() const { return now_in_system_zone().date(); }
int Clock::current_year() const { return today().year; }

FixedClock::FixedClock(absl::Time now, TimeZone zone) : now_(now), zone_(std::move(zone)) {}
absl::Time FixedClock::now() const { return now_; }
TimeZone FixedClock::system_zone() const { return zone_; }

const Clock& system_clock() { return the_system_clock(); }

Result<void> set_system_time_zone(std::string_view name) {
  auto zone = TimeZone::named(name);
  // Returning before `choose_zone` keeps the previous zone in force.
  if (!zone) return error_unrecognized("timezone");
  the_system_clock().choose_zone(*std::move(zone));
  return {};
}

}  // namespace calculator
