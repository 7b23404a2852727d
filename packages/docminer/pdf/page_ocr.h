#pragma once

#include <cstdint>

#include "docminer/protocol/response.h"

namespace docminer {

/// Recognises the text on the pages of a PDF file.
class PageOcr {
 public:
  virtual ~PageOcr() = default;

  virtual bool available() = 0;
  /// Called before each page, as the file may have been closed with the one before.
  virtual Extraction<void> open() = 0;
  /// The error says why the page can't be drawn.
  virtual Extraction<OcrStatus> recognise(std::uint32_t page) = 0;
};

}  // namespace docminer
