#include "sysknob/srum_export.h"

#include <algorithm>
#include <limits>
#include <map>
#include <optional>
#include <unordered_map>

#include <fmt/format.h>

#include "base/ignoring_case.h"
#include "base/parse_unsigned.h"
#include "platform/packages.h"
#include "sysknob/csv.h"
#include "sysknob/timestamp.h"

namespace sysknob {
namespace {

constexpr std::uint64_t kHour = 3'600'000;
/// A row of a longer time is a mistake, which would be spread over millions of hours.
constexpr std::uint64_t kLongestRow = 366 * 24 * kHour;

/// The places of the columns that count.
struct Columns {
  std::size_t program, user, end, energy;
  std::optional<std::size_t> duration, other_energy;
};

helper::Result<Columns> find_columns(const std::vector<std::string>& header) {
  const auto find = [&](std::string_view name) -> std::optional<std::size_t> {
    const auto found = std::ranges::find_if(
        header, [&](const std::string& field) { return equal_ignoring_case(field, name); });
    if (found == header.end()) return std::nullopt;
    return found - header.begin();
  };
  const auto program = find("AppId"), user = find("UserId"), end = find("TimeStamp"),
             energy = find("TotalEnergyConsumption");
  if (!program || !user || !end || !energy) {
    return helper::Failure(fmt::format(
        "the export's {} columns lack AppId, UserId, TimeStamp or TotalEnergyConsumption",
        header.size()));
  }
  return Columns{*program, *user, *end, *energy, find("TimeInMSec"), find("EmiEnergyConsumption")};
}

/// Times are in milliseconds, energies in millijoules.
struct Row {
  std::string program;
  std::string user;
  std::uint64_t end, duration;
  std::uint64_t energy, other_energy;
};

std::optional<Row> read_row(const std::vector<std::string>& fields, const Columns& columns) {
  const auto number = [&](std::optional<std::size_t> column) -> std::optional<std::uint64_t> {
    if (!column) return 0;
    if (*column >= fields.size()) return std::nullopt;
    return parse_unsigned<std::uint64_t>(fields[*column]);
  };
  if (std::max({columns.program, columns.user, columns.end}) >= fields.size()) return std::nullopt;
  const auto end = parse_timestamp(fields[columns.end]);
  const auto duration = number(columns.duration), energy = number(columns.energy),
             other_energy = number(columns.other_energy);
  if (!end || !duration || *duration > kLongestRow || !energy || !other_energy) return std::nullopt;
  return Row{
      fields[columns.program], fields[columns.user], *end, *duration, *energy, *other_energy};
}

bool is_of(std::string_view user, const Row& row) {
  return equal_ignoring_case(row.user, user) || row.user == "S-1-5-18" || row.user == "S-1-5-19" ||
         row.user == "S-1-5-20";
}

/// Packages go by the name that all their versions share, other programs by their path.
std::string name_of(const std::string& program) {
  const auto package = platform::PackageName::parse(program);
  return package ? package->family() : program;
}

/// From the first moment until before the second, in milliseconds since 1970.
struct Window {
  std::uint64_t from, to;
};

/// Adds up what programs used in each hour.
class Readings {
 public:
  explicit Readings(Window window) : window_(window) {}

  void add(const Row& row) {
    if (row.energy <= row.other_energy) return;
    const auto energy = static_cast<double>(row.energy - row.other_energy);
    if (row.duration == 0) {
      if (window_.from <= row.end && row.end < window_.to) {
        sums_[{row.end / kHour, index_of(row.program)}] += energy;
      }
      return;
    }
    const std::uint64_t start = row.end - std::min(row.end, row.duration);
    const std::uint64_t end = std::min(row.end, window_.to);
    for (std::uint64_t at = std::max(start, window_.from), next; at < end; at = next) {
      next = std::min(end, (at / kHour + 1) * kHour);
      sums_[{at / kHour, index_of(row.program)}] +=
          static_cast<double>(next - at) * energy / static_cast<double>(row.duration);
    }
  }

  ProgramEnergy ordered() && {
    std::vector<ProgramReading> readings;
    for (const auto& [key, sum] : sums_) {
      readings.push_back(
          {static_cast<std::uint32_t>(key.first), key.second, static_cast<float>(sum)});
    }
    std::ranges::stable_sort(readings, std::greater(), &ProgramReading::millijoules);

    struct Ranked {
      std::size_t rank;  // within its hour
      ProgramReading reading;
    };
    std::vector<Ranked> ranked;
    std::unordered_map<std::uint32_t, std::size_t> counts;
    for (const ProgramReading& reading : readings) {
      ranked.push_back({counts[reading.hour]++, reading});
    }
    std::ranges::stable_sort(ranked, std::less(), &Ranked::rank);
    std::ranges::transform(ranked, readings.begin(), &Ranked::reading);
    return {std::move(names_), std::move(readings)};
  }

 private:
  std::uint32_t index_of(const std::string& program) {
    const auto [known, is_new] = indexes_by_program_.try_emplace(program);
    if (is_new) {
      const std::string name = name_of(program);
      const auto count = static_cast<std::uint32_t>(names_.size());
      known->second = indexes_by_name_.try_emplace(name, count).first->second;
      if (known->second == count) names_.push_back(name);
    }
    return known->second;
  }

  Window window_;
  std::vector<std::string> names_;
  std::unordered_map<std::string, std::uint32_t> indexes_by_program_;
  std::unordered_map<std::string, std::uint32_t> indexes_by_name_;
  std::map<std::pair<std::uint64_t, std::uint32_t>, double> sums_;  // by hour and program
};

std::uint64_t to_milliseconds(std::uint64_t seconds) {
  constexpr std::uint64_t kMost = std::numeric_limits<std::uint64_t>::max();
  return seconds > kMost / 1'000 ? kMost : seconds * 1'000;
}

}  // namespace

helper::Result<ParsedExport> parse_srum_export(std::string_view text, std::string_view user,
                                               std::uint64_t from, std::uint64_t to) {
  const auto header = next_csv_line(text);
  if (!header) return helper::Failure("the export is empty");
  const Columns columns = TRY(find_columns(split_csv_fields(*header)));

  Readings readings({to_milliseconds(from), to_milliseconds(to)});
  std::size_t rows = 0, skipped = 0;
  std::optional<std::string> skipped_end;
  while (const auto line = next_csv_line(text)) {
    ++rows;
    const std::vector<std::string> fields = split_csv_fields(*line);
    if (const auto row = read_row(fields, columns)) {
      if (is_of(user, *row)) readings.add(*row);
    } else {
      ++skipped;
      if (!skipped_end && columns.end < fields.size()) skipped_end = fields[columns.end];
    }
  }
  if (rows > 0 && skipped == rows) {
    return helper::Failure(
        fmt::format("none of the export's {} rows parsed; the first TimeStamp is shaped {}", rows,
                    timestamp_shape(skipped_end.value_or(""))));
  }
  return ParsedExport{std::move(readings).ordered(), skipped};
}

}  // namespace sysknob
