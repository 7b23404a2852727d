#pragma once

#include <filesystem>

#include "docminer/isolation/cpu_budget.h"
#include "docminer/pdf/native_text.h"
#include "docminer/pdf/page_ocr.h"
#include "docminer/protocol/request.h"

namespace docminer {

/// The pages' own texts, each followed by what is recognised on it where that is worth the work.
/// Without `ocr` nothing is.
Extraction<PdfContent> join_pages(const std::filesystem::path& path, const PdfText& text,
                                  const PdfOptions& options, PageOcr* ocr,
                                  CpuBudget& budget = cpu_budget());

}  // namespace docminer
