// The records in which the system tells of files and of what happened to them.
#pragma once

#include <cstdint>
#include <string_view>

#include "base/read_at.h"
#include "hostwarden/index/volume_store.h"
#include "platform/volumes/buffers.h"

namespace hostwarden {

struct FileRecord {
  std::uint64_t record;  // the file's number, of 32 bits at most
  std::uint64_t parent_ref;
  std::uint32_t reason;
  std::uint16_t attributes;
  std::string_view name;  // the bytes of its UTF-16
};

/// Calls `visit` for the records of an answer, which stand behind the 8 bytes that tell where to go
/// on. False as soon as `visit` returns false, or a length, an offset or a number can't be true.
template <class Visit>
bool visit_records(std::string_view answer, Visit visit) {
  for (std::size_t at = sizeof(std::uint64_t); at < answer.size();) {
    const std::string_view rest = answer.substr(at);
    if (rest.size() < sizeof(std::uint32_t)) return false;
    const auto length = read_at<std::uint32_t>(rest, 0);
    if (length == 0) return true;
    if (length < sizeof(platform::UsnRecord) || length > rest.size()) return false;
    const auto record = read_at<platform::UsnRecord>(rest, 0);
    const std::uint64_t number = record_number(record.file_reference);
    if (record.name_offset + record.name_length > length || number >> 32 != 0) return false;
    if (!visit(FileRecord{.record = number,
                          .parent_ref = record.parent_reference,
                          .reason = record.reason,
                          .attributes = static_cast<std::uint16_t>(record.attributes),
                          .name = rest.substr(record.name_offset, record.name_length)})) {
      return false;
    }
    at += length;
  }
  return true;
}

/// Appends a name in UTF-16 as UTF-8, with U+FFFD for each half of a pair that stands alone, and
/// returns how many bytes it has there, or 65,535 if they are more.
std::uint16_t append_name(std::string& names, std::string_view utf16);

/// Writes the file's place in the table, which must reach that far. False if there is no room for
/// more names: the table tells where they begin in 32 bits.
bool put_file(VolumeStore& store, const FileRecord& file);

}  // namespace hostwarden
