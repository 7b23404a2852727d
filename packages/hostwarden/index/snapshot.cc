/*
 * Saves the volume indexes in one file and loads them again. `persist_snapshot` builds the file in
 * memory, a head and then the archive compressed with Zstandard, and replaces the old file while
 * it holds a lock on the folder. `load_snapshot` reads the file whole, and `read_snapshot` checks
 * the head and the checksum before it unpacks anything. A file that isn't there gives an empty
 * map, a damaged one an error that names the path.
 */
#include "hostwarden/index/snapshot.h"

#include <limits>
#include <span>

#include <fmt/format.h>
#include <zlib.h>
#include <zstd.h>
#include <zstd_errors.h>

#include "archive/decode.h"
#include "archive/encode.h"
#include "base/read_at.h"
#include "hostwarden/own_files.h"
#include "platform/files.h"
#include "platform/lock.h"
#include "platform/new_files.h"

namespace hostwarden {
namespace {

namespace fs = std::filesystem;

// Written to the file byte for byte, so its layout is the format. Unpacked, the compiler would put
// four bytes of padding before the 64-bit lengths.
struct [[gnu::packed]] Head {
  char format[8] = {'N', 'T', 'S', 'N', 'A', 'P', 'v', '1'};
  std::uint32_t version = 1;
  std::uint64_t compressed_length = 0;
  std::uint64_t archive_length = 0;
  std::uint32_t checksum = 0;  // of what stands behind the head
  std::uint32_t reserved = 0;
};
static_assert(sizeof(Head) == 36);

// 1 GiB, kept to on both ways, so that whatever is saved can also be loaded.
constexpr std::uint64_t kLongestArchive = 1 << 30;
constexpr const char* kTooLong = "decompressed snapshot exceeds max size";
constexpr int kCompressionLevel = 3;

// The spans own nothing. They point into the stores while writing and into the unpacked archive
// while reading, so `read_snapshot` has to copy them before the archive goes.
struct StoredVolume {
  std::span<const MftEntry> entries;
  std::span<const char> names;
  std::uint64_t record_count = 0;
  char32_t volume = U'C';
  std::int64_t next_usn = 0;
  std::uint64_t journal_id = 0;
  static constexpr std::tuple kFields{&StoredVolume::entries,      &StoredVolume::names,
                                      &StoredVolume::record_count, &StoredVolume::volume,
                                      &StoredVolume::next_usn,     &StoredVolume::journal_id};
};

ErrorChain cause(const platform::Error& error) {
  return ErrorChain(platform::with_os_error(error));
}

std::uint32_t checksum(std::string_view bytes) {
  // `crc32_z` takes a length of type size_t, where plain `crc32` takes a narrower one.
  return static_cast<std::uint32_t>(
      crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

fs::path snapshot_path() {
  return own_file("NTFS_SCANNER_SNAPSHOT_PATH", "NtfsScanner/snapshot.bin.zst");
}

/// What Zstandard makes of a text, in up to `most` bytes. The room for them is not filled before:
/// that would take as long as the work.
template <class Work>
std::expected<std::string, std::size_t> run_zstd(std::size_t most, Work work) {
  std::string bytes;
  std::size_t result = 0;
  bytes.resize_and_overwrite(most, [&](char* target, std::size_t) {
    result = work(target);
    // Zstandard returns errors as huge sizes, far beyond `most`, which the string must not be
    // given as its length. The code itself is kept in `result`.
    return ZSTD_isError(result) ? 0 : result;
  });
  if (ZSTD_isError(result)) return std::unexpected(result);
  return bytes;
}

// The room is exactly `length`, so a wrong length shows either way. If the head says 100, a
// payload of 120 fails for lack of room, and one of 80 comes back too short.
SnapshotResult<std::string> decompress(std::string_view compressed, std::size_t length) {
  const auto archive = run_zstd(length, [&](char* target) {
    return ZSTD_decompress(target, length, compressed.data(), compressed.size());
  });
  const bool is_longer =
      !archive && ZSTD_getErrorCode(archive.error()) == ZSTD_error_dstSize_tooSmall;
  if (is_longer || (archive && archive->size() < length)) {
    return std::unexpected(ErrorChain("decompressed payload size mismatch"));
  }
  if (!archive) {
    return std::unexpected(ErrorChain("failed to decompress snapshot payload",
                                      ErrorChain(ZSTD_getErrorName(archive.error()))));
  }
  return std::move(*archive);
}

SnapshotResult<VolumeMap> read_snapshot(std::string_view file) {
  const auto fault = [](std::string text) { return std::unexpected(ErrorChain(std::move(text))); };
  // Has to come first, as the head is read without another look at the size.
  if (file.size() < sizeof(Head)) return fault("snapshot too small");
  const auto head = read_at<Head>(file, 0);
  const std::string_view compressed = file.substr(sizeof head);
  if (std::string_view(head.format, 8) != std::string_view(Head().format, 8)) {
    return fault("snapshot magic mismatch");
  }
  if (head.version != Head().version) {
    // The braces make a copy, because a reference can't be bound to a field of a packed struct.
    return fault(fmt::format("unsupported snapshot version: {}", std::uint32_t{head.version}));
  }
  // Checked before unpacking, which makes room for as many bytes as the head claims.
  if (head.archive_length > kLongestArchive) return fault(kTooLong);
  if (head.compressed_length != compressed.size()) return fault("snapshot length mismatch");
  if (head.checksum != checksum(compressed)) return fault("snapshot checksum mismatch");

  const std::string archive = TRY(decompress(compressed, head.archive_length));
  const auto stored = archive::decode<std::vector<StoredVolume>>(archive);
  if (!stored) return fault("failed to deserialize snapshot payload");
  VolumeMap volumes;
  for (const StoredVolume& volume : *stored) {
    // Such a volume is left out, and the others are still loaded.
    if (volume.volume < U'A' || volume.volume > U'Z') continue;  // no drive has it
    auto store = std::make_shared<VolumeStore>();
    store->volume = static_cast<char>(volume.volume);
    store->entries.assign(volume.entries.begin(), volume.entries.end());
    store->names.assign(volume.names.begin(), volume.names.end());
    store->record_count = volume.record_count;
    store->journal_id = volume.journal_id;
    store->next_usn = volume.next_usn;
    volumes[store->volume] = std::move(store);
  }
  return volumes;
}

/// The whole file.
SnapshotResult<std::string> write_snapshot(const VolumeMap& volumes) {
  std::vector<StoredVolume> stored;
  for (const auto& [drive, store] : volumes) {
    stored.push_back({.entries = store->entries,
                      .names = store->names,
                      .record_count = store->record_count,
                      .volume = static_cast<char32_t>(drive),
                      .next_usn = store->next_usn,
                      .journal_id = store->journal_id});
  }
  const auto archive = archive::encode(stored);
  if (!archive) return std::unexpected(ErrorChain("failed to serialize snapshot payload"));
  // Nobody could load it again.
  if (archive->size() > kLongestArchive) return std::unexpected(ErrorChain(kTooLong));

  // The bound is the most that compressing can yield, so the room suffices even for data that
  // doesn't shrink.
  const std::size_t most = sizeof(Head) + ZSTD_compressBound(archive->size());
  auto file = run_zstd(most, [&](char* target) {
    const std::size_t length = ZSTD_compress(target + sizeof(Head), most - sizeof(Head),
                                             archive->data(), archive->size(), kCompressionLevel);
    // An error goes back unchanged. Adding the 36 bytes of the head could wrap it round to a small
    // number that looks like a length.
    return ZSTD_isError(length) ? length : sizeof(Head) + length;
  });
  if (!file) {
    return std::unexpected(ErrorChain("failed to compress snapshot payload",
                                      ErrorChain(ZSTD_getErrorName(file.error()))));
  }
  const std::string_view compressed = std::string_view(*file).substr(sizeof(Head));
  // Filled in last, since the length and the checksum are known only after compressing. The room
  // at the front was left free for it.
  Head head;
  head.compressed_length = compressed.size();
  head.archive_length = archive->size();
  head.checksum = checksum(compressed);
  std::memcpy(file->data(), &head, sizeof head);
  return std::move(*file);
}

}  // namespace

SnapshotResult<VolumeMap> load_snapshot() {
  const fs::path path = snapshot_path();
  std::error_code error;
  // A path that can't be examined counts as absent too, since `exists` then returns false.
  if (!fs::exists(path, error)) return {};
  const auto file = platform::read_file(path, std::numeric_limits<std::size_t>::max());
  if (!file) {
    return std::unexpected(
        ErrorChain("failed to read snapshot at " + path.native(), cause(file.error())));
  }
  auto volumes = read_snapshot(*file);
  if (!volumes) {
    return std::unexpected(ErrorChain("invalid snapshot at " + path.native(), volumes.error()));
  }
  return volumes;
}

SnapshotResult<void> persist_snapshot(const VolumeMap& volumes) {
  const fs::path path = snapshot_path();
  // A relative path of just a file name has an empty parent, so it is made absolute first.
  const fs::path folder = fs::absolute(path).parent_path();
  std::error_code error;
  if (fs::create_directories(folder, error); error) {
    return std::unexpected(ErrorChain("failed to create snapshot dir at " + folder.native(),
                                      cause(platform::error_from(error.value()))));
  }
  // Built before the lock is taken, so others don't wait for the compressing.
  const std::string file = TRY(write_snapshot(volumes));
  // The lambda lets both steps fail with the platform's error, which is then wrapped once with the
  // path. The lock lives until it returns, and so covers the whole replacement.
  const auto written = [&]() -> platform::Result<void> {
    const platform::Descriptor lock = TRY(platform::lock_folder(folder));
    TRY(platform::replace_file(path, file));
    return {};
  }();
  if (!written) {
    return std::unexpected(
        ErrorChain("failed to write snapshot to " + path.native(), cause(written.error())));
  }
  return {};
}

}  // namespace hostwarden
