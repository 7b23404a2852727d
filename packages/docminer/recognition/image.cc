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

std::unexpected<ExtractError> unreadable(const std::filesystem::path& path, std::uint32_t code) {
  return failed(Kind::Media, fmt::format("Failed to read image {} for OCR: {}", to_valid_utf8(path),
                                         platform::with_os_error({code})));
}

/// Says first why the picture isn't worth the work, by its size, or nothing; only then it is read.
/// Says nothing again when that is done. The text on it comes last, an error at any time.
Message serve_image(const OcrImageRequest& request, Channel& channel) {
  const auto& [path, options] = request;
  const auto file = open_input(path, options.allow_cloud_download);
  if (!file) {
    const bool elsewhere = file.error().code == platform::kCloudFileAccessDenied;
    if (elsewhere || !options.skip_undecodable) return unreadable(path, file.error().code);
    return std::string(name(Eligibility::Undecodable));
  }
  const auto size = read_size(platform::path_of(*file));
  const Eligibility fitness = size ? eligibility(*size) : Eligibility::Undecodable;
  const bool is_fit = fitness == Eligibility::Eligible ||
                      (fitness == Eligibility::Undecodable && !options.skip_undecodable);
  if (!is_fit) return std::string(name(fitness));
  if (platform::file_size(*file) > kLargestForOcr) {
    return failed(Kind::UnsupportedMedia,
                  fmt::format("image {} is over the {}-byte size cap for OCR", to_valid_utf8(path),
                              kLargestForOcr));
  }
  channel.send("");
  Picture picture = read_picture(platform::path_of(*file));
  if (!picture) return ocr_error("The image cannot be decoded.");
  channel.send("");
  return recognised_text(std::move(picture));
}

/// The first message of the process that reads the picture.
Message receive_fitness(SeparateProcess& process, const OcrImageRequest& request) {
  auto unfit = process.receive(request.path);
  if (!unfit && unfit.error() == Silence::TookTooLong) {
    return unreadable(request.path, platform::kTimeout);
  }
  if (!unfit && request.options.skip_undecodable) {
    return std::string(name(Eligibility::Undecodable));
  }
  return ocr_step(std::move(unfit));
}

}  // namespace

OcrStatus extract_image(const OcrImageRequest& request, bool ocr) {
  if (!ocr || !ocr_available()) return ocr::Unavailable{};
  const std::filesystem::path& path = request.path;
  auto process = SeparateProcess::start(
      request.options.background ? Urgency::Background : Urgency::Interactive,
      [&](Channel& channel) { channel.send(serve_image(request, channel)); });
  if (!process) {
    return ocr_outcome(broken_off("OCR", platform::with_os_error(process.error())));
  }
  const Message unfit = receive_fitness(*process, request);
  if (!unfit) return ocr_outcome(unfit);
  if (!unfit->empty()) {
    logging::debug("semantic_index::extract",
                   "skipping OCR: image is undecodable, too small, or over the pixel cap",
                   {{"path", path}, {"eligibility", logging::Shown(*unfit)}});
    return ocr::Empty{};
  }
  if (const Message read = ocr_step(process->receive(path)); !read) return ocr_outcome(read);
  return ocr_outcome(ocr_step(process->receive(path)));
}

}  // namespace docminer
