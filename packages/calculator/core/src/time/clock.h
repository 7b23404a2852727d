// The one source of "now" and of the system's time zone. Tests put their own in its place.
#pragma once

#include <absl/time/time.h>

#include "time/time_zone.h"

namespace calculator {

class Clock {
 public:
  virtual ~Clock() = default;
  virtual absl::Time now() const = 0;
  /// The zone that the host has set, else the operating system's.
  virtual TimeZone system_zone() const = 0;

  ZonedTime now_in_system_zone() const;
  CivilDate today() const;
  int current_year() const;
};

/// The machine's clock.
const Clock& system_clock();

/// From now on `system_clock` answers with this zone. An unknown name changes nothing and gives the
/// error for the host.
Result<void> set_system_time_zone(std::string_view name);

/// Stands still: for tests, and for a line whose second evaluation must see the time of the first.
class FixedClock final : public Clock {
 public:
  FixedClock(absl::Time now, TimeZone zone);
  absl::Time now() const override;
  TimeZone system_zone() const override;

 private:
  absl::Time now_;
  TimeZone zone_;
};

}  // namespace calculator
