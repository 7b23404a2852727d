/*
 * Checks check_lengths at its limits: 127 and 1023 units pass, one more of either fails.
 */
#include "tracetap/sessions.h"

#include <gtest/gtest.h>

namespace tracetap {
namespace {

TEST(Sessions, FitIntoTheSystemsRoom) {
  // Each emoji is two units, so 64 make 128, one too many, although 64 characters would fit.
  std::string pairs;  // of UTF-16
  for (int i = 0; i < 64; ++i) pairs += "😀";
  const std::string name(127, 'n'), file(1023, 'f');
  const std::tuple<std::string, std::string, std::string> rows[] = {
      {name, file, ""},
      {name + 'n', file, "ETW session name too long"},
      {pairs, file, "ETW session name too long"},
      {name, file + 'f', "ETW output path too long"},
  };
  for (const auto& [session, path, error] : rows) {
    const auto result = check_lengths(session, path);
    EXPECT_EQ(result ? "" : result.error().text(), error);
  }
}

}  // namespace
}  // namespace tracetap
