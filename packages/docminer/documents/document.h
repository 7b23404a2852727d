#pragma once

#include <filesystem>

#include "docminer/protocol/response.h"

namespace docminer {

/// The text of a document, whose name's extension tells the format. Others are read as plain text.
Extraction<std::string> extract_document(const std::filesystem::path& path);

/// The error of a document that can't be read.
std::unexpected<ExtractError> unreadable(const std::filesystem::path& path,
                                         std::string_view reason);

}  // namespace docminer
