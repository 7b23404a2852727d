// Signatures of programs: `Kestrix.exe.p7s` beside `Kestrix.exe`, detached CMS in DER. The
// certificates that may vouch for a signer are the PEM files in `trust/` of the machine folder.
#pragma once

#include <array>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "platform/event.h"

namespace platform {

/// Why a signature doesn't count.
enum SignatureError : std::uint32_t {
  kAltered = 0x80096010,
  kNotSigned = 0x800b0100,
  kExpired = 0x800b0101,
  kUntrustedRoot = 0x800b0109,
  kBrokenChain = 0x800b010a,
};

/// What a signer's certificate says. It may lack either name.
struct Signer {
  std::string common_name;
  std::string organization;
  std::vector<std::string> enhanced_key_usages;  // "1.3.6.1.5.5.7.3.3"
  std::array<std::uint8_t, 20> sha1_thumbprint;
};

/// Who signed an open file that stands at a path: one signer, as others count as none. Nothing
/// where the signature is good, but its certificate can't be read. A stop ends this early, which
/// fails with `kAborted`: the file may be large, and its disk slow.
Result<std::optional<Signer>> verify_signature(const Descriptor& file,
                                               const std::filesystem::path& path,
                                               const Event* stop = nullptr);

/// Until the file is closed nobody writes to it: who opens it for that has to wait. Fails with
/// `kSharingViolation` while somebody has it open for writing.
Result<void> hold_unchanged(const Descriptor& file);

}  // namespace platform
