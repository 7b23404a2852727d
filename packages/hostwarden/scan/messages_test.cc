#include <gtest/gtest.h>

#include "archive/decode.h"
#include "hostwarden/scan/recipient.h"
#include "tests/cases.h"

namespace hostwarden {
namespace {

using nlohmann::json;

TEST(ScanMessages, AreWhatClientsRead) {
  for (const json& row : test::read_cases("hostwarden/scan_messages.jsonl")) {
    ScanMessage message = End{};
    std::string name, path;
    if (row["input"].contains("Entry")) {
      const json& entry = row["input"]["Entry"];
      name = entry["name"];
      path = entry.value("path", std::string(entry.value("path_bytes", 0), 'x'));
      message = Entry{{.name = name, .path = path, .is_dir = entry.value("is_dir", false)}};
    }
    const auto bytes = encode_message(message);
    const json& expected = row["expect"];
    if (expected.contains("error")) {
      EXPECT_EQ(bytes, std::unexpected(expected["error"].get<std::string>()));
      continue;
    }
    ASSERT_TRUE(bytes) << row;
    EXPECT_EQ(bytes->size(), expected["length"]) << row;
    if (expected.contains("hex")) {
      EXPECT_EQ(test::to_hex(*bytes), expected["hex"]);
    }
  }
}

TEST(ScanRequests, AreReadOnlyWhereTheyAreValid) {
  for (const json& row : test::read_cases("hostwarden/scan_requests.jsonl")) {
    const auto request =
        archive::decode<ScanRequest>(test::from_hex(row["input"]["hex"].get<std::string>()));
    ASSERT_EQ(request.has_value(), row["expect"]["valid"]) << row;
    if (!request) continue;
    const Config config = std::visit([](const auto& kind) { return kind.config; }, *request);
    const json decoded = {{"request", std::holds_alternative<Scan>(*request) ? "Scan" : "Refresh"},
                          {"search_paths", config.search_paths},
                          {"blocked_search_paths", config.blocked_search_paths},
                          {"include_hidden_files", config.include_hidden_files},
                          {"respect_ignore_files", config.respect_ignore_files},
                          {"exclude_patterns", config.exclude_patterns},
                          {"volume_parallelism", config.volume_parallelism}};
    EXPECT_EQ(decoded, row["expect"]["decoded"]);
  }
}

}  // namespace
}  // namespace hostwarden
