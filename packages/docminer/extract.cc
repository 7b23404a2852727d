#include "docminer/extract.h"

#include <exception>

#include <fmt/format.h>

#include "base/utf8.h"
#include "docminer/documents/document.h"
#include "docminer/isolation/background.h"
#include "docminer/pdf/pdf.h"
#include "docminer/pdf/pdf_page_ocr.h"
#include "docminer/protocol/response.h"
#include "docminer/recognition/image.h"

namespace docminer {
namespace {

Extraction<Extracted> extract(const DocumentRequest& request, bool) {
  try {
    std::string text = TRY(in_background([&] { return extract_document(request.path); }));
    cut_to(text, kLongestText);
    return DocumentText{std::move(text)};
  } catch (const std::exception& error) {  // the memory is used up
    return failed(ExtractError::Kind::Media,
                  fmt::format("text extraction task failed to join: {}", error.what()));
  }
}

Extraction<Extracted> extract(const PdfRequest& request, bool ocr) {
  const Urgency urgency = request.options.interactive ? Urgency::Interactive : Urgency::Background;
  const auto text = extract_pdf_text(request.path, urgency);
  if (!text) return std::unexpected(pdf_error(text.error()));
  PdfPageOcr page_ocr(request.path, urgency);
  return join_pages(request.path, *text, request.options, ocr ? &page_ocr : nullptr);
}

Extraction<Extracted> extract(const OcrImageRequest& request, bool ocr) {
  return extract_image(request, ocr);
}

}  // namespace

Extraction<Extracted> extract(const Request& request, bool ocr) {
  return std::visit([&](const auto& request) { return extract(request, ocr); }, request);
}

}  // namespace docminer
