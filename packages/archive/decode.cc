/*
 * Reads texts and sets, and keeps the window that bounds where referenced bytes may lie. `claim`
 * checks a block against the window and then ends the window where the block begins, so that its
 * contents must lie before it. `leave` opens the window again behind the block for the next field,
 * so the two calls belong in pairs around the reading of the contents.
 */
#include "archive/decode.h"

#include "base/utf8.h"

namespace archive {

std::string_view Reader::read_text(std::size_t at) {
  std::string_view text;
  const auto word = number<std::uint32_t>(at);
  if ((word & 0xC0) == 0x80) {
    // Six bits come from the first byte and the rest from the three above it: `a4010000` gives 36
    // | 1 << 6 = 100.
    const std::size_t size = (word & 0x3F) | word >> 8 << 6;
    const Block block = claim(at, number<std::int32_t>(at + 4), size, 1);
    leave(block);
    valid_ &= size > kInlineText;
    text = bytes_.substr(block.begin, block.size());
  } else {
    text = bytes_.substr(at, kInlineText);
    text = text.substr(0, text.find('\xFF'));
  }
  valid_ &= is_utf8(text);
  return valid_ ? text : std::string_view();
}

std::set<std::string> Reader::read_as(Type<std::set<std::string>>, std::size_t at) {
  std::set<std::string> members;
  const auto count = number<std::uint32_t>(at + 4);
  const std::size_t buckets = number<std::uint32_t>(at + 8);
  if (count == 0 && buckets == 0) return members;
  // At least one bucket must be free.
  valid_ &= count < buckets;

  // The distance leads to the control bytes, and the buckets run backwards from there.
  const std::size_t before = buckets * kInlineText;
  const Block block =
      claim(at, std::int64_t{number<std::int32_t>(at)} - static_cast<std::int64_t>(before),
            before + control_count(buckets), 4);
  if (!valid_) return members;
  const std::size_t controls = block.begin + before;
  std::size_t full = 0;
  for (std::size_t i = 0; valid_ && i < buckets; ++i) {
    // A set top bit means that the bucket holds no member.
    if (bytes_[controls + i] & 0x80) continue;
    members.insert(read<std::string>(controls - (i + 1) * kInlineText));
    ++full;
  }
  valid_ &= full == count;
  const std::size_t repeated = std::min(control_count(buckets) - buckets, 2 * buckets);
  for (std::size_t i = buckets; i < repeated; ++i) {
    valid_ &= bytes_[controls + i] == bytes_[controls + i % buckets];
  }
  leave(block);
  return members;
}

Reader::Block Reader::claim(std::size_t field, std::int64_t distance, std::uint64_t size,
                            std::size_t alignment) {
  const std::int64_t begin = static_cast<std::int64_t>(field) + distance;
  // `begin` is compared with `high_` before the subtraction, which therefore can't wrap; nor is
  // `begin + size` formed until `size` is known to fit.
  valid_ = valid_ && begin >= static_cast<std::int64_t>(low_) &&
           begin <= static_cast<std::int64_t>(high_) && size <= high_ - begin &&
           begin % static_cast<std::int64_t>(alignment) == 0;
  if (!valid_) return {};
  const Block block = {static_cast<std::size_t>(begin), static_cast<std::size_t>(begin + size),
                       high_};
  high_ = block.begin;
  return block;
}

void Reader::leave(const Block& block) {
  if (!valid_) return;
  low_ = block.end;
  // The end from before the claim, as `claim` had lowered it.
  high_ = block.high;
}

}  // namespace archive
