/*
 * Looks up one member of a Zip archive by name with libarchive, and hands its decompressed bytes
 * to a callback in pieces, so that the member needn't fit into memory. has_member() and
 * read_member() each open the archive anew and walk its headers from the start. After find() the
 * archive stands at the member's data, so the reading must follow before another header is asked
 * for.
 */
#include "docminer/documents/archive_member.h"

#include <archive.h>
#include <archive_entry.h>

#include <vector>

#include <fmt/format.h>

#include "base/owned.h"
#include "platform/files.h"

namespace docminer {
namespace {

constexpr std::size_t kPiece = 64 << 10;
/// A small file can hold a member that never ends.
constexpr std::size_t kLargestMember = 1 << 30;

using Archive = Owned<archive, archive_read_free>;

std::unexpected<std::string> invalid(archive* archive) {
  const char* const reason = archive_error_string(archive);
  return std::unexpected(fmt::format("invalid Zip archive: {}", reason ? reason : "damaged"));
}

Readable<Archive> open(const platform::Descriptor& file) {
  Archive archive(archive_read_new());
  archive_read_support_format_zip_seekable(archive.get());
  // Opened again, it is read from its beginning.
  if (archive_read_open_filename(archive.get(), platform::path_of(file).c_str(), kPiece) !=
      ARCHIVE_OK) {
    return invalid(archive.get());
  }
  return archive;
}

// The entry belongs to the archive and must not be freed or outlive it. Of several members with
// one name, the first is taken.
Readable<archive_entry*> find(archive* archive, std::string_view name) {
  while (true) {
    archive_entry* entry = nullptr;
    const int status = archive_read_next_header(archive, &entry);
    if (status == ARCHIVE_EOF) return std::unexpected("specified file not found in archive");
    // The codes of libarchive fall with severity, so a mere warning goes on and only a failed or
    // fatal header ends the search.
    if (status < ARCHIVE_WARN) return invalid(archive);
    const char* const path = archive_entry_pathname(entry);
    if (path && path == name) return entry;
  }
}

/// Why the first piece can't be read.
std::string refusal(archive* archive, archive_entry* entry) {
  return fmt::format("{}: {}",
                     archive_entry_is_data_encrypted(entry) ? "unsupported Zip archive"
                                                            : "compression method not supported",
                     archive_error_string(archive));
}

}  // namespace

bool has_member(const platform::Descriptor& file, std::string_view name) {
  // An archive that can't be opened also answers false, without a reason.
  const auto archive = open(file);
  return archive && find(archive->get(), name);
}

Readable<void> read_member(const platform::Descriptor& file, std::string_view name,
                           const std::function<bool(std::string_view)>& take) {
  const Archive archive = TRY(open(file));
  archive_entry* const entry = TRY(find(archive.get(), name));
  std::vector<char> piece(kPiece);
  for (std::size_t total = 0;;) {
    const la_ssize_t size = archive_read_data(archive.get(), piece.data(), piece.size());
    // Only before the first byte does a failure mean that the method or the encryption isn't
    // supported; later it means damaged data.
    if (size == ARCHIVE_FAILED && total == 0) {
      return std::unexpected(refusal(archive.get(), entry));
    }
    if (size < 0) return std::unexpected(kUndecodable);
    total += static_cast<std::size_t>(size);
    // Checked before the piece is handed over: exactly 1,073,741,824 bytes still pass, one more
    // fails. The pieces before it have been taken already.
    if (total > kLargestMember) {
      return std::unexpected(
          fmt::format("decompressed size {} exceeds limit {}", total, kLargestMember));
    }
    // When `take` stops the reading, that is a success too, so a caller who must tell it from the
    // end has to remember it.
    if (size == 0 || !take({piece.data(), static_cast<std::size_t>(size)})) return {};
  }
}

}  // namespace docminer
