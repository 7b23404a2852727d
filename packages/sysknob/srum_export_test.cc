#include "sysknob/srum_export.h"

#include <gtest/gtest.h>

#include "tests/cases.h"

namespace sysknob {
namespace {

TEST(SrumExport, IsReadAsTheTableTells) {
  for (const auto& row : test::read_cases("sysknob/exports.jsonl")) {
    SCOPED_TRACE(row["name"]);
    std::string text =
        "AppId,UserId,TimeStamp,TimeInMSec,TotalEnergyConsumption,EmiEnergyConsumption\r\n";
    if (row.contains("text")) text = row["text"];
    for (const std::string line : row.value("rows", nlohmann::json::array())) text += line + "\r\n";

    const auto parsed = parse_srum_export(text, "ME", row.value("from", std::uint64_t{0}),
                                          row.value("to", ~std::uint64_t{0}));
    if (row.contains("error")) {
      ASSERT_FALSE(parsed);
      EXPECT_EQ(parsed.error().on_one_line(), row["error"]);
      continue;
    }
    ASSERT_TRUE(parsed) << parsed.error().on_one_line();
    EXPECT_EQ(nlohmann::json(parsed->energy.programs), row["programs"]);
    nlohmann::json readings = nlohmann::json::array();
    for (const ProgramReading& reading : parsed->energy.readings) {
      readings.push_back({reading.hour, reading.program, reading.millijoules});
    }
    EXPECT_EQ(readings, row["readings"]);
    EXPECT_EQ(parsed->skipped_rows, row.value("skipped", 0u));
  }
}

}  // namespace
}  // namespace sysknob
