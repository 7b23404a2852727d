// Recognising text in a process of its own, which says first that it has the picture, then what is
// written on it.
#pragma once

#include <filesystem>
#include <string>

#include "isolation/separate_process.h"
#include "protocol/request.h"
#include "protocol/response.h"
#include "recognition/picture.h"

namespace docminer {

/// What both sides tell each other of a picture.
enum OcrMessage : std::uint32_t { kPictureFailed, kPictureReady, kText, kTextFailed };

/// In the process of its own, which has the picture: `kText` or `kTextFailed`.
void tell_text(Channel& channel, Picture picture);
/// Waits for that message.
Extraction<std::string> receive_text(Channel& channel);

/// The error of a step that the other process didn't finish: `failure` where it took too long,
/// "`task` task failed to join" where it crashed.
std::unexpected<ExtractError> unfinished(Silence silence, std::string_view task,
                                         std::string_view failure);

/// Looks at no more than the size, where the file's format allows.
Eligibility look_at_image(const std::filesystem::path& path, const OcrOptions& options);
Extraction<std::string> recognise_image(const std::filesystem::path& path,
                                        const OcrOptions& options);

/// What the recognition came to, also for the log.
OcrStatus ocr_outcome(Extraction<std::string> text);

}  // namespace docminer
