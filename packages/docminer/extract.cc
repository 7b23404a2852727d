/*
 * Passes a request to the overload of extract for its kind and gives back that overload's result.
 * PDF text is extracted first and then joined with what is recognised on the pages; pictures go
 * straight to the recognition. Documents are read in a separate process that runs serve_documents
 * and takes one path after another. It is kept for the next document only after it has answered.
 */
#include "docminer/extract.h"

#include <memory>

#include "base/utf8.h"
#include "docminer/documents/document.h"
#include "docminer/isolation/separate_process.h"
#include "docminer/pdf/pdf.h"
#include "docminer/pdf/pdf_page_ocr.h"
#include "docminer/recognition/image.h"
#include "docminer/recognition/separate_ocr.h"

namespace docminer {
namespace {

constexpr std::string_view kDocumentTask = "text extraction";

/// Answers each path with the document's text.
void serve_documents(Channel& channel) {
  // Ends when no further path can be received, and with it the work of the process.
  while (const auto path = channel.receive()) {
    // An error is sent back like a text, so a document that can't be read doesn't end the process.
    Message text = extract_document(path->value());
    if (text) cut_to(*text, kLongestText);
    channel.send(text);
  }
}

Extraction<Extracted> extract(const DocumentRequest& request, bool) {
  const std::filesystem::path& path = request.path;
  // One process reads all documents until one is too much for it: most are small, and read in less
  // time than a process takes to start.
  static std::unique_ptr<SeparateProcess> idle;
  // Taken out of idle first: on the early returns below the process is dropped with this pointer,
  // and the next document starts a new one.
  std::unique_ptr<SeparateProcess> reader = std::move(idle);
  // A kept process may have ended since its last answer. Then sending fails, and a new one gets
  // the path.
  if (!reader || !reader->send(path.native())) {
    auto process = SeparateProcess::start(Urgency::Background, serve_documents);
    if (!process) return broken_off(kDocumentTask, platform::with_os_error(process.error()));
    reader = std::make_unique<SeparateProcess>(*std::move(process));
    reader->send(path.native());
  }
  auto text = reader->receive(path);
  if (!text && text.error() == Silence::Ended) return broken_off(kDocumentTask);
  if (!text) return unreadable(path, platform::with_os_error({platform::kTimeout}));
  // Before the document's own error is passed on by TRY: a process that reported one is still
  // usable.
  idle = std::move(reader);
  return DocumentText{TRY(*std::move(text))};
}

Extraction<Extracted> extract(const PdfRequest& request, bool ocr) {
  const Urgency urgency = request.options.interactive ? Urgency::Interactive : Urgency::Background;
  const PdfText text = TRY(extract_pdf_text(request.path, urgency));
  PdfPageOcr page_ocr(request.path, urgency);
  return join_pages(request.path, text, request.options, ocr ? &page_ocr : nullptr);
}

Extraction<Extracted> extract(const OcrImageRequest& request, bool ocr) {
  return extract_image(request, ocr);
}

}  // namespace

Extraction<Extracted> extract(const Request& request, bool ocr) {
  return std::visit([&](const auto& request) { return extract(request, ocr); }, request);
}

Extraction<Extracted> unfinished(const Request& request, std::string_view reason) {
  // For a picture the break-off becomes an OCR status, as extract_image gives it, while the other
  // kinds get an error.
  if (std::holds_alternative<OcrImageRequest>(request)) {
    return ocr_outcome(broken_off("OCR", reason));
  }
  const bool is_pdf = std::holds_alternative<PdfRequest>(request);
  return broken_off(is_pdf ? "PDF extraction" : kDocumentTask, reason);
}

}  // namespace docminer
