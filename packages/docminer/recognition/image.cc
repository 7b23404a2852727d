/*
 * Reads the text of a picture file in a separate process, so that a file that crashes the decoder
 * doesn't take the caller along. The two sides must agree on the messages: serve_image sends an
 * empty one for a fit picture or else the reason against it, then the number of pages, then a text
 * or error for each page. extract_image receives them in that order and turns what comes, or the
 * lack of it, into a status.
 */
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

constexpr std::string_view kTarget = "semantic_index::extract";

std::unexpected<ExtractError> unreadable(const std::filesystem::path& path, std::uint32_t code) {
  return failed(Kind::Media, fmt::format("Failed to read image {} for OCR: {}", to_valid_utf8(path),
                                         platform::with_os_error({code})));
}

// A page that can't be decoded still gives a message, so the receiver's count of pages stays
// right.
Message text_on(Picture page) {
  if (!page) return ocr_error("The image cannot be decoded.");
  return recognised_text(std::move(page));
}

/// Says first why the picture isn't worth the work, by its size, or nothing; only then it is read.
/// Says how many pages there are when the first is read, and then the text on each. An error may
/// come at any time.
Message serve_image(const OcrImageRequest& request, Channel& channel) {
  const auto& [path, options] = request;
  const auto file = open_input(path, options.allow_cloud_download);
  if (!file) {
    const bool elsewhere = file.error().code == platform::kCloudFileAccessDenied;
    // A cloud file that may not be fetched is an error even when undecodable files are to be
    // skipped.
    if (elsewhere || !options.skip_undecodable) return unreadable(path, file.error().code);
    return std::string(name(Eligibility::Undecodable));
  }
  const auto size = read_size(platform::path_of(*file));
  const Eligibility fitness = size ? eligibility(*size) : Eligibility::Undecodable;
  // Where undecodable pictures aren't to be skipped, one goes on to be read all the same; if that
  // fails, the caller gets an error instead of an empty result.
  const bool is_fit = fitness == Eligibility::Eligible ||
                      (fitness == Eligibility::Undecodable && !options.skip_undecodable);
  if (!is_fit) return std::string(name(fitness));
  if (platform::file_size(*file) > kLargestForOcr) {
    return failed(Kind::UnsupportedMedia,
                  fmt::format("image {} is over the {}-byte size cap for OCR", to_valid_utf8(path),
                              kLargestForOcr));
  }
  // Sent before the pixels are decoded: a crash from here on is a failure of the recognition,
  // while one before it can count as undecodable.
  channel.send("");
  const std::filesystem::path same_file = platform::path_of(*file);
  Picture picture = read_picture(same_file);
  const int page_count = count_pages(same_file);
  channel.send(std::to_string(page_count));
  // Sends all texts but the last, which is returned and sent by extract_image's lambda: of three
  // pages, two go out here. A page is read after the text before it is sent, so a crash on it
  // loses no earlier text.
  for (int page = 1; page < page_count; ++page) {
    channel.send(text_on(std::move(picture)));
    picture = read_picture(same_file, page);
  }
  return text_on(std::move(picture));
}

/// The first message of the process that reads the picture.
Message receive_fitness(SeparateProcess& process, const OcrImageRequest& request) {
  auto unfit = process.receive(request.path);
  // Tested before skip_undecodable, as slowness doesn't show that the file can't be decoded.
  if (!unfit && unfit.error() == Silence::TookTooLong) {
    return unreadable(request.path, platform::kTimeout);
  }
  if (!unfit && request.options.skip_undecodable) {
    return std::string(name(Eligibility::Undecodable));
  }
  return ocr_step(std::move(unfit));
}

/// The text of all pages that can be read in the time for one picture. Where that is none, the
/// error of the first.
Message receive_text(SeparateProcess& process, const std::filesystem::path& path, int page_count) {
  // Taken once the page count has come, so decoding the first page isn't charged to the time for
  // the texts.
  const auto before = process.used();
  Message text = ocr_step(process.receive(path));
  int read = text ? 1 : 0;
  for (int page = 1; page < page_count && !process.has_ended(); ++page) {
    // The pages share one allowance: what earlier ones used is taken off the wait for this one.
    Message next = ocr_step(process.receive(path, kLongestStep - (process.used() - before)));
    if (!next) continue;
    ++read;
    // The first text replaces an error or an empty text; later ones follow on a new line. An
    // error, then "b" and "c" give "b\nc".
    text = text && !text->empty() ? *text + '\n' + *next : std::move(next);
  }
  if (text && read < page_count) {
    logging::warn(kTarget, "left out pages of a picture that can't be read, or not in time",
                  {{"path", path}, {"pages", page_count}, {"pages_left_out", page_count - read}});
  }
  // The process cuts each page to this length, but joined pages can exceed it.
  if (text) cut_to(*text, kLongestText);
  return text;
}

}  // namespace

OcrStatus extract_image(const OcrImageRequest& request, bool ocr) {
  // Loads the engine here, before the process starts, so that the process has it from its
  // beginning. With `ocr` false it isn't loaded for this.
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
    logging::debug(kTarget, "skipping OCR: image is undecodable, too small, or over the pixel cap",
                   {{"path", path}, {"eligibility", logging::Shown(*unfit)}});
    // An unfit picture counts as one without text, not as a failure.
    return ocr::Empty{};
  }
  const Message page_count = ocr_step(process->receive(path));
  if (!page_count) return ocr_outcome(page_count);
  return ocr_outcome(receive_text(*process, path, std::stoi(*page_count)));
}

}  // namespace docminer
