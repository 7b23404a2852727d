/*
 * Checks that a program is signed and that the signer is the pinned one, and turns failures into
 * texts. VerifiedFile::open() opens the file, holds it unchanged, has verify_signer() check it and
 * hands out the open descriptor. Callers that already have an open file use verify_signer()
 * directly.
 */
#include "hostwarden/trust/signer.h"

#include <algorithm>

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "log/event.h"
#include "platform/files.h"
#include "platform/signatures.h"

namespace hostwarden {
namespace {

/// Anybody can have his own files checked, but may not keep us busy with them.
constexpr std::uint64_t kLargestProgram = 1 << 30;

// The code is written as eight hex digits; an unsigned file gives 0x800b0100.
std::string failed_with(const platform::Error& error) {
  return fmt::format("WinVerifyTrust failed with status 0x{:08x}", error.result_code());
}

// Both names must match exactly, including case and blanks, while the pinned usage may stand among
// others.
bool is_maker(const platform::Signer& signer) {
  return signer.common_name == PINNED_SIGNER && signer.organization == PINNED_SIGNER &&
         std::ranges::find(signer.enhanced_key_usages, PINNED_USAGE) !=
             signer.enhanced_key_usages.end();
}

// Names come from a certificate that anyone may have made, so they are quoted: O"Neil becomes
// "O\"Neil" and can't pass for the end of the field.
std::string describe(const platform::Signer& signer) {
  std::vector<std::string> usages;
  for (const std::string& usage : signer.enhanced_key_usages) {
    usages.push_back(logging::quoted(usage));
  }
  return fmt::format(
      "SignerIdentity {{ common_name: {}, organization: {}, enhanced_key_usages: [{}], "
      "sha1_thumbprint: [{}] }}",
      logging::quoted(signer.common_name), logging::quoted(signer.organization),
      fmt::join(usages, ", "), fmt::join(signer.sha1_thumbprint, ", "));
}

}  // namespace

std::expected<void, std::string> verify_signer(const platform::Descriptor& file,
                                               const std::filesystem::path& path,
                                               const platform::Event* stop) {
  // A file of exactly 1 GiB is still checked. A larger one is reported as unsigned without being
  // read.
  if (file_size(file) > kLargestProgram) {
    return std::unexpected(failed_with({platform::kNotSigned}));
  }
  const auto signer = platform::verify_signature(file, path, stop);
  if (!signer) return std::unexpected(failed_with(signer.error()));
  // The signature itself was good here, but without a signer there is nothing to compare.
  if (!*signer) return std::unexpected("the signer certificate could not be read");
  if (is_maker(**signer)) return {};
  return std::unexpected("signed by an unpinned identity: " + describe(**signer));
}

std::expected<VerifiedFile, std::string> VerifiedFile::open(std::filesystem::path path,
                                                            const platform::Event* stop) {
  auto file = platform::open_file(path);
  if (!file) return std::unexpected(failed_with(file.error()));
  // The hold comes before the check. In the other order, the content could change after it was
  // checked and before it was held.
  if (const auto held = platform::hold_unchanged(*file); !held) {
    return std::unexpected(failed_with(held.error()));
  }
  TRY(verify_signer(*file, path, stop));
  return VerifiedFile(std::move(path), *std::move(file));
}

}  // namespace hostwarden
