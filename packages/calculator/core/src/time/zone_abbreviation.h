// How users and results name a zone: "PST", "GMT+5:30", "Europe/Berlin".
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "time/date_value.h"

namespace calculator {

/// The zone of an abbreviation in any case. Most stand for a place whose offset follows the date,
/// so that "PDT" in winter is PST; some are a fixed offset.
std::optional<ZoneSpec> lookup_zone_abbreviation(std::string_view word);

/// "Europe/Berlin", "GMT+0530"; without a zone that of the system.
std::string zone_identifier_text(const std::optional<ZoneSpec>& zone, const Clock& clock);
/// "PDT" where users know the abbreviation, else the offset: "GMT+2".
std::string zone_abbreviation(const std::optional<ZoneSpec>& zone, int utc_offset,
                              absl::Time instant, const Clock& clock);
/// Seconds east of UTC now, whatever date the zone belongs to.
Result<int> utc_offset_now(const std::optional<ZoneSpec>& zone, const Clock& clock);

}  // namespace calculator
