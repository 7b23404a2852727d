#pragma once

#include <vector>

namespace docminer {

struct Letter {
  char32_t character;
  float place;  // along the line
  float width;
};

/// Hebrew and Arabic are mostly drawn from left to right, each word from its last letter on. Puts
/// what was drawn so into the order in which people read it.
void put_in_reading_order(std::vector<Letter>& line);

}  // namespace docminer
