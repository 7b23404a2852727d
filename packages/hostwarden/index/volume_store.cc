#include "hostwarden/index/volume_store.h"

#include <utility>

#include "base/utf8.h"

namespace hostwarden {
namespace {

constexpr std::uint64_t kNoFolder = ~std::uint64_t{0};
/// Far longer than any that a client gets. Anybody can put folders into each other without end.
constexpr std::size_t kLongestPath = 32'767;

/// The paths of a store's files. Neighbours often lie in the same folder, whose path stays here
/// with a backslash behind it.
class Paths {
 public:
  explicit Paths(const VolumeStore& store) : store_(store) {}

  /// Empty where the file or one of the folders above it is missing, or the path is too long.
  std::string_view of(std::uint64_t record) {
    if (record == kRootRecord) return drive_;
    const MftEntry* entry = find(record);
    if (!entry) return {};
    const std::uint64_t folder = record_number(entry->parent_ref);
    if (folder != folder_) enter(folder);
    if (folder_length_ == 0) return {};
    path_.resize(folder_length_);
    path_ += store_.name(*entry);
    return path_;
  }

 private:
  /// Nothing also where a damaged store has no name for the file.
  const MftEntry* find(std::uint64_t record) const {
    const MftEntry* const entry = store_.find(record);
    return entry && !store_.name(*entry).empty() ? entry : nullptr;
  }

  void enter(std::uint64_t folder) {
    folder_ = folder;
    folder_length_ = 0;
    if (!find_folders_above(folder)) return;
    path_ = drive_ + '\\';
    for (auto entry = above_.rbegin(); entry != above_.rend(); ++entry) {
      path_ += store_.name(**entry);
      path_ += '\\';
    }
    folder_length_ = path_.size();
  }

  /// The folder and those above it, without the root. Missed changes can leave folders that lie in
  /// each other: their path is too long as well.
  bool find_folders_above(std::uint64_t folder) {
    above_.clear();
    std::size_t length = 0;
    for (; folder != kRootRecord; folder = record_number(above_.back()->parent_ref)) {
      const MftEntry* const entry = find(folder);
      if (!entry) return false;
      length += entry->name_len + 1;
      if (length > kLongestPath) return false;
      above_.push_back(entry);
    }
    return true;
  }

  const VolumeStore& store_;
  const std::string drive_ = device_path(store_.volume);
  std::uint64_t folder_ = kNoFolder;
  std::size_t folder_length_ = 0;  // 0 where its path is not known
  std::vector<const MftEntry*> above_;
  std::string path_;
};

}  // namespace

std::string device_path(char drive) { return {'\\', '\\', '.', '\\', drive, ':'}; }

const MftEntry* VolumeStore::find(std::uint64_t record) const {
  return record < entries.size() && !entries[record].is_empty() ? &entries[record] : nullptr;
}

MftEntry* VolumeStore::find(std::uint64_t record) {
  return const_cast<MftEntry*>(std::as_const(*this).find(record));
}

std::string_view VolumeStore::name(const MftEntry& entry) const {
  if (std::size_t{entry.name_offset} + entry.name_len > names.size()) return {};
  const std::string_view name(names.data() + entry.name_offset, entry.name_len);
  return is_utf8(name) ? name : std::string_view();
}

std::string VolumeStore::path(std::uint64_t record) const {
  return std::string(Paths(*this).of(record));
}

void list_files(const VolumeStore& store, const std::stop_token& stop,
                const std::function<void(const ListedFile&)>& show) {
  Paths paths(store);
  for (std::uint64_t record = 0; record < store.entries.size(); ++record) {
    if (stop.stop_requested()) return;
    const MftEntry& entry = store.entries[record];
    if (entry.is_empty()) continue;
    const std::string_view path = paths.of(record);
    if (path.empty()) continue;
    show({store.name(entry), path, entry.is_directory(), entry.is_hidden()});
  }
}

}  // namespace hostwarden
