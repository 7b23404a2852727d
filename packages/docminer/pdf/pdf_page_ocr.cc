/*
 * Recognises the text of PDF pages in a separate process, so that a file that crashes the library
 * doesn't take the caller with it. PdfPageOcr::open starts the process, in which serve_pages opens
 * the file and waits for page numbers; recognise sends one and reads the answers. Both sides must
 * keep to the same sequence of messages, in which an empty string says that opening or rendering
 * succeeded.
 */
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

constexpr std::string_view kNotOpened =
    "PDF could not be opened for rendering (corrupt or encrypted)";
constexpr std::string_view kNotDrawn = "Windows PDF render failed";

std::unexpected<ExtractError> error(std::string_view failure, std::string_view reason) {
  return failed(Kind::Media, fmt::format("{}: {}", failure, reason));
}

Extraction<PdfFile> open_pdf(const std::filesystem::path& path) {
  const std::string shown = to_valid_utf8(path);
  const auto file = open_input(path);
  if (!file) {
    return error(fmt::format("Failed to read PDF {} for rendering", shown),
                 platform::with_os_error(file.error()));
  }
  // Checked before the library reads the file. The kind matters: PageJoiner doesn't mark the
  // content as incomplete for UnsupportedMedia, as it does for Media.
  if (platform::file_size(*file) > kLargestForOcr) {
    return failed(
        Kind::UnsupportedMedia,
        fmt::format("PDF {} is over the {}-byte size cap for rendering", shown, kLargestForOcr));
  }
  auto pdf = PdfFile::open(*file);
  if (!pdf) return error(kNotOpened, pdf.error());
  return *std::move(pdf);
}

/// Says that the file is open. Then it is asked for pages by their numbers, and says of each why
/// it isn't fit to be recognised, or nothing and then the text.
void serve_pages(const std::filesystem::path& path, Channel& channel) {
  auto pdf = open_pdf(path);
  if (!pdf) {
    channel.send(std::unexpected(pdf.error()));
    return;
  }
  channel.send("");
  while (const auto page = channel.receive()) {
    auto picture = pdf->render(static_cast<std::uint32_t>(std::stoul(**page)));
    if (!picture) {
      channel.send(error(kNotDrawn, picture.error()));
    } else if (const auto fitness = eligibility(size_of(*picture));
               fitness != Eligibility::Eligible) {
      channel.send(std::string(name(fitness)));
    } else {
      // Sent before recognition starts, so that the caller can tell a failure to render from one
      // to recognise. One more message must follow, for which recognise waits.
      channel.send("");
      channel.send(recognised_text(*std::move(picture)));
    }
  }
}

}  // namespace

bool PdfPageOcr::available() { return ocr_available(); }

Extraction<void> PdfPageOcr::open() {
  // A living process serves the next page too. Once it has ended, a new one is started, so a page
  // that crashed it doesn't cost the later ones.
  if (process_ && !process_->has_ended()) return {};
  process_.reset();
  auto process =
      SeparateProcess::start(urgency_, [&](Channel& channel) { serve_pages(path_, channel); });
  if (!process) return broken_off("PDF open", platform::with_os_error(process.error()));
  process_.emplace(*std::move(process));
  TRY(finished(process_->receive(path_), "PDF open", kNotOpened));
  return {};
}

// Needs a successful open first, since process_ holds nothing before it.
Extraction<OcrStatus> PdfPageOcr::recognise(std::uint32_t page) {
  process_->send(std::to_string(page));
  const std::string unfit = TRY(finished(process_->receive(path_), "PDF render", kNotDrawn));
  if (!unfit.empty()) {
    logging::debug("semantic_index::extract",
                   "skipping OCR of rendered page: undecodable, too small, or over the pixel cap",
                   {{"path", path_}, {"eligibility", logging::Shown(unfit)}});
    // An unfit page is a result without text, not an error.
    return ocr::Empty{};
  }
  return ocr_outcome(ocr_step(process_->receive(path_)));
}

}  // namespace docminer
