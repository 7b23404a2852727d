#include "sysknob/program_energy.h"

#include <algorithm>
#include <ranges>
#include <span>
#include <unordered_map>

#include "archive/encode.h"
#include "helper/frame.h"
#include "helper/staging_folder.h"
#include "platform/child.h"
#include "platform/end_request.h"
#include "platform/files.h"
#include "platform/machine_folder.h"
#include "sysknob/decode_export.h"
#include "sysknob/srum_export.h"

namespace sysknob {
namespace {

using helper::attempt, helper::Failure, helper::Result;

constexpr helper::Staging kStaging = {
    .prefix = "Kestrix-Srum-",
    .making = "create the SRUM export's staging folder",
    .keeping = "Could not remove the SRUM export's staging folder",
};
constexpr std::chrono::seconds kLongestExport(30);
constexpr std::size_t kLargestExport = 512 << 20;

/// Codes with the top bit set are the system's, and known by their digits.
std::string show_exit_code(std::uint32_t code) {
  return code & 0x80000000 ? fmt::format("exit code: {:#x}", code)
                           : fmt::format("exit code: {}", code);
}

Result<void> write_export(const std::filesystem::path& file) {
  const auto system_folder = platform::machine_folder("System32");
  if (!system_folder) return Failure("find the system folder");
  const auto powercfg =
      TRY(attempt(platform::Child::start({.program = *system_folder / "powercfg.exe",
                                          .arguments = {"/srumutil", "/csv", "/output", file}}),
                  "start powercfg"));
  const auto exit_code = powercfg.wait({.time = kLongestExport, .stop = &platform::end_request()});
  if (!exit_code) {
    powercfg.kill(1);
    (void)powercfg.wait();  // its files are about to be removed
    if (exit_code.error().code == platform::kTimeout) {
      return Failure(fmt::format("powercfg did not finish within {}s", kLongestExport.count()));
    }
    return Failure(helper::because(exit_code.error(), "wait for powercfg"));
  }
  if (*exit_code != 0) {
    return Failure(fmt::format("powercfg exited with {}", show_exit_code(*exit_code)));
  }
  return {};
}

ProgramEnergy first_readings(const ProgramEnergy& energy, std::size_t count) {
  ProgramEnergy result;
  std::unordered_map<std::uint32_t, std::uint32_t> places;
  for (ProgramReading reading : std::span(energy.readings).first(count)) {
    const auto next = static_cast<std::uint32_t>(result.programs.size());
    const auto [place, is_new] = places.try_emplace(reading.program, next);
    if (is_new) result.programs.push_back(energy.programs[reading.program]);
    reading.program = place->second;
    result.readings.push_back(reading);
  }
  return result;
}

}  // namespace

ProgramEnergy fit_into_message(const ProgramEnergy& energy) {
  const auto fits = [&](std::size_t count) {
    const auto message = archive::encode(Response(first_readings(energy, count)));
    return message && message->size() <= helper::kLargestMessage;
  };
  const auto counts = std::views::iota(std::size_t{1}, energy.readings.size() + 1);
  return first_readings(energy, std::ranges::partition_point(counts, fits) - counts.begin());
}

Result<ProgramEnergy> read_program_energy(const std::string& user, std::uint64_t from,
                                          std::uint64_t to) {
  const auto staging = TRY(helper::StagingFolder::create(kStaging));
  const std::filesystem::path file = staging.path() / "srum.csv";
  TRY(write_export(file));
  const std::string text = TRY(
      decode_export(TRY(attempt(platform::read_file(file, kLargestExport), "read the export"))));
  const ParsedExport parsed = TRY(parse_srum_export(text, user, from, to));
  if (parsed.skipped_rows != 0) {
    logging::warn("sysknob::srum",
                  fmt::format("Skipped {} SRUM rows that did not parse", parsed.skipped_rows));
  }
  return fit_into_message(parsed.energy);
}

}  // namespace sysknob
