#include "sysknob/decode_export.h"

#include <gtest/gtest.h>

#include "tests/cases.h"

namespace sysknob {
namespace {

TEST(DecodeExport, ReadsUtf8AndUtf16) {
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

}  // namespace
}  // namespace sysknob
