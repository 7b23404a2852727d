/*
 * Turns a value into an archive by walking it twice: the first walk appends the texts, lists and
 * sets that it refers to, the second fills in its own bytes. `parts_` ties the walks together: the
 * first pushes a position for each thing appended, and the second takes them in turn through
 * `next_part_`. Both must therefore agree for every type on whether there is a part, or later
 * fields get the wrong distance. Lists and sets go through the same two steps for their elements
 * before their own position is pushed.
 */
#pragma once

#include <cstring>
#include <limits>

#include "archive/layout.h"

namespace archive {

/// Writes what a value refers to before the value itself: `write_parts`, then `write_image`, which
/// meets the same fields in the same order.
class Writer {
 public:
  template <class T>
  std::optional<std::string> write(const T& root) && {
    write_parts(root);
    // By now `parts_` holds just what the root itself refers to; the parts of nested elements were
    // used up and dropped in `write_block`.
    next_part_ = 0;
    write_image(root, grow(kSpace<T>.size, kSpace<T>.alignment));
    if (failed_) return std::nullopt;
    return std::move(buffer_);
  }

 private:
  template <class T>
  void write_parts(const T& value) {
    if constexpr (Text<T>) {
      // The same limit as in `write_text`: a short text pushes no part, and its image takes none.
      if (value.size() > kInlineText) parts_.push_back(append(value.data(), value.size(), 1));
    } else if constexpr (Struct<T>) {
      visit_fields(value, {0, 1}, [&](const auto& field, std::size_t) { write_parts(field); });
    } else if constexpr (!Number<T> && !Choice<T>) {
      write_parts_of(value);
    }
  }
  template <class T, std::size_t count>
  void write_parts_of(const std::array<T, count>& elements) {
    for (const T& element : elements) write_parts(element);
  }
  template <class T>
  void write_parts_of(const std::optional<T>& value) {
    if (value) write_parts(*value);
  }
  template <class... Types>
  void write_parts_of(const std::variant<Types...>& value) {
    std::visit([&](const auto& present) { write_parts(present); }, value);
  }
  template <class T>
  void write_parts_of(const std::vector<T>& elements) {
    write_parts_of(std::span<const T>(elements));
  }
  template <class T>
  void write_parts_of(std::span<T> elements) {
    if constexpr (kIsPlain<T>) {
      // An empty list pushes a part as well, since its image always takes one.
      parts_.push_back(append(elements.data(), elements.size_bytes(), kSpace<T>.alignment));
    } else {
      write_block(elements, kSpace<T>.size * elements.size(), kSpace<T>.alignment,
                  [&](std::size_t position) {
                    for (const T& element : elements) {
                      write_image(element, position);
                      position += kSpace<T>.size;
                    }
                  });
    }
  }
  /// The members fill the buckets in their order, and the last bucket stays free.
  void write_parts_of(const std::set<std::string>& members) {
    // Unlike an empty list, an empty set has no part, and `write_image_of` leaves its 12 bytes
    // zero.
    if (members.empty()) return;
    // One more than the members, as a reader demands a free bucket. Two members make 3 buckets of
    // 8 bytes, so the control bytes begin 24 bytes into the block, with the members at 16 and 8
    // and the free bucket at 0.
    const std::size_t buckets = members.size() + 1;
    const std::size_t controls = buckets * kInlineText;
    write_block(members, controls + control_count(buckets), 4, [&](std::size_t position) {
      std::size_t bucket = position + controls;
      for (const std::string& member : members) write_image(member, bucket -= kInlineText);
      for (std::size_t i = 0; i < control_count(buckets); ++i) {
        // The modulo repeats the pattern through all control bytes: for two members 00 00 ff, 00
        // 00 ff and so on.
        buffer_[position + controls + i] = i % buckets < members.size() ? '\0' : '\xFF';
      }
    });
    // The distance of a set leads to its control bytes, not to the start of the block.
    parts_.back() += controls;
  }

  /// A block of elements, behind what they refer to. Its position takes the place of theirs.
  template <class Elements, class Fill>
  void write_block(const Elements& elements, std::size_t size, std::size_t alignment, Fill fill) {
    // Parts below this index belong to fields outside the block and must stay untouched. For two
    // images with texts at 0 and 9, `parts_` grows to {0, 9}, the block goes to 20, its images use
    // both up, and {20} remains for the list.
    const std::size_t first_part = parts_.size();
    for (const auto& element : elements) write_parts(element);
    const std::size_t position = grow(size, alignment);
    // Set only after the elements' parts are written, because nested blocks move it too.
    next_part_ = first_part;
    fill(position);
    parts_.resize(first_part);
    parts_.push_back(position);
  }

  template <class T>
  void write_image(const T& value, std::size_t at) {
    if constexpr (Number<T>) {
      std::memcpy(&buffer_[at], &value, sizeof value);
    } else if constexpr (Choice<T>) {
      buffer_[at] = static_cast<char>(value);
    } else if constexpr (Text<T>) {
      write_text(value, at);
    } else if constexpr (Struct<T>) {
      write_fields(value, {0, 1}, at);
    } else {
      write_image_of(value, at);
    }
  }
  template <class T>
  void write_fields(const T& value, Space before, std::size_t at) {
    visit_fields(value, before,
                 [&](const auto& field, std::size_t offset) { write_image(field, at + offset); });
  }
  template <class T, std::size_t count>
  void write_image_of(const std::array<T, count>& elements, std::size_t at) {
    for (std::size_t i = 0; i < count; ++i) write_image(elements[i], at + i * kSpace<T>.size);
  }
  template <class T>
  void write_image_of(const std::optional<T>& value, std::size_t at) {
    // The tag is already 0, as `grow` fills with zeros.
    if (!value) return;
    buffer_[at] = 1;
    // `add` works on a copy of the tag's space and returns the aligned offset: 4 for a text, 8 for
    // a 64-bit number.
    write_image(*value, at + Space(kTag).add(kSpace<T>));
  }
  template <class... Types>
  void write_image_of(const std::variant<Types...>& value, std::size_t at) {
    buffer_[at] = static_cast<char>(value.index());
    // The fields follow the tag directly, each at its own alignment, so a one-byte field can stand
    // at offset 1. In an optional, a struct is aligned as a whole.
    std::visit([&](const auto& present) { write_fields(present, kTag, at); }, value);
  }
  template <class T>
  void write_image_of(const std::vector<T>& elements, std::size_t at) {
    write_image_of(std::span<const T>(elements), at);
  }
  template <class T>
  void write_image_of(std::span<T> elements, std::size_t at) {
    write_distance(at, at);
    write_count(elements.size(), at + 4);
  }
  void write_image_of(const std::set<std::string>& members, std::size_t at) {
    if (members.empty()) return;
    write_distance(at, at);
    write_count(members.size(), at + 4);
    write_count(members.size() + 1, at + 8);
  }

  void write_text(std::string_view text, std::size_t at);
  void write_count(std::size_t count, std::size_t at);
  /// From a field to the part that comes next.
  void write_distance(std::size_t field, std::size_t at);

  /// Both return where the bytes begin.
  std::size_t append(const void* bytes, std::size_t count, std::size_t alignment);
  // The new bytes are zero, so padding and skipped fields are the same on every run.
  std::size_t grow(std::size_t count, std::size_t alignment);

  // May move as it grows, which is why positions are kept and not pointers.
  std::string buffer_;
  std::vector<std::size_t> parts_;  // positions that the images still to be written refer to
  std::size_t next_part_ = 0;
  // Doesn't stop the writing; `write` looks at it once at the end and then returns nothing.
  bool failed_ = false;
};

/// The archive of a value; none where a text has 2^30 bytes or more, or a distance 32 bits.
template <class T>
std::optional<std::string> encode(const T& value) {
  // `write` gives its buffer away, so each value gets a fresh `Writer`.
  return Writer().write(value);
}

}  // namespace archive
