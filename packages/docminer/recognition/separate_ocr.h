// Recognising text in a process of its own.
#pragma once

#include "docminer/isolation/separate_process.h"
#include "docminer/protocol/response.h"
#include "docminer/recognition/picture.h"

namespace docminer {

/// Larger pictures aren't recognised, nor the pages of larger PDF files.
inline constexpr std::uint64_t kLargestForOcr = 512 << 20;

std::unexpected<ExtractError> ocr_error(std::string_view reason);

/// What that process tells as its last message: the text on the picture.
Message recognised_text(Picture picture);
/// A message of that process; where there is none, the error that the recognition failed with.
Message ocr_step(std::expected<Message, Silence> message);

/// What the recognition came to, also for the log.
OcrStatus ocr_outcome(Extraction<std::string> text);

}  // namespace docminer
