/*
 * Decides whether a picture is worth recognising, has that done, and turns the outcome into a
 * status. The cheap checks come first: without OCR the answer is Unavailable, and a picture that
 * is ruled out after a look at it is Empty, which isn't a failure.
 */
#include "extraction/image.h"

#include "base/utf8.h"
#include "log/event.h"
#include "protocol/response.h"
#include "recognition/engine.h"
#include "recognition/separate_ocr.h"

namespace docminer {

// The option matters for undecodable pictures alone; a wrong size rules a picture out either way.
bool is_worth_ocr(Eligibility eligibility, bool skip_undecodable) {
  return eligibility == Eligibility::Eligible ||
         (eligibility == Eligibility::Undecodable && !skip_undecodable);
}

OcrStatus extract_image(const OcrImageRequest& request, bool ocr) {
  if (!ocr || !ocr_available()) return ocr::Unavailable{};
  const Eligibility eligibility = look_at_image(request.path, request.options);
  if (!is_worth_ocr(eligibility, request.options.skip_undecodable)) {
    logging::debug(
        "semantic_index::extract",
        "skipping OCR: image is undecodable, too small, or over the pixel cap",
        {{"path", request.path}, {"eligibility", logging::Shown(std::string(name(eligibility)))}});
    return ocr::Empty{};
  }
  OcrStatus status = ocr_outcome(recognise_image(request.path, request.options));
  // Other outcomes have no text to shorten.
  if (auto* found = std::get_if<ocr::Found>(&status)) cut_to(found->text, kLongestText);
  return status;
}

}  // namespace docminer
