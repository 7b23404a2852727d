#include "platform/command_line.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

TEST(CommandLine, ProgramsReadBackWhatWasQuoted) {
  const std::pair<const char*, const char*> rows[] = {
      {"plain", "plain"},
      {"", R"("")"},
      {"a b", R"("a b")"},
      {"tab\tx", "\"tab\tx\""},
      {"C:\\x\\", "C:\\x\\"},
      {"say \"x\"", R"("say \"x\"")"},
      {"a\"b", R"("a\"b")"},
      {"C:\\my dir\\", R"("C:\my dir\\")"},
      {"x\\\"y z", R"("x\\\"y z")"},
      {"two\nlines", "\"two\nlines\""},
  };
  std::string line;
  std::vector<std::string> arguments;
  for (const auto& [argument, quoted] : rows) {
    EXPECT_EQ(quote_argument(argument), quoted);
    line += quote_argument(argument) + "  ";
    arguments.push_back(argument);
  }
  EXPECT_EQ(split_command_line(line), arguments);
}

TEST(CommandLine, QuotesMayStandAnywhere) {
  EXPECT_EQ(split_command_line(R"( a"b c"d  "e ""f"" g" "no end)"),
            (std::vector<std::string>{"ab cd", "e \"f\" g", "no end"}));
}

}  // namespace
}  // namespace platform
