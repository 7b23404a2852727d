// Sets of kinds of values.
#pragma once

#include <concepts>
#include <cstdint>

#include "value/calc_value.h"

namespace calculator {

/// Tells in one step whether a value is of any of the kinds.
class KindSet {
 public:
  template <class... Kinds>
  static constexpr KindSet of() {
    return KindSet((bit<Kinds>(static_cast<const AnyValue*>(nullptr)) | ...));
  }
  static constexpr KindSet all() { return KindSet(~std::uint32_t{0}); }

  bool contains(const CalcValue& value) const { return (bits_ >> value.index() & 1) != 0; }

 private:
  constexpr explicit KindSet(std::uint32_t bits) : bits_(bits) {}

  template <class Kind, class... All>
  static constexpr std::uint32_t bit(const std::variant<All...>*) {
    static_assert(sizeof...(All) <= 32 && (std::same_as<Kind, All> || ...));
    std::uint32_t bit = 1;
    ((std::same_as<Kind, All> || (bit <<= 1, false)) || ...);
    return bit;
  }

  std::uint32_t bits_;
};

}  // namespace calculator
