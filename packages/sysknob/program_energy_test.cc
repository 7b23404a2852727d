#include "sysknob/program_energy.h"

#include <gtest/gtest.h>

#include <fmt/format.h>

#include "archive/encode.h"

namespace sysknob {
namespace {

TEST(ProgramEnergy, IsCutToOneMessage) {
  struct Row {
    const char* name;
    std::size_t programs;
    std::size_t name_length;
    std::size_t readings;
    std::size_t sent, length;
  };
  const Row rows[] = {
      {"readings alone", 1, 3, 6000, 5459, 65'536},
      {"long names", 3000, 44, 3000, 1023, 65'492},
      {"a name too long for any", 1, 65'536, 1, 0, 20},
      {"everything fits", 2, 10, 10, 10, 176},
  };
  for (const Row& row : rows) {
    ProgramEnergy energy;
    for (std::size_t i = 0; i < row.programs; ++i) {
      energy.programs.push_back(fmt::format("{:n>{}}", i, row.name_length));
    }
    for (std::uint32_t i = 0; i < row.readings; ++i) {
      energy.readings.push_back({i, static_cast<std::uint32_t>(i % row.programs), 1});
    }
    const ProgramEnergy sent = fit_into_message(energy);
    EXPECT_EQ(sent.readings.size(), row.sent) << row.name;
    EXPECT_EQ(sent.programs.size(), std::min(row.programs, row.sent)) << row.name;
    EXPECT_EQ(archive::encode(Response(sent))->size(), row.length) << row.name;
  }

  const ProgramEnergy sent =
      fit_into_message({{"Q", "unused", "P"}, {{10, 2, 9}, {11, 0, 8}, {11, 2, 1}}});
  EXPECT_EQ(sent.programs, (std::vector<std::string>{"P", "Q"}));
  EXPECT_EQ(sent.readings[0].program, 0);
  EXPECT_EQ(sent.readings[1].program, 1);
  EXPECT_EQ(sent.readings[2].program, 0);
}

}  // namespace
}  // namespace sysknob
