#pragma once

#include "docminer/protocol/request.h"
#include "docminer/protocol/response.h"

namespace docminer {

/// Without `ocr` no text is recognised in pictures.
Extraction<Extracted> extract(const Request& request, bool ocr);

}  // namespace docminer
