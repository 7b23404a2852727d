#include "platform/command_line.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

TEST(CommandLine, QuotesWordsSoThatTheyAreReadBack) {
  constexpr std::pair<const char*, const char*> kWords[] = {
      {R"(C:\Program Files\K\h.exe)", R"("C:\Program Files\K\h.exe")"},
      {R"(C:\K\h.exe)", R"(C:\K\h.exe)"},
      {"", R"("")"},
      {R"(C:\my dir\)", R"("C:\my dir\\")"},
      {R"(C:\a"b)", R"("C:\a\"b")"},
      {R"(C:\a b\"c)", R"("C:\a b\\\"c")"},
  };
  for (const auto& [word, quoted] : kWords) {
    EXPECT_EQ(quote_argument(word), quoted);
    EXPECT_EQ(split_command_line(std::string(quoted) + " next"),
              (std::vector<std::string>{word, "next"}));
  }
}

}  // namespace
}  // namespace platform
