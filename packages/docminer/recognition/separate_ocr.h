// Recognising text in a process of its own, which says first that it has the picture, then what is
// written on it.
#pragma once

#include <string>

#include "docminer/isolation/separate_process.h"
#include "docminer/protocol/response.h"
#include "docminer/recognition/picture.h"

namespace docminer {

/// Larger pictures aren't recognised, nor the pages of larger PDF files.
inline constexpr std::uint64_t kLargestForOcr = 512 << 20;

/// What that process says; `kFit` and `kUnfit` with the name of the picture's eligibility.
enum OcrMessage : std::uint32_t { kFit, kUnfit, kPictureReady, kPictureFailed, kText, kTextFailed };

/// In the process of its own, which has the picture: `kText` or `kTextFailed`.
void tell_text(Channel& channel, Picture picture);
/// Waits for that message.
Extraction<std::string> receive_text(Channel& channel);

std::unexpected<ExtractError> ocr_error(std::string_view reason);
std::unexpected<ExtractError> ocr_error(Silence silence);

/// What the recognition came to, also for the log.
OcrStatus ocr_outcome(Extraction<std::string> text);

}  // namespace docminer
