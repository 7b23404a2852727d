#include <filesystem>
#include <fstream>
#include <random>

#include "archive/decode.h"
#include "archive/encode.h"
#include "platform/accounts.h"
#include "platform/machine_folder.h"
#include "sysknob/messages.h"
#include "tests/helper_host.h"
#include "tools/bench/measure.h"

namespace {

namespace fs = std::filesystem;

constexpr int kDays = 60, kPrograms = 70;

/// What the system exports of two months: a row for each hour of each program.
void write_export(const fs::path& path) {
  std::ofstream file(path);
  file << "AppId,UserId,TimeStamp,TimeInMSec,TotalEnergyConsumption,EmiEnergyConsumption\r\n";
  const std::string user = platform::Account::of(geteuid()).sid();
  std::minstd_rand random;
  for (int hour = 0; hour < 24 * kDays; ++hour) {
    const std::string time = fmt::format("2025-{:02}-{:02} {:02}:59:00", 1 + hour / 24 / 30,
                                         1 + hour / 24 % 30, hour % 24);
    for (int program = 0; program < kPrograms; ++program) {
      file << fmt::format("C:\\Program Files\\Maker {0}\\program-{0}.exe,{1},{2},60000,{3},100\r\n",
                          program, user, time, 100 + random() % 100'000);
    }
  }
}

}  // namespace

int main() {
  const fs::path machine = platform::machine_folder(), file = machine / "export.csv";
  write_export(file);
  const fs::path powercfg = platform::machine_folder("System32").value() / "powercfg.exe";
  std::ofstream(powercfg) << fmt::format("#!/bin/sh\ncp {} $4\n", file.native());
  fs::permissions(powercfg, fs::perms::owner_all);
  test::HelperHost host("Sysknob");
  const auto read_energy = [&] {
    using namespace sysknob;
    const Request request = ReadProgramEnergy{.from = 0, .to = ~std::uint64_t{0}};
    const std::string answer = host.ask(archive::encode(request).value());
    (void)std::get<ProgramEnergy>(archive::decode<Response>(answer).value());
  };

  const fs::path query = machine / "query";
  std::ofstream(query) << fmt::format(
      ".mode csv\n.import {} rows\n"
      "SELECT AppId, substr(TimeStamp, 1, 13), sum(TotalEnergyConsumption - EmiEnergyConsumption)\n"
      "FROM rows GROUP BY 1, 2 ORDER BY 3 DESC;\n",
      file.native());

  fmt::print("sysknob: how much energy programs used\n");
  bench::report(
      fmt::format("each hour of {} programs in {} days", kPrograms, kDays),
      bench::compare(read_energy, bench::running("/usr/bin/sqlite3", {"-init", query}), 11),
      "sqlite3, reading the same CSV");
}
