#pragma once

#include <cstring>

#include "archive/layout.h"
#include "base/read_at.h"

namespace archive {

/// Reads an archive from an unknown hand. What fields refer to must lie inside the window, which
/// only moves on: so nothing overlaps, is used twice or leaves the archive, and the work is bounded
/// by its length. After the first fault `valid_` stays false and nothing more is read.
class Reader {
 public:
  explicit Reader(std::string_view bytes) : bytes_(bytes) {}

  template <class T>
  std::optional<T> read() && {
    constexpr Space space = kSpace<T>;
    if (bytes_.size() < space.size) return std::nullopt;
    const std::size_t root = bytes_.size() - space.size;
    if (root % space.alignment != 0) return std::nullopt;
    high_ = root;
    T value = read<T>(root);
    if (!valid_) return std::nullopt;
    return value;
  }

 private:
  template <class T>
  struct Type {};

  template <class T>
  T read(std::size_t at) {
    if (!valid_) return {};
    if constexpr (std::same_as<T, bool>) {
      return read_below(2, at) != 0;
    } else if constexpr (std::same_as<T, char32_t>) {
      const auto character = number<char32_t>(at);
      valid_ &= character <= 0x10FFFF && (character < 0xD800 || character > 0xDFFF);
      return character;
    } else if constexpr (Number<T>) {
      return number<T>(at);
    } else if constexpr (Choice<T>) {
      return static_cast<T>(read_below(choice_count(T{}), at));
    } else if constexpr (Text<T>) {
      return T(read_text(at));
    } else if constexpr (Struct<T>) {
      return read_fields<T>({0, 1}, at);
    } else {
      return read_as(Type<T>(), at);
    }
  }
  template <class T>
  T read_fields(Space before, std::size_t at) {
    T value{};
    visit_fields(value, before, [&]<class Field>(Field& field, std::size_t offset) {
      field = read<Field>(at + offset);
    });
    return value;
  }
  template <class T, std::size_t count>
  std::array<T, count> read_as(Type<std::array<T, count>>, std::size_t at) {
    std::array<T, count> elements{};
    for (std::size_t i = 0; i < count; ++i) elements[i] = read<T>(at + i * kSpace<T>.size);
    return elements;
  }
  template <class T>
  std::optional<T> read_as(Type<std::optional<T>>, std::size_t at) {
    if (read_below(2, at) == 0) return std::nullopt;
    return read<T>(at + Space(kTag).add(kSpace<T>));
  }
  template <class... Types>
  std::variant<Types...> read_as(Type<std::variant<Types...>>, std::size_t at) {
    using Value = std::variant<Types...>;
    const std::size_t tag = read_below(sizeof...(Types), at);
    Value value;
    std::size_t index = 0;
    const auto read_if_present = [&]<class Present>(Type<Present>) {
      if (index++ == tag) value = read_fields<Present>(kTag, at);
    };
    (read_if_present(Type<Types>()), ...);
    return value;
  }
  template <class T>
  std::vector<T> read_as(Type<std::vector<T>>, std::size_t at) {
    if constexpr (kIsPlain<T>) {
      const Block block = claim_list(kSpace<T>, at);
      std::vector<T> elements(block.size() / sizeof(T));
      if (!elements.empty()) std::memcpy(elements.data(), &bytes_[block.begin], block.size());
      leave(block);
      return elements;
    } else {
      const Block block = claim_list(kSpace<T>, at);
      std::vector<T> elements;
      for (std::size_t position = block.begin; valid_ && position < block.end;
           position += kSpace<T>.size) {
        elements.push_back(read<T>(position));
      }
      leave(block);
      return elements;
    }
  }
  /// The archive itself must lie where its elements may.
  template <class T>
  requires kIsPlain<T> std::span<T> read_as(Type<std::span<T>>, std::size_t at) {
    const Block block = claim_list(kSpace<T>, at);
    leave(block);
    const char* const first = bytes_.data() + block.begin;
    valid_ &= reinterpret_cast<std::uintptr_t>(first) % alignof(T) == 0;
    if (!valid_) return {};
    return {reinterpret_cast<T*>(first), block.size() / sizeof(T)};
  }
  std::set<std::string> read_as(Type<std::set<std::string>>, std::size_t at);

  std::string_view read_text(std::size_t at);

  template <class T>
  T number(std::size_t at) const {
    return read_at<T>(bytes_, at);
  }
  /// A byte that tells one of `count` things; 0 if it doesn't.
  std::size_t read_below(std::size_t count, std::size_t at) {
    const auto byte = number<std::uint8_t>(at);
    valid_ &= byte < count;
    return byte < count ? byte : 0;
  }

  /// What a field refers to. While its contents are read, what they refer to must lie before it.
  struct Block {
    std::size_t begin = 0;
    std::size_t end = 0;
    std::size_t high = 0;  // of the window around

    std::size_t size() const { return end - begin; }
  };
  /// `distance` is signed and `size` may be anything: both come from the archive.
  Block claim(std::size_t field, std::int64_t distance, std::uint64_t size, std::size_t alignment);
  Block claim_list(Space element, std::size_t at) {
    return claim(at, number<std::int32_t>(at),
                 std::uint64_t{number<std::uint32_t>(at + 4)} * element.size, element.alignment);
  }
  void leave(const Block& block);

  std::string_view bytes_;
  std::size_t low_ = 0;
  std::size_t high_ = 0;
  bool valid_ = true;
};

/// The value of an archive, or none where a single rule is broken.
template <class T>
std::optional<T> decode(std::string_view bytes) {
  return Reader(bytes).read<T>();
}

}  // namespace archive
