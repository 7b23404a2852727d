// How the system lays out what it tells of a volume.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

/// About a file, or about a change to it. Its name stands `name_offset` bytes behind the beginning.
struct [[gnu::packed]] UsnRecord {
  std::uint32_t length = 0;  // with the name, and rounded up to 8 bytes
  std::uint16_t major_version = 2;
  std::uint16_t minor_version = 0;
  std::uint64_t file_reference = 0;
  std::uint64_t parent_reference = 0;
  std::int64_t usn = 0;  // its position in the journal
  std::int64_t time = 0;
  std::uint32_t reason = 0;
  std::uint32_t source = 0;
  std::uint32_t security_id = 0;
  std::uint32_t attributes = 0;
  std::uint16_t name_length = 0;  // in bytes
  std::uint16_t name_offset = sizeof(UsnRecord);
};
static_assert(sizeof(UsnRecord) == 60);

/// Why a record was written.
enum UsnReason : std::uint32_t {
  kFileCreate = 0x100,
  kFileDelete = 0x200,
  kRenameNewName = 0x2000,
  kBasicInfoChange = 0x8000,
  kClose = 0x80000000,
};

struct NtfsData {
  std::uint64_t unused_before[6] = {};
  std::uint32_t bytes_per_file_record = 0;
  std::uint32_t clusters_per_file_record = 0;
  std::int64_t mft_valid_length = 0;
  std::uint64_t unused_behind[4] = {};
};
static_assert(sizeof(NtfsData) == 96);

struct JournalData {
  std::uint64_t id = 0;
  std::int64_t first = 0;
  std::int64_t next = 0;
  std::int64_t lowest_valid = 0;
  std::int64_t largest = 0;
  std::uint64_t maximum_size = 0;
  std::uint64_t allocation_delta = 0;
};
static_assert(sizeof(JournalData) == 56);

/// How long a record with a name of so many bytes is.
constexpr std::uint32_t record_length(std::size_t name_length) {
  return (sizeof(UsnRecord) + name_length + 7) / 8 * 8;
}

/// Appends a record with its name, whose lengths are filled in.
void append_record(std::string& buffer, UsnRecord record, std::u16string_view name);

}  // namespace platform
