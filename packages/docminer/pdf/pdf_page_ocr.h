#pragma once

#include <filesystem>
#include <optional>

#include "docminer/isolation/separate_process.h"
#include "docminer/pdf/page_ocr.h"

namespace docminer {

/// Keeps the file open in a process of its own, which draws and recognises one page after the
/// other.
class PdfPageOcr : public PageOcr {
 public:
  PdfPageOcr(std::filesystem::path path, Urgency urgency)
      : path_(std::move(path)), urgency_(urgency) {}

  bool available() override;
  Extraction<void> open() override;
  Extraction<OcrStatus> recognise(std::uint32_t page) override;

 private:
  std::filesystem::path path_;
  Urgency urgency_;
  std::optional<SeparateProcess> process_;
};

}  // namespace docminer
