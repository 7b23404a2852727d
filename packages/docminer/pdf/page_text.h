#pragma once

#include <string>
#include <vector>

#include "docminer/pdf/letter.h"

namespace docminer {

/// The text of a page: lines, and an empty one between paragraphs.
std::string text_of(std::vector<Letter> letters);

}  // namespace docminer
