#pragma once

#include "protocol/request.h"
#include "protocol/response.h"
#include "recognition/picture.h"

namespace docminer {

/// Whether a picture is given to the recognition after a look at it.
bool is_worth_ocr(Eligibility eligibility, bool skip_undecodable);

OcrStatus extract_image(const OcrImageRequest& request, bool ocr);

}  // namespace docminer
