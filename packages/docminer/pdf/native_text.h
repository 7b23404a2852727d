#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "docminer/isolation/separate_process.h"

namespace docminer {

struct PdfPageText {
  std::string text;
  bool needs_ocr;
};

struct PdfText {
  std::uint32_t page_count = 0;    // as the file says; there may be fewer `pages`
  std::vector<PdfPageText> pages;  // from the first on
  bool broke_off = false;          // the others can't be read
};

/// What is wrong with a PDF file, as the launcher is told.
ExtractError pdf_error(const std::string& message);

/// The text that a PDF file holds as text.
Extraction<PdfText> extract_pdf_text(const std::filesystem::path& path, Urgency urgency);

}  // namespace docminer
