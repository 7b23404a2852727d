/*
 * Translates between the zone names that users type or read and the ZoneSpec values behind them.
 * Input goes through a fixed table that turns an abbreviation into a place or an offset. For
 * output there are two forms, a full identifier and a short label, and the short one falls back to
 * the offset unless the abbreviation is a familiar one. Wherever a zone is optional, its absence
 * means the system's zone, which the clock supplies.
 */
#include "time/zone_abbreviation.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include <fmt/format.h>

#include "text/ascii.h"
#include "text/string_map.h"

namespace calculator {
namespace {

struct Abbreviation {
  std::string_view text;
  ZoneSpec zone;
};

// Takes a double so that half hours can be written: 10.5 becomes 37800 seconds.
constexpr ZoneSpec hours(double hours) { return ZoneSpec::fixed(static_cast<int>(hours * 3600)); }
constexpr ZoneSpec place(std::string_view zone) { return ZoneSpec::named(zone); }

// Texts must be in capitals, because the lookup converts the word to capitals and then compares. A
// place follows the date, so "PST" in July has the daylight offset of Los Angeles, while an entry
// with hours keeps its offset all year. "MST" stands for Phoenix, which stays on standard time in
// summer, unlike Denver under "MDT".
constexpr Abbreviation kAbbreviations[] = {
    {"ACDT", hours(10.5)},
    {"ACST", hours(9.5)},
    {"ADT", place("America/Halifax")},
    {"AEDT", hours(11)},
    {"AEST", hours(10)},
    {"AKDT", place("America/Juneau")},
    {"AKST", place("America/Juneau")},
    {"ART", place("America/Argentina/Buenos_Aires")},
    {"AST", place("America/Halifax")},
    {"AWDT", hours(9)},
    {"AWST", hours(8)},
    {"BDT", hours(6)},
    {"BRST", place("America/Sao_Paulo")},
    {"BRT", place("America/Sao_Paulo")},
    {"BST", place("Europe/London")},
    {"CAT", place("Africa/Harare")},
    {"CDT", place("America/Chicago")},
    {"CEST", place("Europe/Berlin")},
    {"CET", place("Europe/Berlin")},
    {"CLST", place("America/Santiago")},
    {"CLT", place("America/Santiago")},
    {"COT", place("America/Bogota")},
    {"CST", place("America/Chicago")},
    {"CT", place("America/Chicago")},
    {"EAT", place("Africa/Addis_Ababa")},
    {"EDT", place("America/New_York")},
    {"EEST", place("Europe/Athens")},
    {"EET", place("Europe/Athens")},
    {"EST", place("America/New_York")},
    {"ET", place("America/New_York")},
    {"GMT", hours(0)},
    {"GST", place("Asia/Dubai")},
    {"HKT", place("Asia/Hong_Kong")},
    {"HST", place("Pacific/Honolulu")},
    {"ICT", place("Asia/Bangkok")},
    {"IRST", place("Asia/Tehran")},
    {"IST", place("Asia/Kolkata")},
    {"JST", place("Asia/Tokyo")},
    {"KST", place("Asia/Seoul")},
    {"MDT", place("America/Denver")},
    {"MSD", place("Europe/Moscow")},
    {"MSK", place("Europe/Moscow")},
    {"MST", place("America/Phoenix")},
    {"MT", place("America/Denver")},
    {"NDT", place("America/St_Johns")},
    {"NST", place("America/St_Johns")},
    {"NZDT", place("Pacific/Auckland")},
    {"NZST", place("Pacific/Auckland")},
    {"PDT", place("America/Los_Angeles")},
    {"PET", place("America/Lima")},
    {"PHT", place("Asia/Manila")},
    {"PKT", place("Asia/Karachi")},
    {"PST", place("America/Los_Angeles")},
    {"PT", place("America/Los_Angeles")},
    {"SAST", hours(2)},
    {"SGT", place("Asia/Singapore")},
    {"SST", hours(-11)},
    {"TRT", place("Europe/Istanbul")},
    {"UTC", hours(0)},
    {"WAT", place("Africa/Lagos")},
    {"WEST", place("Europe/Lisbon")},
    {"WET", place("Europe/Lisbon")},
    {"WIB", hours(7)},
    {"WIT", place("Asia/Jayapura")},
    {"WITA", hours(8)},
};

/// Abbreviations of the zone database that users are expected to know.
constexpr std::array<std::string_view, 10> kFamiliarAbbreviations = {
    "PST", "PDT", "MST", "MDT", "CST", "CDT", "EST", "EDT", "GMT", "UTC"};

struct OffsetParts {
  char sign;
  int hours;
  int minutes;
};

// The sign is kept apart because the hours can be 0: -1800 gives '-', 0 and 30, where a signed
// hour would lose the minus.
OffsetParts split_offset(int seconds) {
  const int minutes = std::abs(seconds) / 60;
  return {seconds < 0 ? '-' : '+', minutes / 60, minutes % 60};
}

}  // namespace

std::optional<ZoneSpec> lookup_zone_abbreviation(std::string_view word) {
  // The index is built on the first call and reused; it points at the rows of the constant table.
  static const RowIndex kByText(kAbbreviations, &Abbreviation::text);
  const Abbreviation* row = kByText.find(to_ascii_upper(word));
  return row != nullptr ? std::optional(row->zone) : std::nullopt;
}

std::string zone_identifier_text(const std::optional<ZoneSpec>& zone, const Clock& clock) {
  const ZoneSpec spec = zone.value_or(ZoneSpec::system());
  switch (spec.kind) {
    case ZoneSpec::Kind::Named:
      return std::string(spec.name);
    case ZoneSpec::Kind::FixedOffset: {
      if (spec.offset_seconds == 0) return "GMT";
      const auto [sign, hours, minutes] = split_offset(spec.offset_seconds);
      // Always four digits, so 19800 gives "GMT+0530"; the short label below writes the same
      // offset as "GMT+5:30".
      return fmt::format("GMT{}{:02}{:02}", sign, hours, minutes);
    }
    case ZoneSpec::Kind::System: {
      const std::string_view name = clock.system_zone().name();
      return std::string(name.empty() ? "UTC" : name);
    }
  }
  // Each case above returns. A kind without a case would arrive here, which is undefined
  // behaviour, so a new kind needs its own case.
  std::unreachable();
}

std::string zone_abbreviation(const std::optional<ZoneSpec>& zone, int utc_offset,
                              absl::Time instant, const Clock& clock) {
  const ZoneSpec spec = zone.value_or(ZoneSpec::system());
  // Fixed offsets skip this step: the abbreviation of a zero offset is "UTC", which is on the
  // familiar list and would be shown in place of "GMT". A zone that cannot be resolved is no error
  // here and falls through to the offset.
  if (spec.kind != ZoneSpec::Kind::FixedOffset) {
    if (const auto time_zone = time_zone_from_spec(spec, clock)) {
      const std::string text = time_zone->abbreviation_at(instant);
      if (std::ranges::find(kFamiliarAbbreviations, text) != kFamiliarAbbreviations.end())
        return text;
    }
  }
  // Berlin in July arrives here because "CEST" is not on the list, and 7200 gives "GMT+2". The
  // offset is the caller's and has to be the one in force at `instant`.
  if (utc_offset == 0) return "GMT";
  const auto [sign, hours, minutes] = split_offset(utc_offset);
  return minutes == 0 ? fmt::format("GMT{}{}", sign, hours)
                      : fmt::format("GMT{}{}:{:02}", sign, hours, minutes);
}

Result<int> utc_offset_now(const std::optional<ZoneSpec>& zone, const Clock& clock) {
  // If the zone cannot be resolved, TRY returns that error to the caller.
  const TimeZone time_zone = TRY(time_zone_from_spec(zone.value_or(ZoneSpec::system()), clock));
  return time_zone.offset_at(clock.now());
}

}  // namespace calculator
