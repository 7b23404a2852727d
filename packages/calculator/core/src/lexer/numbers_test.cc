/*
 * Checks scan_number directly, without a LineScan, so the caller decides whether a comma ends the
 * number. Most cases go through scan, which builds a locale from a small convention and renders
 * value, grouping and unread text as one string. A row therefore also shows where the literal
 * stopped. The test of other radixes looks into the literal itself, since scan renders those only
 * as "based integer".
 */
#include "lexer/numbers.h"

#include <gtest/gtest.h>

#include "text/unicode.h"

namespace calculator {
namespace {

// Only what differs between the cases; locale_with leaves the other fields of the profile, the
// primary group size among them, at their defaults.
struct Convention {
  char32_t decimal_separator;
  std::u32string_view grouping_separators;
  int secondary_size = 3;
};
constexpr Convention kEnglish{U'.', U","};
constexpr Convention kGerman{U',', U"."};
// A plain blank and the narrow no-break space both group.
constexpr Convention kFrench{U',', U" \u202F"};
constexpr Convention kSwiss{U'.', U"'’"};
// Groups of two before the last three digits: "12,34,567".
constexpr Convention kIndian{U'.', U",", 2};

LocaleProfile locale_with(const Convention& convention) {
  LocaleProfile locale;
  locale.decimal_separator = convention.decimal_separator;
  locale.input_grouping_separators = convention.grouping_separators;
  locale.secondary_grouping_size = convention.secondary_size;
  return locale;
}

/// "1234.5 (grouped)" and what is left of the text, or the error's message.
std::string scan(const Convention& convention, std::string_view text, bool comma_ends_number) {
  const std::u32string characters = utf8_to_characters(text);
  const auto literal = scan_number(characters, locale_with(convention), comma_ends_number);
  // Must return before the literal is dereferenced below. Error rows thus compare the message
  // alone.
  if (!literal) return literal.error().message();
  // The length counts characters, not bytes, so the rest is cut before it is turned back into
  // UTF-8; "1’234" would otherwise be cut in the wrong place.
  const std::string rest = characters_to_utf8(characters.substr(literal->length));
  const auto* number = std::get_if<token::Number>(&literal->kind);
  const std::string value = number != nullptr
                                ? number->value.to_string() + (number->grouped ? " (grouped)" : "")
                                : "based integer";
  return rest.empty() ? value : value + " | " + rest;
}

TEST(Numbers, SeparatorsMeanWhatTheLocaleMakesOfThem) {
  const std::string number_error = "Unrecognized expression near 'number'";
  struct Row {
    Convention convention;
    std::string_view text;
    std::string expected;
  };
  // The same text may stand under several conventions, because the locale decides: "1,5" is 1.5 in
  // English only as a foreign fraction, but in German by its own separator. Rows with " | " are
  // numbers that end early, as "12 000 5", whose last group is too short for a grouping and which
  // falls back to 12.
  for (const Row& row : {
           Row{kEnglish, "007", "7"},
           Row{kEnglish, "1.50", "1.5"},
           Row{kEnglish, ".5", "0.5"},
           Row{kEnglish, "1,5", "1.5"},
           Row{kEnglish, "1,500", "1500 (grouped)"},
           Row{kEnglish, "0,500", "0.5"},
           Row{kEnglish, "1,234.5", "1234.5 (grouped)"},
           Row{kEnglish, "1'234.5", "1234.5 (grouped)"},
           Row{kEnglish, "5'10.5", "5 | '10.5"},
           Row{kEnglish, "1,23.5", number_error},
           Row{kEnglish, "1.234,5", number_error},
           Row{kEnglish, "1.000.000", number_error},
           Row{kEnglish, "1_000_00", "100000 (grouped)"},
           Row{kEnglish, "1__0", "1 | __0"},
           Row{kEnglish, "5, 6", "5 | , 6"},
           Row{kGerman, "1,5", "1.5"},
           Row{kGerman, ",5", "0.5"},
           Row{kGerman, "1.5", "1.5"},
           Row{kGerman, "1.500", "1500 (grouped)"},
           Row{kGerman, "1.234,5", "1234.5 (grouped)"},
           Row{kGerman, "1,000,000", "1000000 (grouped)"},
           Row{kGerman, "1,000,00", number_error},
           Row{kFrench, "1\u202F000,5", "1000.5 (grouped)"},
           Row{kFrench, "1 23", "1 |  23"},
           Row{kFrench, "12 000 5", "12 |  000 5"},
           Row{kFrench, "1 234.5", "1234.5"},
           Row{kFrench, "14 9,5", "14 |  9,5"},
           Row{kFrench, "9,5 14 12,5", "9.5 |  14 12,5"},
           Row{kSwiss, "1’234'567", "1234567 (grouped)"},
           Row{kSwiss, "1'234,5", "1234.5"},
           Row{kIndian, "12,34,567", "1234567 (grouped)"},
           Row{kIndian, "1,234,567", "1234567 (grouped)"},
           Row{kIndian, "500,000", "500000 (grouped)"},
       }) {
    // The text is added to the message because all rows share this one expectation.
    EXPECT_EQ(scan(row.convention, row.text, false), row.expected) << row.text;
  }
}

TEST(Numbers, ACommaCanSeparateArguments) {
  EXPECT_EQ(scan(kEnglish, "1,500", true), "1 | ,500");
  // The comma also ends a number that already has a fraction.
  EXPECT_EQ(scan(kEnglish, "1.5,2", true), "1.5 | ,2");
}

TEST(Numbers, Exponents) {
  // The pairs cover both sides of the limit of 60: "1e-61" is 0 and "1e61" is an error. "9e28"
  // lies within the limit but overflows the decimal, and the last exponent doesn't even fit into
  // 64 bits.
  for (const auto& [text, expected] : {
           std::pair{"1e3", "1000"},
           {"1.5E1", "15"},
           {"2.50e-1", "0.25"},
           {"2e3m", "2 | e3m"},
           {"2e+3m", "2000 | m"},
           {"1e+", "1 | e+"},
           {"1e-61", "0"},
           {"0e99", "0"},
           {"1e61", "The result is out of range"},
           {"9e28", "The result is out of range"},
           {"1e99999999999999999999", "Unrecognized expression near '1e99999999999999999999'"},
       }) {
    EXPECT_EQ(scan(kEnglish, text, false), expected) << text;
  }
}

TEST(Numbers, LongNumbers) {
  // Too long for read_plain_number's 64 bits, but within what the decimal holds; thirty nines are
  // more than it can parse.
  EXPECT_EQ(scan(kEnglish, std::string(28, '9'), false), std::string(28, '9'));
  const std::string too_long(30, '9');
  EXPECT_EQ(scan(kEnglish, too_long, false), "Unrecognized expression near '" + too_long + "'");
  std::string groups = "1";
  // Makes seventeen groups, one more than are collected, so the value has sixteen ones and the
  // last "_1" is left over.
  for (int i = 0; i < 16; ++i) groups += "_1";
  EXPECT_EQ(scan(kEnglish, groups, false), "1111111111111111 (grouped) | _1");
}

TEST(Numbers, OtherRadixes) {
  struct Row {
    std::u32string_view text;
    BasedInteger expected;
  };
  // All 128 bits set and shifted right by one give 2^127 - 1, the largest signed value.
  constexpr int128 kLargest = static_cast<int128>(~uint128{0} >> 1);
  for (const Row& row : {
           Row{U"0x1F", {31, Radix::Hexadecimal}},
           Row{U"0B102", {2, Radix::Binary}},
           Row{U"0o17", {15, Radix::Octal}},
           Row{U"0x7fffffffffffffffffffffffffffffff", {kLargest, Radix::Hexadecimal}},
       }) {
    const auto literal = scan_number(row.text, locale_with(kEnglish), false);
    // An assertion and not an expectation, since the next line dereferences the literal.
    ASSERT_TRUE(literal);
    EXPECT_EQ(*std::get<Boxed<BasedInteger>>(literal->kind), row.expected)
        << characters_to_utf8(row.text);
  }
  // A prefix without a valid digit falls back to the decimal 0 and leaves its letter unread.
  EXPECT_EQ(scan(kEnglish, "0xg", false), "0 | xg");
  EXPECT_EQ(scan(kEnglish, "0b2", false), "0 | b2");
  // This is 2^127, one above the largest value in the rows.
  EXPECT_EQ(scan(kEnglish, "0x80000000000000000000000000000000", false),
            "The result is out of range");
}

}  // namespace
}  // namespace calculator
