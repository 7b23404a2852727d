/*
 * Answers what the clocks of a zone show at an instant, and which offsets a local date and time
 * can have there. A zone is backed by the database, a parsed rule or a plain number of seconds,
 * and the queries branch on which of these the variant holds. The database's names are read from
 * disk on first use and then kept, and a named zone is loaded only after its name is found among
 * them.
 */
#include "time/time_zone.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <vector>

#include <fmt/format.h>

#include "text/ascii.h"
#include "text/string_map.h"
#include "time/zone_rule.h"

namespace calculator {
namespace {

/// Files of the database that hold no zone ("zone.tab", "leapseconds") and its second copies
/// ("posix/", "right/") start with a small letter or have a point in their names.
bool is_zone_file_name(std::string_view name) {
  return is_ascii_capital(name.front()) && !name.contains('.');
}

std::vector<std::string> read_zone_names() {
  namespace fs = std::filesystem;
  // Where absl::LoadTimeZone looks.
  const char* directory = std::getenv("TZDIR");
  const fs::path root =
      directory != nullptr && *directory != '\0' ? directory : "/usr/share/zoneinfo";
  std::vector<std::string> names;
  std::error_code error;
  // The error_code overloads keep file errors from throwing: a missing directory gives an empty
  // list, and a later failure keeps the names found so far.
  for (fs::recursive_directory_iterator entry(root, error), end; !error && entry != end;
       entry.increment(error)) {
    if (!is_zone_file_name(entry->path().filename().native())) {
      // Directories pass the same test, and a rejected one is not entered, so its whole subtree
      // stays unlisted.
      entry.disable_recursion_pending();
    } else if (!entry->is_directory(error)) {
      names.push_back(entry->path().lexically_relative(root));
    }
  }
  std::ranges::sort(names);
  return names;
}

/// By the names as they are, which is how most are asked for, and in lower case.
StringMap<std::string_view> map_zone_names() {
  StringMap<std::string_view> names;
  for (const std::string_view name : available_zone_names()) {
    names.emplace(name, name);
    names.emplace(to_ascii_lower(name), name);
  }
  return names;
}

absl::CivilSecond civil_second(CivilDate date, TimeOfDay time) {
  return absl::CivilSecond(date.year, date.month, date.day, time.hour, time.minute, time.second);
}

/// The offsets of a local time in a zone with these two settings.
LocalOffsets offsets_by_rule(const ZoneRule& rule, absl::CivilSecond local) {
  // Reads the local time with both offsets and asks the rule what holds at each result. In
  // "CET-1CEST,M3.5.0,M10.5.0/3", 02:30 on 31 October 2060 becomes 00:30 UTC, still summer (7200),
  // and 01:30 UTC, already winter (3600). On 28 March the answers are 3600 and 7200, which marks a
  // gap.
  const auto [small, large] = std::minmax(rule.standard().offset, rule.daylight().offset);
  const absl::Time as_utc = absl::FromCivil(local, absl::UTCTimeZone());
  const int earlier = rule.setting_at(as_utc - absl::Seconds(large)).offset;
  const int later = rule.setting_at(as_utc - absl::Seconds(small)).offset;
  // In a gap the two answers are crossed, and the earlier instant still has the old offset.
  return earlier < later ? LocalOffsets{earlier, earlier} : LocalOffsets{earlier, later};
}

LocalOffsets offsets_from_database(const absl::TimeZone& zone, absl::CivilSecond local) {
  const absl::TimeZone::TimeInfo info = zone.At(local);
  const absl::Time as_utc = absl::FromCivil(local, absl::UTCTimeZone());
  const auto offset = [&](absl::Time instant) {
    return static_cast<int>(absl::ToInt64Seconds(as_utc - instant));
  };
  const bool repeated = info.kind == absl::TimeZone::TimeInfo::REPEATED;
  // `pre` reads the time with the offset before the change, `post` with the one after it. For a
  // skipped time `pre` serves twice: 02:30 on 8 March 2026 in New York gives -18000 for both.
  return {offset(info.pre), offset(repeated ? info.post : info.pre)};
}

/// What the clocks of the zone show: the day since 1970, and the second of that day.
struct LocalTime {
  std::int64_t day = 0;
  std::int64_t second = 0;
};
LocalTime local_time(const ZonedTime& time) {
  // The sum can be negative before 1970, so the split has to round down: -1 is second 86399 of day
  // -1.
  const std::int64_t seconds =
      absl::ToUnixSeconds(time.instant) + time.zone.offset_at(time.instant);
  return {floor_divide(seconds, kSecondsPerDay), modulo(seconds, kSecondsPerDay)};
}

}  // namespace

std::span<const std::string_view> available_zone_names() {
  // Never freed: zones and dates point into the names until the very end.
  static const auto& texts = *new std::vector<std::string>(read_zone_names());
  // These are views into `texts`, which must be complete before this line and never change after
  // it.
  static const auto& names = *new std::vector<std::string_view>(texts.begin(), texts.end());
  return names;
}

std::optional<std::string_view> find_zone_name(std::string_view text) {
  static const auto& names = *new StringMap<std::string_view>(map_zone_names());
  auto name = names.find(text);
  // "europe/BERLIN" misses as written and is found by its lower-case key; the result is the listed
  // spelling, "Europe/Berlin".
  if (name == names.end()) name = names.find(to_ascii_lower(text));
  return name != names.end() ? std::optional(name->second) : std::nullopt;
}

TimeZone::TimeZone(Definition definition, std::string_view name)
    : definition_(std::move(definition)), name_(name) {}

TimeZone TimeZone::fixed(int offset_seconds) { return TimeZone(offset_seconds); }

std::optional<TimeZone> TimeZone::named(std::string_view text) {
  const auto name = find_zone_name(text);
  absl::TimeZone zone;
  // The name is checked first, so unlisted text never reaches the loader, which gets the listed
  // spelling and not the caller's.
  if (!name || !absl::LoadTimeZone(std::string(*name), &zone)) return std::nullopt;
  return TimeZone(zone, *name);
}

std::optional<TimeZone> TimeZone::from_system_text(std::string_view text) {
  constexpr std::string_view kDatabase = "zoneinfo/";
  const std::size_t path = text.rfind(kDatabase);
  const std::string_view name =
      path == std::string_view::npos ? text : text.substr(path + kDatabase.size());
  // Names go before rules because "EST5EDT" can be read as both; as a name it gets the database's
  // zone and keeps its `name()`.
  if (auto zone = named(name)) return zone;
  if (auto rule = ZoneRule::parse(text)) {
    return TimeZone(std::make_shared<const ZoneRule>(*std::move(rule)));
  }
  absl::TimeZone zone;
  // Only absolute paths are loaded here, so an unlisted name such as "Mars/Olympus" is not tried
  // as a file.
  if (!text.starts_with('/') || !absl::LoadTimeZone(std::string(text), &zone)) return std::nullopt;
  return TimeZone(zone);
}

int TimeZone::offset_at(absl::Time instant) const {
  if (const auto* zone = std::get_if<absl::TimeZone>(&definition_)) {
    return zone->At(instant).offset;
  }
  if (const auto* rule = std::get_if<std::shared_ptr<const ZoneRule>>(&definition_)) {
    return (*rule)->setting_at(instant).offset;
  }
  return std::get<int>(definition_);
}

std::string TimeZone::abbreviation_at(absl::Time instant) const {
  if (const auto* zone = std::get_if<absl::TimeZone>(&definition_)) {
    return zone->At(instant).zone_abbr;
  }
  if (const auto* rule = std::get_if<std::shared_ptr<const ZoneRule>>(&definition_)) {
    return (*rule)->setting_at(instant).abbreviation;
  }
  const int offset = std::get<int>(definition_);
  if (offset == 0) return "UTC";
  // Seconds are dropped: -12600 is 210 minutes and gives "-0330", while 7200 gives "+02".
  const int minutes = std::abs(offset) / 60;
  const char sign = offset < 0 ? '-' : '+';
  return minutes % 60 == 0 ? fmt::format("{}{:02}", sign, minutes / 60)
                           : fmt::format("{}{:02}{:02}", sign, minutes / 60, minutes % 60);
}

LocalOffsets TimeZone::offsets_of(CivilDate date, TimeOfDay time) const {
  const absl::CivilSecond local = civil_second(date, time);
  if (const auto* zone = std::get_if<absl::TimeZone>(&definition_)) {
    return offsets_from_database(*zone, local);
  }
  if (const auto* rule = std::get_if<std::shared_ptr<const ZoneRule>>(&definition_)) {
    return offsets_by_rule(**rule, local);
  }
  return {std::get<int>(definition_), std::get<int>(definition_)};
}

std::int64_t ZonedTime::unix_millis() const {
  return absl::ToInt64Milliseconds(instant - absl::UnixEpoch());
}

CivilDate ZonedTime::date() const {
  return civil_date_from_epoch_days(local_time(*this).day).value_or(CivilDate());
}

TimeOfDay ZonedTime::time_of_day() const {
  TimeOfDay time = time_after_midnight(local_time(*this).second);
  // Offsets are whole seconds, so the instant and the clock share their fraction. ToUnixSeconds
  // rounds down, which keeps the fraction positive before 1970 too: -0.25 s gives 750000000 ns.
  const absl::Duration below_second = instant - absl::FromUnixSeconds(absl::ToUnixSeconds(instant));
  time.nanosecond = static_cast<std::uint32_t>(absl::ToInt64Nanoseconds(below_second));
  return time;
}

}  // namespace calculator
