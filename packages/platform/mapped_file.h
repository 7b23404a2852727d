#pragma once

#include <filesystem>
#include <string_view>
#include <utility>

#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

/// The content of a file, as long as it was when it was mapped. Only for files that nobody cuts
/// off: a new version takes the place of the old one.
class MappedFile {
 public:
  static Result<MappedFile> open(const std::filesystem::path& path);
  static Result<MappedFile> map(const Descriptor& file);

  MappedFile() = default;
  MappedFile(MappedFile&& other) noexcept : bytes_(std::exchange(other.bytes_, {})) {}
  MappedFile& operator=(MappedFile&& other) noexcept {
    std::swap(bytes_, other.bytes_);
    return *this;
  }
  ~MappedFile();

  std::string_view bytes() const { return bytes_; }

 private:
  explicit MappedFile(std::string_view bytes) : bytes_(bytes) {}

  std::string_view bytes_;
};

}  // namespace platform
