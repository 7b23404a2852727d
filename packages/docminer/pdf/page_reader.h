#pragma once

#include <expected>
#include <string>
#include <vector>

#include "docminer/pdf/letter.h"
#include "docminer/pdf/library.h"

namespace docminer {

/// The letters of a page, in the order in which they are drawn.
std::expected<std::vector<Letter>, std::string> read_letters(fz_context* context, pdf_page* page);

}  // namespace docminer
