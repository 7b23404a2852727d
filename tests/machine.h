// A machine for a test: a fresh machine folder that the programs it starts share.
#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace test {

class Authority;

/// Who signs a program. The usages are those that the maker's programs are signed with.
struct Signature {
  std::string common_name = "Kestrix";
  std::string organization = "Kestrix";
  std::vector<std::string> usages = {"1.3.6.1.5.5.7.3.3", "1.3.6.1.4.1.32473.1"};
  bool expired = false;
  bool trusted = true;  // whether the machine knows the authority behind the certificate
};

/// Only one at a time: while it lives `KESTRIX_MACHINE` names its folder.
class Machine {
 public:
  static constexpr std::string_view kPackage = "Kestrix.Kestrix_2.18.1.0_x64__m4tz7qv1bw9xh";

  Machine();
  /// Ends what was started on it and still runs.
  ~Machine();
  Machine(const Machine&) = delete;
  Machine& operator=(const Machine&) = delete;

  /// Short enough for Node, which cuts long socket paths.
  const std::filesystem::path& folder() const { return folder_; }
  /// Where the launcher's programs are when this package is installed.
  std::filesystem::path package(std::string_view full_name = kPackage) const {
    return folder_ / "ProgramFiles/WindowsApps" / full_name / "Kestrix";
  }

  /// Writes a file below the folder, with the folders that lead to it.
  std::filesystem::path write(const std::filesystem::path& name, std::string_view content) const;

  void sign(const std::filesystem::path& program, const Signature& signature = {}) const;
  /// Copies a program to where it is to stand, and signs it.
  std::filesystem::path install(const std::filesystem::path& program,
                                const std::filesystem::path& target,
                                const Signature& signature = {}) const;

 private:
  std::filesystem::path folder_;
  mutable std::unique_ptr<Authority> authority_;  // made when something is signed
};

/// A finished program or module.
std::filesystem::path finished(std::string_view name);

/// All that stands in a file; nothing where there is none.
std::string content_of(const std::filesystem::path& file);

}  // namespace test
