#include <gtest/gtest.h>

#include <fstream>
#include <regex>

#include "hostwarden/logging/daily_file.h"
#include "hostwarden/logging/filter.h"
#include "hostwarden/logging/line.h"
#include "hostwarden/logging/rate_limit.h"
#include "hostwarden/logging/span.h"
#include "tests/machine.h"
#include "tests/run.h"

namespace hostwarden {
namespace {

namespace fs = std::filesystem;
using logging::Level;

TEST(LogFilter, LetsTheCloserRuleDecide) {
  struct Row {
    const char* filter;
    const char* target;
    std::optional<Level> most;  // the last level that passes
  };
  constexpr const char* kService = "hostwarden::service";
  const Row rows[] = {
      {"info", kService, Level::Info},
      {"DEBUG", kService, Level::Debug},
      {"", kService, std::nullopt},
      {"hostwarden::service=debug", kService, Level::Debug},
      {"hostwarden::service=debug", "hostwarden::control", std::nullopt},
      {"hostwarden=warn,info", "hostwarden::service::install", Level::Warn},
      {"trace,hostwarden::serv=error", kService, Level::Trace},
      {"info,debug", kService, Level::Debug},
  };
  for (const Row& row : rows) {
    const auto filter = LogFilter::parse(row.filter);
    ASSERT_TRUE(filter) << row.filter;
    for (const Level level : {Level::Error, Level::Warn, Level::Info, Level::Debug, Level::Trace}) {
      EXPECT_EQ(filter->passes(level, row.target), row.most && level <= *row.most)
          << row.filter << ' ' << name(level);
    }
  }
  for (const char* malformed : {"debug,=?=", "loud", "a b=info", "=info", "hostwarden="}) {
    EXPECT_FALSE(LogFilter::parse(malformed)) << malformed;
  }
}

TEST(LogLine, QuotesTextsOnly) {
  const auto filter = LogFilter::parse("info");
  const std::pair<logging::Field, const char*> rows[] = {
      {{"x", R"(C:\a)"}, R"(x="C:\\a")"},
      {{"x", 7}, "x=7"},
      {{"x", logging::Shown{"a b"}}, "x=a b"},
  };
  for (const auto& [field, end] : rows) {
    const std::string line =
        format_line({Level::Warn, "hostwarden::service", "m", {field}}, *filter);
    EXPECT_TRUE(line.ends_with(fmt::format("hostwarden::service: m {}\n", end))) << line;
  }
}

TEST(Log, HasRoomWhateverStrangersDo) {
  const logging::Event event = {Level::Error, "x", "m", {{"path", std::string(10'000, 'a')}}};
  const std::string line = format_line(event, *LogFilter::parse("info"));
  EXPECT_TRUE(line.ends_with("aaa...\n"));
  RateLimit limit;
  int lines = 0;
  for (int i = 0; i < 10'000; ++i) lines += limit.passes();
  EXPECT_GE(lines, 100);
  EXPECT_LT(lines * line.size(), 300'000u);
}

TEST(LogLine, TellsTheSpansThatPassTheFilter) {
  const Span scan({Level::Debug, "scanner", "scan", {{"a", 1}, {"b", "x"}}});
  const Span volume({Level::Info, "scanner", "volume", {}});
  const std::pair<const char*, const char*> rows[] = {
      {"debug", " scan{a=1 b=\"x\"}:volume: mft: m\n"},
      {"info", ") volume: mft: m\n"},
      {"mft=info", ") mft: m\n"},
  };
  for (const auto& [filter, end] : rows) {
    const std::string line = format_line({Level::Info, "mft", "m", {}}, *LogFilter::parse(filter));
    EXPECT_TRUE(line.ends_with(end)) << line;
  }
}

TEST(DailyFile, LeavesRoomForSevenFiles) {
  const test::Machine machine;
  const auto names = [&] {
    std::set<std::string> result;
    for (const auto& entry : fs::directory_iterator(machine.folder() / "Logs")) {
      result.insert(entry.path().filename());
    }
    return result;
  };
  for (int day = 7; day >= 1; --day) {  // the newest by its name is the oldest
    machine.write(fmt::format("Logs/hostwarden.2020-01-0{}.log", day), "");
    usleep(10'000);
  }
  machine.write("Logs/hostwarden.txt", "");
  machine.write("Logs/other.log", "");
  auto file = DailyFile::open(machine.folder() / "Logs").value();
  file.write("one\n");
  EXPECT_EQ(names().size(), 9u);
  EXPECT_FALSE(names().contains("hostwarden.2020-01-07.log"));
  // Today's file is there now, and none of the others has to go for it.
  DailyFile::open(machine.folder() / "Logs").value().write("two\n");
  EXPECT_EQ(names().size(), 9u);
}

TEST(DailyFile, HasAnEnd) {
  const test::Machine machine;
  auto file = DailyFile::open(machine.folder()).value();
  const fs::path path = fs::directory_iterator(machine.folder())->path();
  file.write("one\n");
  fs::resize_file(path, 1 << 30);
  file.write("too much\n");
  EXPECT_EQ(fs::file_size(path), 1u << 30);
}

TEST(Log, BeginsWithItsFolderAndGoesOnInTheSameFile) {
  const test::Machine machine;
  const fs::path folder = machine.folder() / "a/b";
  setenv("NTFS_SCANNER_LOG_DIR", folder.c_str(), 1);
  for (int round = 0; round < 2; ++round) test::run(test::finished("hostwarden"), {"version"});
  unsetenv("NTFS_SCANNER_LOG_DIR");

  const fs::path file = fs::directory_iterator(folder)->path();
  EXPECT_TRUE(std::regex_match(file.filename().native(),
                               std::regex(R"(hostwarden\.\d{4}-\d\d-\d\d\.log)")));
  const std::regex first_line(
      R"(\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{6}Z  INFO main ThreadId\(\d\d+\) )"
      R"(hostwarden::logging: File logging initialized path=")" +
      folder.native() + '"');
  std::ifstream lines(file);
  int count = 0;
  for (std::string line; std::getline(lines, line); ++count) {
    EXPECT_TRUE(std::regex_match(line, first_line)) << line;
  }
  EXPECT_EQ(count, 2);
}

}  // namespace
}  // namespace hostwarden
