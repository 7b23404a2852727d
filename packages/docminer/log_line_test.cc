/*
 * Checks the form of a log line: quoting, newlines inside an event, and the silence of Trace.
 */
#include "docminer/log_line.h"

#include <gtest/gtest.h>

namespace docminer {
namespace {

using logging::Level;

TEST(LogLine, IsOneLineForEachEvent) {
  EXPECT_EQ(log_line({Level::Debug, "", "two\nlines", {{"n", 3}, {"ok", true}, {"t", "a\"b\\"}}}),
            "DEBUG two lines n=3 ok=true t=\"a\\\"b\\\\\"\n");
  // A Shown value goes in without quotes or escapes.
  EXPECT_EQ(log_line({Level::Warn, "", "x", {{"error", logging::Shown("a \"b\"\n")}}}),
            "WARN x error=a \"b\" \n");
  EXPECT_EQ(log_line({Level::Trace, "", "x", {}}), "");
}

}  // namespace
}  // namespace docminer
