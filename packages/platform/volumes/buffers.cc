/*
 * Appends a record and its name to a buffer, working out both lengths itself, whatever the caller
 * put there.
 */
#include "platform/volumes/buffers.h"

namespace platform {

void append_record(std::string& buffer, UsnRecord record, std::u16string_view name) {
  const std::size_t begin = buffer.size();
  record.name_length = static_cast<std::uint16_t>(name.size() * sizeof(char16_t));
  record.length = record_length(record.name_length);
  buffer.append(reinterpret_cast<const char*>(&record), sizeof record);
  buffer.append(reinterpret_cast<const char*>(name.data()), record.name_length);
  // Zeros fill the gap behind the name, so the next record begins where this one's length says.
  buffer.resize(begin + record.length);
}

}  // namespace platform
