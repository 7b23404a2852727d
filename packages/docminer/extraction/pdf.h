#pragma once

#include <filesystem>

#include "extraction/page_ocr.h"
#include "pdf/native_text.h"
#include "protocol/request.h"

namespace docminer {

/// What a failure of the text extraction is to the launcher.
ExtractError pdf_error(const std::string& message);

/// The pages' own texts, each followed by what is recognised on it where that is worth the work.
/// Without `ocr` nothing is.
Extraction<PdfContent> join_pages(const std::filesystem::path& path, const PdfText& text,
                                  const PdfOptions& options, PageOcr* ocr);

}  // namespace docminer
