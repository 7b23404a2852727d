/*
 * Compresses noise with ample room, with exactly the room it needs and with one byte less, to pin
 * down where the limit starts to refuse.
 */
#include "tracetap/compress.h"

#include <gtest/gtest.h>

#include <random>

#include "tests/machine.h"

namespace tracetap {
namespace {

TEST(Compress, KeepsToTheLimit) {
  const test::Machine machine;
  // Noise hardly shrinks, so the output takes several pieces of 32,768 bytes.
  std::string noise(100'000, '\0');
  std::minstd_rand random;
  for (char& byte : noise) byte = static_cast<char>(random());
  const auto from = machine.write("from", noise), to = machine.folder() / "to";
  const std::uint64_t size = compress(from, to, kLargestCapture).value();
  EXPECT_EQ(file_size(to), size);
  remove(to);
  EXPECT_EQ(compress(from, to, size).value(), size);
  remove(to);
  EXPECT_EQ(compress(from, to, size - 1).error().text(), "compressed capture exceeded 64 MiB");
  // The pieces before the refused one were written already.
  EXPECT_LT(file_size(to), size);
}

}  // namespace
}  // namespace tracetap
