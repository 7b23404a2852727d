#include "docminer/pdf/pdf_page_ocr.h"

#include <fmt/format.h>

#include "base/utf8.h"
#include "docminer/input_file.h"
#include "docminer/pdf/pdf_file.h"
#include "docminer/recognition/engine.h"
#include "docminer/recognition/separate_ocr.h"
#include "log/event.h"

namespace docminer {
namespace {

using Kind = ExtractError::Kind;

/// What the process that holds the file says, beside `OcrMessage`.
enum PageMessage : std::uint32_t { kOpened = 100, kNotOpened };

/// Answers each message, whose kind is the number of a page.
void serve_pages(const platform::Descriptor& file, Channel& channel) {
  auto pdf = PdfFile::open(file);
  if (!pdf) {
    channel.send(kNotOpened, pdf.error());
    return;
  }
  channel.send(kOpened);
  while (const auto page = channel.receive()) {
    auto picture = pdf->render(page->kind);
    if (!picture) {
      channel.send(kPictureFailed, picture.error());
    } else if (const auto fitness = eligibility(size_of(*picture));
               fitness != Eligibility::Eligible) {
      channel.send(kUnfit, name(fitness));
    } else {
      channel.send(kPictureReady);
      tell_text(channel, *std::move(picture));
    }
  }
}

}  // namespace

bool PdfPageOcr::available() { return ocr_available(); }

Extraction<void> PdfPageOcr::open() {
  const auto file = open_input(path_);
  if (!file) {
    return failed(Kind::Media,
                  fmt::format("Failed to read PDF {} for rendering: {}", to_valid_utf8(path_),
                              platform::with_os_error(file.error())));
  }
  if (platform::file_size(*file) > kLargestForOcr) {
    return failed(Kind::UnsupportedMedia,
                  fmt::format("PDF {} is over the {}-byte size cap for rendering",
                              to_valid_utf8(path_), kLargestForOcr));
  }
  auto process =
      SeparateProcess::start(urgency_, [&](Channel& channel) { serve_pages(*file, channel); });
  if (!process) {
    return failed(Kind::Media, fmt::format("PDF open task failed to join: {}",
                                           platform::with_os_error(process.error())));
  }
  constexpr std::string_view kFailure =
      "PDF could not be opened for rendering (corrupt or encrypted)";
  const auto opened = process->channel.receive(kPatience);
  if (!opened) return unfinished(opened.error(), "PDF open", kFailure);
  if (opened->kind == kNotOpened) {
    return failed(Kind::Media, fmt::format("{}: {}", kFailure, opened->text));
  }
  process_.emplace(*std::move(process));
  return {};
}

Extraction<OcrStatus> PdfPageOcr::recognise(std::uint32_t page) {
  if (!process_) TRY(open());  // it ended with the page before
  Channel& channel = process_->channel;
  channel.send(page);
  constexpr std::string_view kFailure = "Windows PDF render failed";
  const auto picture = channel.receive(kPatience);
  if (!picture) {
    process_.reset();
    return unfinished(picture.error(), "PDF render", kFailure);
  }
  if (picture->kind == kPictureFailed) {
    return failed(Kind::Media, fmt::format("{}: {}", kFailure, picture->text));
  }
  if (picture->kind == kUnfit) {
    logging::debug("semantic_index::extract",
                   "skipping OCR of rendered page: undecodable, too small, or over the pixel cap",
                   {{"path", path_}, {"eligibility", logging::Shown(picture->text)}});
    return ocr::Empty{};
  }
  auto text = receive_text(channel);
  // The pause before the next page counts this one.
  process_->charge();
  if (!text) process_.reset();  // it may still be busy with the page
  return ocr_outcome(std::move(text));
}

}  // namespace docminer
