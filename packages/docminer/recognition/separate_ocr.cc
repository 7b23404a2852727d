/*
 * Holds the steps of OCR on both sides of the process boundary. The separate process makes its
 * text or error with recognised_text; the caller passes what it receives through ocr_step, and the
 * final result through ocr_outcome to get a status.
 */
#include "docminer/recognition/separate_ocr.h"

#include <fmt/format.h>

#include "base/trimmed.h"
#include "base/utf8.h"
#include "docminer/recognition/engine.h"
#include "log/event.h"

namespace docminer {
namespace {

constexpr std::string_view kOcrFailed = "Windows OCR failed";

}  // namespace

std::unexpected<ExtractError> ocr_error(std::string_view reason) {
  return failed(ExtractError::Kind::Media, fmt::format("{}: {}", kOcrFailed, reason));
}

Message recognised_text(Picture picture) {
  // Needs a loaded engine, which extract_image makes sure of before it starts the process.
  auto recognised = recognise(std::move(picture));
  if (!recognised) return ocr_error(recognised.error());
  std::string text = to_valid_utf8(*std::move(recognised));
  // Cut last, so that the limit holds for the repaired text.
  cut_to(text, kLongestText);
  return text;
}

Message ocr_step(std::expected<Message, Silence> message) {
  return finished(std::move(message), "OCR", kOcrFailed);
}

OcrStatus ocr_outcome(Extraction<std::string> text) {
  constexpr std::string_view kTarget = "semantic_index::extract";
  if (!text) return ocr::Failed{display_text(text.error())};
  // Trimmed only for this test; text that is found keeps its blanks.
  if (trimmed(*text).empty()) {
    logging::debug(kTarget, "OCR found no text");
    return ocr::Empty{};
  }
  logging::debug(kTarget, "OCR extracted text",
                 {{"engine", "windows-media-ocr"}, {"chars", text->size()}});
  return ocr::Found{*std::move(text)};
}

}  // namespace docminer
