#include "docminer/pdf/native_text.h"

#include <fmt/format.h>
#include <unicode/unistr.h>

#include "base/utf8.h"
#include "docminer/input_file.h"
#include "docminer/pdf/pdf_file.h"
#include "docminer/protocol/response.h"

namespace docminer {
namespace {

constexpr int kMostCrashes = 10;
/// Behind a page's text.
constexpr char kNeedsOcr = '?', kNeedsNone = '.';

std::string io_error(const platform::Error& error) {
  return fmt::format("IO error: {}", platform::with_os_error(error));
}

std::expected<PdfFile, std::string> open_pdf(const std::filesystem::path& path) {
  // Its text is worth fetching from a cloud; pictures of its pages aren't.
  const auto file = open_input(path, true);
  if (!file) return std::unexpected(io_error(file.error()));
  if (platform::file_size(*file) == 0) return std::unexpected("File is empty (0 bytes)");
  return PdfFile::open(*file);
}

/// Tells how many pages there are, then the text of each, and whether it needs OCR.
void tell_pages(const std::filesystem::path& path, std::uint32_t first, Channel& channel) {
  auto pdf = open_pdf(path);
  if (!pdf) {
    channel.send(std::unexpected(pdf_error(pdf.error())));
    return;
  }
  channel.send(std::to_string(pdf->page_count()));
  for (std::uint32_t number = first; number < pdf->page_count(); ++number) {
    const PdfPage page = pdf->read(number);
    std::string text = to_valid_utf8(page.text);
    text += needs_ocr(page.images, text) ? kNeedsOcr : kNeedsNone;
    if (!channel.send(std::move(text))) return;
  }
}

/// Starts a process that tells the pages which are still missing.
Extraction<SeparateProcess> start_reading(const std::filesystem::path& path, Urgency urgency,
                                          PdfText& text) {
  const auto error = [](const std::string& message) { return std::unexpected(pdf_error(message)); };
  auto process = SeparateProcess::start(urgency, [&](Channel& channel) {
    tell_pages(path, static_cast<std::uint32_t>(text.pages.size()), channel);
  });
  if (!process) return error(platform::with_os_error(process.error()));
  auto page_count = process->receive(path);
  if (!page_count) {
    return error(page_count.error() == Silence::Ended ? "Content extraction panicked"
                                                      : io_error({platform::kTimeout}));
  }
  text.page_count = static_cast<std::uint32_t>(std::stoul(TRY(*std::move(page_count))));
  return *std::move(process);
}

/// Adds pages until all are there, or enough text, or no more come.
std::expected<void, Silence> receive_pages(SeparateProcess& process,
                                           const std::filesystem::path& path, PdfText& text) {
  std::size_t size = 0;
  for (const PdfPageText& page : text.pages) size += page.text.size();
  while (text.pages.size() < text.page_count && size <= kLongestText) {
    std::string page = TRY(process.receive(path)).value();
    const bool needs_ocr = page.back() == kNeedsOcr;
    page.pop_back();
    size += page.size();
    text.pages.push_back({std::move(page), needs_ocr});
  }
  return {};
}

}  // namespace

ExtractError pdf_error(const std::string& message) {
  using Kind = ExtractError::Kind;
  std::string lower;
  icu::UnicodeString::fromUTF8(message).toLower().toUTF8String(lower);
  if (lower.find("encrypt") != std::string::npos || lower.find("password") != std::string::npos) {
    return {Kind::UnsupportedMedia, fmt::format("PDF cannot be indexed: {}", message)};
  }
  return {Kind::InvalidInput, fmt::format("PDF extraction failed: {}", message)};
}

Extraction<PdfText> extract_pdf_text(const std::filesystem::path& path, Urgency urgency) {
  PdfText text;
  for (int crashes = 0; crashes < kMostCrashes; ++crashes) {
    auto process = start_reading(path, urgency, text);
    if (!process && crashes == 0) return std::unexpected(process.error());
    if (!process) break;  // the pages before the crash count
    const auto received = receive_pages(*process, path, text);
    if (received) return text;
    if (received.error() == Silence::TookTooLong) break;
    // The next page crashed the library: another process goes on behind it.
    text.pages.push_back({"", true});
  }
  text.broke_off = true;
  return text;
}

}  // namespace docminer
