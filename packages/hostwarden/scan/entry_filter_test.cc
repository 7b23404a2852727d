#include <gtest/gtest.h>

#include "hostwarden/scan/entry_filter.h"
#include "tests/cases.h"

namespace hostwarden {
namespace {

TEST(EntryFilter, TellsWhyAFileIsLeftOut) {
  for (const auto& row : test::read_cases("hostwarden/filter.jsonl")) {
    const auto options = row.value("options", nlohmann::json::object());
    const Config config = {
        .search_paths = options.value("search_paths", std::set<std::string>()),
        .blocked_search_paths = options.value("blocked_search_paths", std::set<std::string>()),
        .include_hidden_files = options["include_hidden_files"],
        .exclude_patterns = options.value("exclude_patterns", std::vector<std::string>())};
    IgnoreIndex ignore_files;
    const auto files = options.value("ignore_files", nlohmann::json::object());
    for (const auto& [file, lines] : files.items()) {
      for (const std::string line : lines) ignore_files.add(file, line);
    }

    const std::string path = row["input"]["path"];
    const ListedFile file = {.name = std::string_view(path).substr(path.rfind('\\') + 1),
                             .path = path,
                             .is_directory = row["input"]["is_dir"],
                             .is_hidden = row["input"]["hidden"]};
    const auto reason = EntryFilter(config, std::move(ignore_files)).exclude(file);
    EXPECT_EQ(reason ? name(*reason) : "keep", row["expect"]["verdict"]) << row;
  }
}

}  // namespace
}  // namespace hostwarden
