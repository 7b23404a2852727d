#pragma once

#include "docminer/protocol/request.h"
#include "docminer/protocol/response.h"

namespace docminer {

/// Without `ocr` no text is recognised in pictures.
Extraction<Extracted> extract(const Request& request, bool ocr);

/// The answer to a request whose work broke off, as no thread or no memory was left.
Extraction<Extracted> unfinished(const Request& request, std::string_view reason);

}  // namespace docminer
