/*
 * Checks the archive encoding in both directions: values are written and read back, compared with
 * fixed bytes, and read from bytes that break a rule. The structs at the top supply the fields,
 * and their `kFields` drive `encode` and `decode` alike. Expected bytes are in hex, where eight
 * digits can hold one little-endian number: `ecffffff` is -20. Distances count from the field that
 * holds them, so they depend on where the root or block around that field begins.
 */
#include <gtest/gtest.h>

#include "archive/decode.h"
#include "archive/encode.h"
#include "tests/cases.h"

namespace archive {
namespace {

using test::from_hex;
using test::to_hex;

enum class Mood { Good, Bad };
// Found through the namespace of `Mood`, so it must stay beside the enum. `decode` refuses a byte
// from this count upwards, so a new choice needs a higher count.
constexpr int choice_count(Mood) { return 2; }

struct Usage {
  std::uint32_t process = 0;
  float joules = 0;
  static constexpr std::tuple kFields{&Usage::process, &Usage::joules};
  bool operator==(const Usage&) const = default;
};
// Two numbers with no gap between them, so a list of `Usage` is copied in one piece, while a list
// of `Image` goes element by element because of its text.
static_assert(kIsPlain<Usage>);

struct Image {
  std::uint32_t process = 0;
  std::string path;
  static constexpr std::tuple kFields{&Image::process, &Image::path};
  bool operator==(const Image&) const = default;
};

struct Idle {
  bool operator==(const Idle&) const = default;
};
struct Report {
  Mood mood = Mood::Good;
  bool last = false;
  std::string title;
  std::optional<std::uint64_t> until;
  std::vector<Image> images;
  std::vector<Usage> usages;
  std::set<std::string> tags;
  char32_t drive = U'C';
  // The order here is the order in the archive. Within `Message` the fields begin behind the tag
  // byte: `mood` at 1, `last` at 2, `title` at 4, `until` at 16 with its number at 24, `images` at
  // 32, `usages` at 40, `tags` at 48 and `drive` at 60, which makes 64 bytes.
  static constexpr std::tuple kFields{&Report::mood,  &Report::last,   &Report::title,
                                      &Report::until, &Report::images, &Report::usages,
                                      &Report::tags,  &Report::drive};
  bool operator==(const Report&) const = default;
};
using Message = std::variant<Idle, Report>;

// Mixes texts of up to 8 bytes, which stay in their field, with longer ones that are written ahead
// of it. The five tags take six buckets, because one stays free.
Report full_report() {
  return {.mood = Mood::Bad,
          .last = true,
          .title = "the ninth of nine",
          .until = 5,
          .images = {{1, "/usr/bin/env"}, {2, "short"}, {3, "/usr/bin/python"}},
          .usages = {{7, 0.5}, {8, 1.5}},
          .tags = {"", "a tag of many letters", "b", "c", "another tag of many letters"},
          .drive = U'\U0001F600'};
}

TEST(Archive, ReadsWhatItWrote) {
  const std::vector<Message> messages = {Idle{}, Report{}, full_report()};
  for (const Message& message : messages) {
    const auto bytes = encode(message);
    ASSERT_TRUE(bytes);
    EXPECT_EQ(decode<Message>(*bytes), message) << to_hex(*bytes);
  }
}

// Peers were built from these bytes.
TEST(Archive, LaysValuesOutAsPeersDo) {
  const std::string hundred(100, 'x');
  // Eight bytes fill the field with no 0xFF behind them; nine move the text out. As 100 is 1 * 64
  // + 36, its first byte is 0x80 | 36 = a4 and the next is 1.
  const std::pair<Image, std::string> rows[] = {
      {{1, ""}, "01000000ffffffffffffffff"},
      {{1, "eight by"},
       "01000000656967687420"
       "6279"},
      {{1, "nine byte"}, "6e696e6520627974650000000100000089000000f0ffffff"},
      {{1, hundred}, to_hex(hundred) + "01000000a401000098ffffff"},
  };
  for (const auto& [image, hex] : rows) EXPECT_EQ(to_hex(*encode(image)), hex);

  // The texts of all elements, the elements, and then the root.
  const std::vector<Image> images = {{1, "123456789"}, {2, "abcdefghi"}};
  // Two texts of 9 bytes and 2 bytes of padding put the elements at 20 and 32 and the root at 44.
  // The second path, at 36, leads back 27 bytes (e5) to 9.
  EXPECT_EQ(to_hex(*encode(images)),
            "313233343536373839616263646566676869"
            "0000"
            "0100000089000000e8ffffff"
            "0200000089000000e5ffffff"
            "e8ffffff02000000");
  // An empty list still gets a position, here 0 like that of the root, so the distance is 0 too.
  EXPECT_EQ(to_hex(*encode(std::vector<Image>())), "0000000000000000");
}

struct Pair {
  std::string first, second;
  static constexpr std::tuple kFields{&Pair::first, &Pair::second};
};

TEST(Archive, RefusesWhatBreaksARule) {
  // The first text begins at 0 and the second at 9. The padding brings the root to 20, a multiple
  // of 4, so the fields of `Pair` stand at 20 and 28.
  const std::string texts =
      "414141414141414141"
      "424242424242424242"
      "0000";  // 20 bytes
  // Each root with its fault, or null where it must decode. In the first row -20 leads from 20 to
  // 0, and -19 from 28 to 9.
  const std::pair<const char*, const char*> pairs[] = {
      {"89000000ecffffff"
       "89000000edffffff",
       nullptr},
      {"89000000f5ffffff"
       "89000000e4ffffff",
       "in the order opposite to their fields"},
      {"89000000ecffffff"
       "89000000e4ffffff",
       "one text used twice"},
      {"8a000000ecffffff"
       "89000000edffffff",
       "overlapping"},
      {"89000000ebffffff"
       "89000000edffffff",
       "before the archive"},
      {"89000000ecffffff"
       "93000000edffffff",
       "into the root"},
      {"89000000ecffffff"
       "8900000000000000",
       "the root itself"},
      {"89000000ecffffff"
       "bfffffffedffffff",
       "a length that would wrap"},
      {"8900000000000080"
       "89000000edffffff",
       "the farthest distance"},
      {"88000000ecffffff"
       "89000000edffffff",
       "a short text out of line"},
      {"c3ffffffffffffff"
       "89000000edffffff",
       "not UTF-8"},
  };
  for (const auto& [root, fault] : pairs) {
    EXPECT_EQ(decode<Pair>(from_hex(texts + root)).has_value(), !fault)
        << (fault ? fault : "valid");
  }

  EXPECT_FALSE(decode<Mood>(from_hex("02")));
  EXPECT_FALSE(decode<bool>(from_hex("02")));
  // 64 bytes are exactly one `Message`, so the size passes and the tag 2 fails, as there are only
  // 0 and 1.
  EXPECT_FALSE(decode<Message>(std::string(64, '\2')));
  // 0xD800 is a surrogate, not a character.
  EXPECT_FALSE(decode<char32_t>(from_hex("00d80000")));
  EXPECT_FALSE(decode<std::uint32_t>(""));
  EXPECT_FALSE(decode<std::uint32_t>(from_hex("000000")));
  // Five bytes would put the root at 1, which is no multiple of 4.
  EXPECT_FALSE(decode<std::uint32_t>(from_hex("0000000000")));
  // The root is the last four bytes; unused bytes before it are no fault.
  EXPECT_TRUE(decode<std::uint32_t>(from_hex("ffffffff00000000")));
  // Four thousand million elements.
  EXPECT_FALSE(
      decode<std::vector<Image>>(from_hex("0000000000000000"
                                          "f8ffffffffffffff")));
}

TEST(Archive, ChecksTheTablesOfSets) {
  using Set = std::set<std::string>;
  // Two buckets have round_up(2, 16) + 15 = 31 control bytes, here all `ff` for free.
  const std::string controls(31 * 2, 'f');
  // Puts `bytes` over the first control bytes. "b" lies at 0, "a" at 8, the control bytes at 16
  // and, behind one byte of padding, the root at 48.
  const auto with_controls = [&](std::string_view bytes, std::string_view root) {
    std::string all =
        "62ffffffffffffff"
        "61ffffffffffffff" +
        controls + "00" + std::string(root);
    return decode<Set>(from_hex(all.replace(32, bytes.size(), bytes)));
  };
  // -32 leads from 48 to the control bytes at 16. Bucket 0 lies right before them and holds "a";
  // the clear top bit of `11` marks it as full.
  EXPECT_EQ(with_controls("11ff11ff",
                          "e0ffffff"
                          "01000000"
                          "02000000"),
            Set{"a"});
  EXPECT_EQ(with_controls("ff12ff12",
                          "e0ffffff"
                          "01000000"
                          "02000000"),
            Set{"b"});
  // Byte 2 should repeat byte 0, but is `ff` against `11`.
  EXPECT_FALSE(with_controls("11ffffff",
                             "e0ffffff"
                             "01000000"
                             "02000000"))
      << "not repeated";
  EXPECT_FALSE(with_controls("11111111",
                             "e0ffffff"
                             "01000000"
                             "02000000"))
      << "two members, not one";
  EXPECT_FALSE(with_controls("11111111",
                             "e0ffffff"
                             "02000000"
                             "02000000"))
      << "no free bucket";
  // With no members and no buckets the distance is not looked at, however far it leads.
  EXPECT_EQ(with_controls("11111111",
                          "00000080"
                          "00000000"
                          "00000000"),
            Set{});
}

// Whatever a byte is changed to, reading ends, and what it accepts can be written again.
TEST(Archive, BearsDamage) {
  const std::string bytes = *encode(Message(full_report()));
  for (std::size_t at = 0; at < bytes.size(); ++at) {
    for (int value = 0; value < 256; ++value) {
      std::string damaged = bytes;
      damaged[at] = static_cast<char>(value);
      // Padding is not looked at, so some changed bytes still decode.
      if (const auto message = decode<Message>(damaged)) {
        EXPECT_TRUE(encode(*message));
      }
    }
  }
}

}  // namespace
}  // namespace archive
