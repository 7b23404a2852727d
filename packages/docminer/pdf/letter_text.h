#pragma once

#include <string>

#include "docminer/pdf/library.h"

namespace docminer {

/// What a sign of a font stands for.
std::u16string letter_text(const pdf_font_desc& font, int sign);

/// A text that the library gives.
std::u16string utf16(const char* text);

}  // namespace docminer
