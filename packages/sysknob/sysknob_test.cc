// The program as the launcher uses it, on machines that have the consents and programs of a table.
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <fstream>
#include <memory>

#include "platform/accounts.h"
#include "tests/cases.h"
#include "tests/fast_clock.h"
#include "tests/helper_host.h"
#include "tests/machine.h"

namespace sysknob {
namespace {

namespace fs = std::filesystem;

/// A program of the system, as a shell script that works in the machine folder.
void write_system_program(const test::Machine& machine, const char* name, std::string_view script) {
  const fs::path file =
      machine.write(fs::path("System32") / name,
                    fmt::format("#!/bin/sh\ncd {}\n{}\n", machine.folder().native(), script));
  chmod(file.c_str(), 0700);
}

/// Keeps each consent in a file. A reader never finds half of one.
constexpr const char* kCamsvc = R"(
keep() {{ echo $value > new; mv new consents/$capability; }}
capability=$2 value=$4
case $1 in
  read) {} ;;
  change) {} ;;
esac)";

/// Rows that would take long tell how much faster time passes for them.
std::unique_ptr<test::FastClock> clock_of(const nlohmann::json& row) {
  if (!row.contains("time_passes")) return nullptr;
  return std::make_unique<test::FastClock>(row["time_passes"].get<int>());
}

std::string first_line(const fs::path& file) {
  std::string line;
  std::getline(std::ifstream(file) >> std::ws, line);
  return line;
}

TEST(Sysknob, ChangesConsents) {
  for (const auto& row : test::read_cases("sysknob/consents.jsonl")) {
    SCOPED_TRACE(row["name"]);
    const test::Machine machine;
    if (row.contains("consents")) {
      for (const auto& [capability, consent] : row["consents"].items()) {
        machine.write("consents/" + capability, consent.get<std::string>());
      }
      write_system_program(machine, "camsvc",
                           fmt::format(kCamsvc, row.value("read", "cat consents/$capability"),
                                       row.value("change", "keep")));
    }
    const auto clock = clock_of(row);
    test::HelperHost host("Sysknob");
    host.exchange(row["exchange"]);
    EXPECT_EQ(host.close(), 0);
    if (row.contains("log")) host.expect_log(row["log"]);
    if (!row.contains("consents_after")) continue;
    for (const auto& [capability, consent] : row["consents_after"].items()) {
      EXPECT_EQ(first_line(machine.folder() / "consents" / capability), consent) << capability;
    }
  }
}

TEST(Sysknob, ReadsTheEnergyOfPrograms) {
  for (const auto& row : test::read_cases("sysknob/energy.jsonl")) {
    SCOPED_TRACE(row["name"]);
    const test::Machine machine;
    if (row.contains("export")) {
      std::string text = row["export"];
      const std::string user = platform::Account::of(geteuid()).sid();
      for (std::size_t at; (at = text.find("{user}")) != text.npos;) text.replace(at, 6, user);
      machine.write("export.csv", text);
      write_system_program(machine, "powercfg.exe",
                           R"([ "$1 $2 $3" = "/srumutil /csv /output" ] && cp export.csv "$4")");
    } else if (row.contains("powercfg")) {
      write_system_program(machine, "powercfg.exe", row["powercfg"].get<std::string>());
    }
    const auto clock = clock_of(row);
    test::HelperHost host("Sysknob");
    host.exchange(row["exchange"]);
    EXPECT_TRUE(fs::is_empty(machine.folder() / "ProgramFiles"));
    if (const std::string id = first_line(machine.folder() / "powercfg"); !id.empty()) {
      EXPECT_FALSE(platform::Process::open(std::stoi(id))) << "powercfg still runs";
    }
    EXPECT_EQ(host.close(), 0);
    if (row.contains("log")) host.expect_log(row["log"]);
  }
}

}  // namespace
}  // namespace sysknob
