#pragma once

#include "protocol/request.h"
#include "protocol/response.h"

namespace docminer {

/// Without `ocr` no text is recognised in pictures.
Extraction<Extracted> extract(const Request& request, bool ocr);

}  // namespace docminer
