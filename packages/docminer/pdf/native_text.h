#pragma once

#include <cstdint>
#include <expected>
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
};

/// The text that a PDF file holds as text. The error says in words what is wrong with the file.
std::expected<PdfText, std::string> extract_pdf_text(const std::filesystem::path& path,
                                                     Urgency urgency);

}  // namespace docminer
