#include "platform/volumes/changes.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <utility>

#include <absl/container/flat_hash_map.h>

namespace platform {
namespace {

using Number = std::uint64_t;

/// A folder of the tree, and the number that the journal has for it.
struct NumberedFolder {
  const TreeFolder* folder;
  Number number;
};

/// A file that was not where it is now.
struct Arrival {
  NumberedFolder folder;
  const TreeFile* file;
  Number number = 0;
  std::uint32_t reason = 0;
};

std::size_t place(Number folder, std::u16string_view name) { return absl::HashOf(folder, name); }

bool is_same_file(const JournalEntry& entry, const TreeFile& file) {
  return entry.inode == file.inode && entry.record.attributes == file.attributes;
}

class Comparison {
 public:
  Comparison(const Tree& tree, Journal& journal)
      : tree_(tree), journal_(journal), is_found_(journal.files().size()) {
    by_place_.reserve(is_found_.size());
    for_each_missing([&](Number number, const JournalEntry& entry) {
      by_place_.emplace(place(entry.record.parent_reference, entry.name), number);
    });
  }

  Result<void> write_changes() {
    find_files({tree_.root.get(), kRootNumber});
    number_arrivals();
    // Readers ask for the path of each file as they go: what is gone leaves before the folder that
    // it was in, and folders arrive before what is in them.
    TRY(write_departures());
    TRY(write_arrivals());
    return journal_.finish();
  }

 private:
  JournalEntry entry(Number number) const { return journal_.entry(journal_.files()[number]); }

  template <class Visit>
  void for_each_missing(Visit visit) const {
    for (Number number = kFirstNumber; number < is_found_.size(); ++number) {
      if (journal_.files()[number] != 0 && !is_found_[number]) visit(number, entry(number));
    }
  }

  /// Finds what is still in a folder, and in the folders that are still in it.
  void find_files(NumberedFolder first) {
    std::vector<NumberedFolder> folders = {first};
    while (!folders.empty()) {
      const NumberedFolder folder = folders.back();
      folders.pop_back();
      for (const TreeFile& file : folder.folder->files) {
        const std::optional<Number> number = find_in_place(folder, file);
        if (!number) {
          arrivals_.push_back({folder, &file});
          continue;
        }
        is_found_[*number] = true;
        if (file.folder) folders.push_back({file.folder, *number});
      }
    }
  }

  std::optional<Number> find_in_place(NumberedFolder folder, const TreeFile& file) const {
    const std::u16string_view name = folder.folder->name(file);
    const auto found = by_place_.find(place(folder.number, name));
    if (found == by_place_.end() || is_found_[found->second]) return {};
    const JournalEntry known = entry(found->second);
    const bool is_here = known.record.parent_reference == folder.number && known.name == name;
    if (!is_here || !is_same_file(known, file)) return {};
    return found->second;
  }

  /// Moved files keep their numbers. Folders among them bring more arrivals.
  void number_arrivals() {
    std::vector<std::pair<std::uint64_t, Number>> by_inode;
    for_each_missing([&](Number number, const JournalEntry& known) {
      by_inode.emplace_back(known.inode, number);
    });
    std::ranges::sort(by_inode);

    Number next = is_found_.size();
    for (std::size_t i = 0; i < arrivals_.size(); ++i) {
      Arrival& arrival = arrivals_[i];
      const TreeFile& file = *arrival.file;
      arrival.number = next;
      arrival.reason = kFileCreate;
      auto moved = std::ranges::lower_bound(by_inode, std::pair(file.inode, Number{0}));
      for (; moved != by_inode.end() && moved->first == file.inode; ++moved) {
        if (is_found_[moved->second] || !is_same_file(entry(moved->second), file)) continue;
        is_found_[moved->second] = true;
        arrival.number = moved->second;
        arrival.reason = kRenameNewName;
        break;
      }
      if (arrival.number == next) ++next;
      if (file.folder) find_files({file.folder, arrival.number});
    }
  }

  Result<void> write_departures() {
    std::vector<Number> files;  // folders stand before what was in them
    std::vector<bool> is_listed(is_found_.size());
    for_each_missing([&](Number number, const JournalEntry&) {
      const std::size_t begin = files.size();
      while (journal_.files()[number] != 0 && !is_listed[number]) {
        is_listed[number] = true;
        files.push_back(number);
        number = entry(number).record.parent_reference;
      }
      std::reverse(files.begin() + static_cast<std::ptrdiff_t>(begin), files.end());
    });
    for (const Number number : std::views::reverse(files)) {
      if (is_found_[number]) continue;
      JournalEntry known = entry(number);
      known.record.reason = kFileDelete | kClose;
      TRY(journal_.append(known));
    }
    return {};
  }

  Result<void> write_arrivals() {
    for (const Arrival& arrival : arrivals_) {
      TRY(journal_.append({.record = {.file_reference = arrival.number,
                                      .parent_reference = arrival.folder.number,
                                      .reason = arrival.reason | kClose,
                                      .attributes = arrival.file->attributes},
                           .name = arrival.folder.folder->name(*arrival.file),
                           .inode = arrival.file->inode}));
    }
    return {};
  }

  const Tree& tree_;
  Journal& journal_;
  absl::flat_hash_map<std::size_t, Number> by_place_;
  std::vector<bool> is_found_;  // by number
  std::vector<Arrival> arrivals_;
};

}  // namespace

Result<void> write_changes(const Tree& tree, Journal& journal) {
  return Comparison(tree, journal).write_changes();
}

}  // namespace platform
