// The encoding of every message between the programs, and of what they keep in files.
//
// An archive is one value. The value itself, the root, ends the archive; texts, lists and sets that
// it refers to lie before it, in the order of its fields, and are found by their distance from the
// field. All numbers are little-endian, and each field stands at a multiple of its alignment.
//
//   number, array    as in memory
//   enum class       one byte; `constexpr int choice_count(TheEnum)` beside the type tells how many
//   struct           its fields in order; the type lists them:
//                      static constexpr std::tuple kFields{&Entry::name, &Entry::path};
//   std::variant     a byte that tells which, then the fields of that struct as if its own
//   std::optional    the same, with 0 for none
//   text             8 bytes: the text and 0xFF behind it, or its length and its distance
//   list             8 bytes: the distance of the first element and their number
//   std::set         12 bytes: the distance of a hash table, the number of texts and of buckets
//
// Texts may be `std::string` or `std::string_view`, lists `std::vector` or `std::span`: what is
// read as a view stays in the archive.
#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <variant>
#include <vector>

namespace archive {

static_assert(std::endian::native == std::endian::little);

inline constexpr std::size_t kInlineText = 8;
inline constexpr std::size_t kLongestText = (std::size_t{1} << 30) - 1;
/// Buckets are looked at in groups; the control bytes of the first repeat behind the last.
inline constexpr std::size_t kGroup = 16;

constexpr std::size_t round_up(std::size_t position, std::size_t alignment) {
  return (position + alignment - 1) / alignment * alignment;
}
constexpr std::size_t control_count(std::size_t buckets) {
  return round_up(buckets, kGroup) + kGroup - 1;
}

template <class T>
concept Struct = requires {
  T::kFields;
}
|| std::is_empty_v<T>;
template <class T>
concept Number = std::is_arithmetic_v<T>;
template <class T>
concept Choice = std::is_enum_v<T>;
template <class T>
concept Text = std::same_as<T, std::string> || std::same_as<T, std::string_view>;

/// The list of a struct's fields; an empty struct needs none.
template <Struct T>
constexpr auto fields() {
  if constexpr (std::is_empty_v<T>) {
    return std::tuple{};
  } else {
    return T::kFields;
  }
}

struct Space {
  std::size_t size;
  std::size_t alignment;

  /// Where another field goes, and the space with it.
  constexpr std::size_t add(Space field) {
    const std::size_t position = round_up(size, field.alignment);
    size = position + field.size;
    alignment = std::max(alignment, field.alignment);
    return position;
  }
  constexpr Space padded() const { return {round_up(size, alignment), alignment}; }
};

template <class T>
struct SpaceOf;

/// What a value takes in the root or as an element.
template <class T>
inline constexpr Space kSpace = SpaceOf<std::remove_cv_t<T>>::value;

template <class T, class Class>
T field_type(T Class::*);

/// Calls `visit(field, offset)` for each field of a struct that begins behind `space`, and returns
/// the space with them.
template <Struct T, class Visit>
constexpr Space visit_fields(T& value, Space space, Visit visit) {
  std::apply(
      [&](auto... field) {
        (visit(value.*field, space.add(kSpace<decltype(field_type(field))>)), ...);
      },
      fields<std::remove_const_t<T>>());
  return space;
}

/// Whether the list has all that makes up the struct: a member that is missing would never be sent.
template <Struct T>
constexpr bool lists_its_members() {
  Space space = {0, 1};
  std::apply(
      [&](auto... field) {
        (space.add({sizeof(decltype(field_type(field))), alignof(decltype(field_type(field)))}),
         ...);
      },
      fields<T>());
  return std::is_empty_v<T> || space.padded().size == sizeof(T);
}

template <Struct T>
constexpr Space space_behind(Space space) {
  static_assert(lists_its_members<T>(), "a member is missing in kFields");
  std::apply([&](auto... field) { (space.add(kSpace<decltype(field_type(field))>), ...); },
             fields<T>());
  return space;
}

inline constexpr Space kTag = {1, 1};

template <Number T>
struct SpaceOf<T> {
  static constexpr Space value = {sizeof(T), sizeof(T)};
};
template <Choice T>
struct SpaceOf<T> {
  static constexpr Space value = kTag;
};
template <Text T>
struct SpaceOf<T> {
  static constexpr Space value = {8, 4};
};
template <Struct T>
struct SpaceOf<T> {
  static constexpr Space value = space_behind<T>({0, 1}).padded();
};
template <class T, std::size_t count>
struct SpaceOf<std::array<T, count>> {
  static constexpr Space value = {count * kSpace<T>.size, kSpace<T>.alignment};
};
template <class T>
struct SpaceOf<std::vector<T>> {
  static constexpr Space value = {8, 4};
};
template <class T>
struct SpaceOf<std::span<T>> {
  static constexpr Space value = {8, 4};
};
template <>
struct SpaceOf<std::set<std::string>> {
  static constexpr Space value = {12, 4};
};
template <class T>
struct SpaceOf<std::optional<T>> {
  static constexpr Space value = [] {
    Space space = kTag;
    space.add(kSpace<T>);
    return space.padded();
  }();
};
template <class... Types>
struct SpaceOf<std::variant<Types...>> {
  static constexpr Space value = [] {
    Space largest = kTag;
    for (const Space space : {space_behind<Types>(kTag)...}) {
      largest.size = std::max(largest.size, space.size);
      largest.alignment = std::max(largest.alignment, space.alignment);
    }
    return largest.padded();
  }();
};

/// Whether a value looks in memory as it does in an archive, whatever its bytes.
template <class T>
constexpr bool is_plain() {
  if constexpr (std::same_as<T, bool> || std::same_as<T, char32_t>) {
    return false;
  } else if constexpr (Number<T>) {
    return true;
  } else if constexpr (Struct<T>) {
    return std::apply(
        [](auto... field) {
          return (is_plain<decltype(field_type(field))>() && ...) &&
                 (sizeof(decltype(field_type(field))) + ... + 0) == sizeof(T);
        },
        fields<T>());
  } else {
    return false;
  }
}
template <class T>
inline constexpr bool kIsPlain = is_plain<std::remove_const_t<T>>();

}  // namespace archive
