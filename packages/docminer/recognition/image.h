/*
 * Extracts the text of a picture file by OCR.
 */
#pragma once

#include "docminer/protocol/request.h"
#include "docminer/protocol/response.h"

namespace docminer {

// Unavailable where `ocr` is false or no engine can be loaded.
OcrStatus extract_image(const OcrImageRequest& request, bool ocr);

}  // namespace docminer
