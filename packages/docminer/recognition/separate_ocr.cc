#include "recognition/separate_ocr.h"

#include <fmt/format.h>

#include "base/trimmed.h"
#include "base/utf8.h"
#include "files/input_file.h"
#include "log/event.h"
#include "recognition/engine.h"

namespace docminer {
namespace {

using Kind = ExtractError::Kind;

constexpr std::string_view kOcrFailed = "Windows OCR failed";

std::unexpected<ExtractError> ocr_error(std::string_view reason) {
  return failed(Kind::Media, fmt::format("{}: {}", kOcrFailed, reason));
}
std::unexpected<ExtractError> ocr_error(Silence silence) {
  return unfinished(silence, "OCR", kOcrFailed);
}

Urgency urgency_of(const OcrOptions& options) {
  return options.background ? Urgency::Background : Urgency::Interactive;
}

}  // namespace

std::unexpected<ExtractError> unfinished(Silence silence, std::string_view task,
                                         std::string_view failure) {
  if (silence == Silence::Ended) {
    return failed(Kind::Media,
                  fmt::format("{} task failed to join: the process that did it crashed", task));
  }
  const std::string reason = platform::with_result_code(
      fmt::format("WinRT operation did not complete within {}s; cancelled", kLongestStep.count()),
      platform::Error{platform::kTimeout}.result_code());
  return failed(Kind::Media, fmt::format("{}: {}", failure, reason));
}

void tell_text(Channel& channel, Picture picture) {
  const auto text = recognise(std::move(picture));
  channel.send(text ? kText : kTextFailed, text ? *text : text.error());
}

Extraction<std::string> receive_text(Channel& channel) {
  auto message = channel.receive(kPatience);
  if (!message) return ocr_error(message.error());
  if (message->kind == kTextFailed) return ocr_error(message->text);
  return to_valid_utf8(std::move(message->text));
}

Eligibility look_at_image(const std::filesystem::path& path, const OcrOptions& options) {
  const auto file = open_input(path, options.allow_cloud_download);
  if (!file) {
    // The recognition will fail, and say that the file is elsewhere.
    const bool elsewhere = file.error().code == platform::kCloudFileAccessDenied;
    return elsewhere ? Eligibility::Eligible : Eligibility::Undecodable;
  }
  auto process = SeparateProcess::start(urgency_of(options), [&](Channel& channel) {
    const auto size = read_size(platform::path_of(*file));
    channel.send(static_cast<std::uint32_t>(size ? eligibility(*size) : Eligibility::Undecodable));
  });
  if (!process) return Eligibility::Undecodable;
  const auto answer = process->channel.receive(kPatience);
  return answer ? static_cast<Eligibility>(answer->kind) : Eligibility::Undecodable;
}

Extraction<std::string> recognise_image(const std::filesystem::path& path,
                                        const OcrOptions& options) {
  const auto file = open_input(path, options.allow_cloud_download);
  if (!file) {
    return failed(Kind::Media,
                  fmt::format("Failed to read image {} for OCR: {}", to_valid_utf8(path),
                              platform::with_os_error(file.error())));
  }
  if (platform::file_size(*file) > kLargestForOcr) {
    return failed(Kind::UnsupportedMedia,
                  fmt::format("image {} is over the {}-byte size cap for OCR", to_valid_utf8(path),
                              kLargestForOcr));
  }
  auto process = SeparateProcess::start(urgency_of(options), [&](Channel& channel) {
    Picture picture = read_picture(platform::path_of(*file));
    channel.send(picture ? kPictureReady : kPictureFailed);
    if (picture) tell_text(channel, std::move(picture));
  });
  if (!process) return ocr_error(platform::with_os_error(process.error()));
  const auto picture = process->channel.receive(kPatience);
  if (!picture) return ocr_error(picture.error());
  if (picture->kind == kPictureFailed) return ocr_error("The image cannot be decoded.");
  return receive_text(process->channel);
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
