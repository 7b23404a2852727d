/*
 * Turns the result of an extraction into the JSON answer, from the outside in: encode_response
 * calls json_of for the result, which visits the variant and goes on to the json_of for what it
 * holds. What carries data becomes an object with one member named for its kind; OCR states
 * without data become a bare string. An error's member name and its label for logs come from one
 * table.
 */
#include "docminer/protocol/response.h"

#include <fmt/format.h>
#include <nlohmann/json.hpp>

namespace docminer {
namespace {

using Json = nlohmann::ordered_json;  // members stay in their order
using Kind = ExtractError::Kind;

struct KindRow {
  Kind kind;
  std::string_view member;
  std::string_view label;
};
constexpr KindRow kKinds[] = {
    {Kind::UnsupportedMedia, "UnsupportedMedia", "Unsupported media"},
    {Kind::InvalidInput, "InvalidInput", "Invalid input"},
    {Kind::Media, "Media", "Media processing error"},
};
// The kind's value is the index, so the rows must stand in the order of the enum.
const KindRow& row(Kind kind) { return kKinds[static_cast<int>(kind)]; }

Json json_of(const ocr::Found& found) { return {{"Found", found.text}}; }
Json json_of(const ocr::Empty&) { return "Empty"; }
Json json_of(const ocr::Unavailable&) { return "Unavailable"; }
Json json_of(const ocr::Failed& failed) { return {{"Failed", failed.message}}; }

Json json_of(const OcrStatus& status) {
  return {{"Ocr", std::visit([](const auto& status) { return json_of(status); }, status)}};
}
Json json_of(const PdfContent& content) {
  // An object from the start, so that no hints give {} and not null.
  Json hints = Json::object();
  for (const auto& [name, value] : content.hints) hints[std::string(name)] = value;
  return {{"Pdf",
           {{"text", content.text},
            {"hints", hints},
            {"ocr_incomplete", content.ocr_incomplete},
            {"ocr_errors", content.ocr_errors}}}};
}
Json json_of(const DocumentText& document) { return {{"Document", document.text}}; }

Json json_of(const Extraction<Extracted>& result) {
  if (!result) {
    // For example {"Err":{"Media":"..."}}.
    return {{"Err", {{row(result.error().kind).member, result.error().message}}}};
  }
  return {{"Ok", std::visit([](const auto& content) { return json_of(content); }, *result)}};
}

}  // namespace

std::string display_text(const ExtractError& error) {
  return fmt::format("{}: {}", row(error.kind).label, error.message);
}

std::string encode_response(const Extraction<Extracted>& result,
                            std::chrono::nanoseconds cpu_time) {
  const Json response = {
      {"result", json_of(result)}, {"cpu_nanos", cpu_time.count()}, {"peak_footprint_bytes", 0}};
  // Bytes that aren't UTF-8 become U+FFFD; by default dump would throw.
  return response.dump(-1, ' ', false, Json::error_handler_t::replace);
}

}  // namespace docminer
