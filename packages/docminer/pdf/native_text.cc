#include "docminer/pdf/native_text.h"

#include <fmt/format.h>

#include "base/utf8.h"
#include "docminer/input_file.h"
#include "docminer/pdf/pdf_file.h"
#include "docminer/protocol/response.h"

namespace docminer {
namespace {

constexpr int kMostCrashes = 10;

enum Kind : std::uint32_t { kFailed, kPageCount, kPage, kPageForOcr };

void tell_pages(const platform::Descriptor& file, std::uint32_t first, Channel& channel) {
  auto pdf = PdfFile::open(file);
  if (!pdf) {
    channel.send(kFailed, pdf.error());
    return;
  }
  channel.send(kPageCount, std::to_string(pdf->page_count()));
  for (std::uint32_t number = first; number < pdf->page_count(); ++number) {
    const PdfPage page = pdf->read(number);
    const std::string text = to_valid_utf8(page.text);
    if (!channel.send(needs_ocr(page.images, text) ? kPageForOcr : kPage, text)) return;
  }
}

/// Adds pages until all are there, or enough text, or no more come.
std::expected<void, Silence> receive_pages(Channel& channel, PdfText& text) {
  std::size_t size = 0;
  for (const PdfPageText& page : text.pages) size += page.text.size();
  while (text.pages.size() < text.page_count && size <= kLongestText) {
    Message page = TRY(channel.receive(kPatience));
    size += page.text.size();
    text.pages.push_back({std::move(page.text), page.kind == kPageForOcr});
  }
  return {};
}

}  // namespace

std::expected<PdfText, std::string> extract_pdf_text(const std::filesystem::path& path,
                                                     Urgency urgency) {
  // Its text is worth fetching from a cloud; pictures of its pages aren't.
  const auto file = open_input(path, true);
  if (!file) {
    return std::unexpected(fmt::format("IO error: {}", platform::with_os_error(file.error())));
  }
  if (platform::file_size(*file) == 0) return std::unexpected("File is empty (0 bytes)");

  PdfText text;
  for (int crashes = 0; crashes < kMostCrashes; ++crashes) {
    auto process = SeparateProcess::start(urgency, [&](Channel& channel) {
      tell_pages(*file, static_cast<std::uint32_t>(text.pages.size()), channel);
    });
    if (!process) return std::unexpected(platform::with_os_error(process.error()));
    const auto first = process->channel.receive(kPatience);
    if (!first) return std::unexpected("Content extraction panicked");
    if (first->kind == kFailed) return std::unexpected(first->text);
    text.page_count = static_cast<std::uint32_t>(std::stoul(first->text));

    const auto received = receive_pages(process->channel, text);
    if (received || received.error() == Silence::TookTooLong) break;
    // The next page crashed the library: another process goes on behind it.
    text.pages.push_back({"", true});
  }
  return text;
}

}  // namespace docminer
