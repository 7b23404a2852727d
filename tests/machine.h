// A machine for a test: a fresh machine folder that the programs it starts share.
#pragma once

#include <filesystem>
#include <string_view>

namespace test {

/// Only one at a time: `KESTRIX_MACHINE` names its folder while it lives.
class Machine {
 public:
  Machine();
  ~Machine();
  Machine(const Machine&) = delete;
  Machine& operator=(const Machine&) = delete;

  /// Short enough for Node, which cuts long socket paths.
  const std::filesystem::path& folder() const { return folder_; }

  /// Writes a file below the folder, with the folders that lead to it.
  std::filesystem::path write(const std::filesystem::path& name, std::string_view content) const;

 private:
  std::filesystem::path folder_;
};

/// A finished program or module.
std::filesystem::path finished(std::string_view name);

}  // namespace test
