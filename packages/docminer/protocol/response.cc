#include "docminer/protocol/response.h"

#include <fmt/format.h>

namespace docminer {
namespace {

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
const KindRow& row(Kind kind) { return kKinds[static_cast<int>(kind)]; }

void write_escaped(std::string& json, char character) {
  constexpr std::string_view kSpecial = "\"\\\b\f\n\r\t", kLetters = "\"\\bfnrt";
  if (const auto at = kSpecial.find(character); at != std::string_view::npos) {
    json += '\\';
    json += kLetters[at];
  } else {
    fmt::format_to(std::back_inserter(json), "\\u{:04x}", character);
  }
}

void write(std::string& json, std::string_view text) {
  json += '"';
  std::size_t start = 0;
  for (std::size_t at = 0; at < text.size(); ++at) {
    if (const char c = text[at]; static_cast<unsigned char>(c) >= 0x20 && c != '"' && c != '\\') {
      continue;
    }
    json += text.substr(start, at - start);
    write_escaped(json, text[at]);
    start = at + 1;
  }
  json += text.substr(start);
  json += '"';
}

/// {"name": and the value, written by the function
template <class Value>
void write_tagged(std::string& json, std::string_view name, Value value) {
  fmt::format_to(std::back_inserter(json), "{{\"{}\":", name);
  value();
  json += '}';
}

void write(std::string& json, const OcrStatus& status) {
  const auto tagged = [&](std::string_view name, const std::string& text) {
    write_tagged(json, name, [&] { write(json, text); });
  };
  if (const auto* found = std::get_if<ocr::Found>(&status)) return tagged("Found", found->text);
  if (const auto* failed = std::get_if<ocr::Failed>(&status))
    return tagged("Failed", failed->message);
  json += std::holds_alternative<ocr::Empty>(status) ? "\"Empty\"" : "\"Unavailable\"";
}

void write(std::string& json, const PdfContent& content) {
  json += "{\"text\":";
  write(json, content.text);
  json += ",\"hints\":{";
  std::string_view comma;
  for (const auto& [name, value] : content.hints) {
    json += std::exchange(comma, ",");
    write(json, name);
    json += ':';
    write(json, value);
  }
  json += "},\"ocr_incomplete\":";
  json += content.ocr_incomplete ? "true" : "false";
  json += ",\"ocr_errors\":[";
  comma = {};
  for (const std::string& error : content.ocr_errors) {
    json += std::exchange(comma, ",");
    write(json, error);
  }
  json += "]}";
}

void write(std::string& json, const DocumentText& document) { write(json, document.text); }

void write(std::string& json, const Extracted& extracted) {
  constexpr std::string_view kNames[] = {"Ocr", "Pdf", "Document"};
  write_tagged(json, kNames[extracted.index()],
               [&] { std::visit([&](const auto& content) { write(json, content); }, extracted); });
}

void write(std::string& json, const ExtractError& error) {
  write_tagged(json, row(error.kind).member, [&] { write(json, error.message); });
}

}  // namespace

std::string display_text(const ExtractError& error) {
  return fmt::format("{}: {}", row(error.kind).label, error.message);
}

std::string encode_response(const Extraction<Extracted>& result,
                            std::chrono::nanoseconds cpu_time) {
  std::string json = "{\"result\":";
  if (result) {
    write_tagged(json, "Ok", [&] { write(json, *result); });
  } else {
    write_tagged(json, "Err", [&] { write(json, result.error()); });
  }
  fmt::format_to(std::back_inserter(json), ",\"cpu_nanos\":{},\"peak_footprint_bytes\":0}}",
                 cpu_time.count());
  return json;
}

}  // namespace docminer
