#pragma once

#include <vector>

#include "docminer/pdf/letter.h"

namespace docminer {

/// Joins accents, vowel signs and the like, which are drawn for themselves, to their letters.
std::vector<Letter> with_accents(std::vector<Letter> drawn);

}  // namespace docminer
