// What the launcher asks for: one JSON object with one member, whose name is the kind of request.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string_view>
#include <variant>

#include "docminer/protocol/json_reader.h"

namespace docminer {

enum class OcrLevel { Fast, Accurate };

struct OcrOptions {
  OcrLevel level;
  bool background;
  bool allow_cloud_download;
  bool skip_undecodable;
};

struct Duration {
  std::uint64_t seconds;
  std::uint32_t nanoseconds;  // below 1,000,000,000
};

struct PdfOptions {
  bool ocr_only;
  std::uint32_t ocr_max_pages;
  std::optional<Duration> ocr_time_limit = std::nullopt;
  bool interactive;  // a person waits
};

struct OcrImageRequest {
  std::filesystem::path path;
  OcrOptions options;
};
struct PdfRequest {
  std::filesystem::path path;
  PdfOptions options;
};
struct DocumentRequest {
  std::filesystem::path path;
};
using Request = std::variant<OcrImageRequest, PdfRequest, DocumentRequest>;

Decoded<Request> decode_request(std::string_view payload);

}  // namespace docminer
