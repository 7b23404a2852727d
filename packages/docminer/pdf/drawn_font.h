#pragma once

#include "docminer/pdf/library.h"

namespace docminer {

/// Loads the fonts whose letters are drawings (Type 3) without the drawings: of what the library
/// does for text, they take most of the time. Pages can't be drawn with them.
void load_drawn_fonts(fz_context* context, pdf_document* document, pdf_obj* resources);

/// How high the letters of a font are where its size is 1. That of drawings can be anything.
float size_of(const pdf_font_desc& font);

}  // namespace docminer
