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

std::unexpected<ExtractError> ocr_error(Silence silence) {
  return unfinished(silence, "OCR", kOcrFailed);
}

void tell_text(Channel& channel, Picture picture) {
  const auto text = recognise(std::move(picture));
  channel.send(text ? kText : kTextFailed, text ? *text : text.error());
}

Extraction<std::string> receive_text(Channel& channel) {
  auto message = channel.receive(kPatience);
  if (!message) return ocr_error(message.error());
  if (message->kind == kTextFailed) return ocr_error(message->text);
  std::string text = to_valid_utf8(std::move(message->text));
  cut_to(text, kLongestText);
  return text;
}

OcrStatus ocr_outcome(Extraction<std::string> text) {
  constexpr std::string_view kTarget = "semantic_index::extract";
  if (!text) return ocr::Failed{display_text(text.error())};
  if (trimmed(*text).empty()) {
    logging::debug(kTarget, "OCR found no text");
    return ocr::Empty{};
  }
  logging::debug(kTarget, "OCR extracted text",
                 {{"engine", "windows-media-ocr"}, {"chars", text->size()}});
  return ocr::Found{*std::move(text)};
}

}  // namespace docminer
