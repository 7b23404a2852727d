#include "docminer/recognition/image.h"

#include <fmt/format.h>

#include "base/utf8.h"
#include "docminer/input_file.h"
#include "docminer/recognition/engine.h"
#include "docminer/recognition/separate_ocr.h"
#include "log/event.h"

namespace docminer {
namespace {

using Kind = ExtractError::Kind;

/// Says first whether the picture is worth the work, by its size. Only then it is read.
void serve_image(const platform::Descriptor& file, bool skip_undecodable, Channel& channel) {
  const std::filesystem::path path = platform::path_of(file);
  const auto size = read_size(path);
  const Eligibility fitness = size ? eligibility(*size) : Eligibility::Undecodable;
  const bool is_fit = fitness == Eligibility::Eligible ||
                      (fitness == Eligibility::Undecodable && !skip_undecodable);
  channel.send(is_fit ? kFit : kUnfit, name(fitness));
  if (!is_fit) return;
  Picture picture = read_picture(path);
  channel.send(picture ? kPictureReady : kPictureFailed);
  if (picture) tell_text(channel, std::move(picture));
}

}  // namespace

OcrStatus extract_image(const OcrImageRequest& request, bool ocr) {
  if (!ocr || !ocr_available()) return ocr::Unavailable{};
  const auto& [path, options] = request;
  const auto skip = [&](std::string_view fitness) {
    logging::debug("semantic_index::extract",
                   "skipping OCR: image is undecodable, too small, or over the pixel cap",
                   {{"path", path}, {"eligibility", logging::Shown(std::string(fitness))}});
    return ocr::Empty{};
  };

  const auto file = open_input(path, options.allow_cloud_download);
  if (!file) {
    const bool elsewhere = file.error().code == platform::kCloudFileAccessDenied;
    if (options.skip_undecodable && !elsewhere) return skip(name(Eligibility::Undecodable));
    return ocr_outcome(
        failed(Kind::Media, fmt::format("Failed to read image {} for OCR: {}", to_valid_utf8(path),
                                        platform::with_os_error(file.error()))));
  }
  auto process = SeparateProcess::start(
      options.background ? Urgency::Background : Urgency::Interactive,
      [&](Channel& channel) { serve_image(*file, options.skip_undecodable, channel); });
  if (!process) return ocr_outcome(ocr_error(platform::with_os_error(process.error())));

  const auto fitness = process->channel.receive(kPatience);
  if (fitness && fitness->kind == kUnfit) return skip(fitness->text);
  if (!fitness && options.skip_undecodable) return skip(name(Eligibility::Undecodable));
  if (platform::file_size(*file) > kLargestForOcr) {
    return ocr_outcome(
        failed(Kind::UnsupportedMedia, fmt::format("image {} is over the {}-byte size cap for OCR",
                                                   to_valid_utf8(path), kLargestForOcr)));
  }
  const auto picture = process->channel.receive(kPatience);
  if (!picture) return ocr_outcome(ocr_error(picture.error()));
  if (picture->kind == kPictureFailed) {
    return ocr_outcome(ocr_error("The image cannot be decoded."));
  }
  return ocr_outcome(receive_text(process->channel));
}

}  // namespace docminer
