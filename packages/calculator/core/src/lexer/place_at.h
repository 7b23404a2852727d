// Places of the gazetteer among the tokens of a line.
#pragma once

#include <cstddef>
#include <cstdint>

#include "lexer/token.h"
#include "places/place.h"

namespace calculator {

/// Whether the token is a sign inside a name: "Winston-Salem", "Springfield, Vermont".
bool joins_name(const Tokens& tokens, std::size_t index);

struct NamedPlace {
  const Place* place = nullptr;
  std::uint32_t tokens = 0;  // of its name
};
/// The place with the longest name that begins at the token.
NamedPlace find_place_at(const Tokens& tokens, std::size_t first);

}  // namespace calculator
