#include "sysknob/program_energy.h"

#include <gtest/gtest.h>

#include <fmt/format.h>

#include "archive/encode.h"
#include "tests/cases.h"

namespace sysknob {
namespace {

TEST(ProgramEnergy, ComesInUtf8OrUtf16) {
  const std::pair<const char*, const char*> rows[] = {
      {"", ""},
      {"fffe", ""},
      {"efbbbf", ""},
      {"c3a9", "é"},
      {"efbbbfc3a9", "é"},
      {"fffee9003dd800de", "é😀"},
      {"fffe610062", "the export ends inside a UTF-16 character"},
      {"fffe3dd8", "invalid utf-16: lone surrogate found"},
      {"61ff62", "invalid utf-8 sequence of 1 bytes from index 1"},
      {"efbbbf61e28262", "invalid utf-8 sequence of 2 bytes from index 1"},
      {"efbbbf61e282", "incomplete utf-8 byte sequence from index 1"},
  };
  for (const auto& [hex, expected] : rows) {
    const auto text = decode_export(test::from_hex(hex));
    EXPECT_EQ(text ? *text : text.error().text(), expected) << hex;
  }
}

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
