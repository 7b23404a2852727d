#pragma once

#include <cstdint>
#include <expected>
#include <memory>
#include <optional>
#include <string>

#include "base/try.h"
#include "docminer/pdf/page_images.h"
#include "docminer/recognition/picture.h"
#include "platform/descriptor.h"

namespace docminer {

struct PdfPage {
  std::string text;
  std::optional<PageImages> images;  // nothing where the page is damaged
};

/// A damaged file can crash the library or keep it busy for ever: only for a process of its own.
class PdfFile {
 public:
  /// The error says in words what is wrong with the file.
  static std::expected<PdfFile, std::string> open(const platform::Descriptor& file);
  PdfFile(PdfFile&&) noexcept;
  ~PdfFile();

  std::uint32_t page_count() const;
  PdfPage read(std::uint32_t page);
  /// The page at 200 dots an inch. Only of a file from which nothing was `read`: some letters would
  /// be missing.
  std::expected<Picture, std::string> render(std::uint32_t page);

 private:
  struct Library;
  explicit PdfFile(std::unique_ptr<Library> library);

  std::unique_ptr<Library> library_;
};

/// The width in pixels to render a page at, whose size is given in 96ths of an inch.
std::int64_t render_width(double width, double height);

}  // namespace docminer
