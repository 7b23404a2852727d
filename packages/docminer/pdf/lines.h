#pragma once

#include <vector>

#include "docminer/pdf/letter.h"

namespace docminer {

/// Letters side by side, from left to right, with a blank between words. Behind the last there is
/// one only if the file has it.
using Line = std::vector<Letter>;

/// The lines in the order in which they are drawn: so columns and cells stay apart.
std::vector<Line> lines_of(std::vector<Letter> letters);

}  // namespace docminer
