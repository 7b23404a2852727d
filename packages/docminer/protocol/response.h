// The answer to a request.
#pragma once

#include <chrono>
#include <expected>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace docminer {

/// No answer holds more text than this, in bytes.
inline constexpr std::size_t kLongestText = 16 << 20;

namespace ocr {
struct Found {
  std::string text;
};
struct Empty {};
struct Unavailable {};
struct Failed {
  std::string message;
};
}  // namespace ocr
using OcrStatus = std::variant<ocr::Found, ocr::Empty, ocr::Unavailable, ocr::Failed>;

struct PdfContent {
  std::string text;
  std::vector<std::pair<std::string_view, std::string>> hints;
  bool ocr_incomplete = false;
  std::vector<std::string> ocr_errors;
};
struct DocumentText {
  std::string text;
};
using Extracted = std::variant<OcrStatus, PdfContent, DocumentText>;

struct ExtractError {
  enum class Kind { UnsupportedMedia, InvalidInput, Media };
  Kind kind;
  std::string message;
};
template <class T>
using Extraction = std::expected<T, ExtractError>;

inline std::unexpected<ExtractError> failed(ExtractError::Kind kind, std::string message) {
  return std::unexpected(ExtractError{kind, std::move(message)});
}

/// "Media processing error: ...", for logs and where an error becomes part of an answer.
std::string display_text(const ExtractError& error);

/// Compact JSON; `result`'s texts are valid UTF-8.
std::string encode_response(const Extraction<Extracted>& result, std::chrono::nanoseconds cpu_time);

}  // namespace docminer
