// Trust in a program: its signature is good, and the signer is the maker.
#pragma once

#include <expected>
#include <filesystem>
#include <string>

#include "platform/event.h"

namespace hostwarden {

/// Why an open file, which stands at the path, isn't the maker's. A stop ends the check early, and
/// then the file is nobody's.
std::expected<void, std::string> verify_signer(const platform::Descriptor& file,
                                               const std::filesystem::path& path,
                                               const platform::Event* stop = nullptr);

/// A program that is the maker's. It stays open and can't be written to until this goes, and a
/// launch takes nothing else: so what is started is what was checked.
class VerifiedFile {
 public:
  /// The error says why not.
  static std::expected<VerifiedFile, std::string> open(std::filesystem::path path,
                                                       const platform::Event* stop = nullptr);

  const std::filesystem::path& path() const { return path_; }
  const platform::Descriptor& file() const { return file_; }

 private:
  VerifiedFile(std::filesystem::path path, platform::Descriptor file)
      : path_(std::move(path)), file_(std::move(file)) {}

  std::filesystem::path path_;
  platform::Descriptor file_;
};

}  // namespace hostwarden
