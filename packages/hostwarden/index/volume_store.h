// The index of a volume: the name, the folder and the attributes of every file on it.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <stop_token>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

namespace hostwarden {

/// The low 48 bits of a file reference are the file's number; those above count how often the
/// number was used.
constexpr std::uint64_t record_number(std::uint64_t reference) {
  return reference & 0xffffffffffff;
}

/// Number of the folder that all others lie in.
constexpr std::uint64_t kRootRecord = 5;

/// What the index knows of the file with a certain number. Millions of them lie in one array, and
/// are saved as they lie in memory.
struct MftEntry {
  std::uint64_t parent_ref = ~std::uint64_t{0};  // all ones where there is no such file
  std::uint32_t name_offset = 0;
  std::uint16_t name_len = 0;
  std::uint16_t attributes = 0;

  bool is_empty() const { return parent_ref == ~std::uint64_t{0}; }
  bool is_directory() const { return (attributes & 0x10) != 0; }
  bool is_hidden() const { return (attributes & 0x02) != 0; }

  static constexpr std::tuple kFields{&MftEntry::parent_ref, &MftEntry::name_offset,
                                      &MftEntry::name_len, &MftEntry::attributes};
};

/// `\\.\C:`, the name of a drive for those who read it raw.
std::string device_path(char drive);

struct VolumeStore {
  char volume = 'C';              // the drive's letter, a capital
  std::vector<MftEntry> entries;  // by record number
  std::string names;              // of all entries, one behind the other; old ones stay
  std::uint64_t record_count = 0;
  std::uint64_t journal_id = 0;
  std::int64_t next_usn = 0;  // where the journal goes on with what the store doesn't know

  /// Nothing where there is no such file.
  const MftEntry* find(std::uint64_t record) const;
  MftEntry* find(std::uint64_t record);
  /// Empty where a damaged store has no such name.
  std::string_view name(const MftEntry& entry) const;
  /// `\\.\C:\work\a.txt`; empty where the folders above don't lead to the root.
  std::string path(std::uint64_t record) const;
};

/// The stores by drive letter. A copy shares them; whoever changes one sees to it that nobody reads
/// it meanwhile.
using VolumeMap = std::map<char, std::shared_ptr<VolumeStore>>;

/// A file as the index lists it. The texts live until the next one.
struct ListedFile {
  std::string_view name;
  std::string_view path;  // `\\.\C:\work\a.txt`
  bool is_directory;
  bool is_hidden;
};

/// Shows every file whose path is known, by record number, until it has shown them all or is told
/// to stop. Much faster than asking for each path.
void list_files(const VolumeStore& store, const std::stop_token& stop,
                const std::function<void(const ListedFile&)>& show);

}  // namespace hostwarden
