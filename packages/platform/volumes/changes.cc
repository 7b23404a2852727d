#include "platform/volumes/changes.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include <absl/container/flat_hash_map.h>

namespace platform {
namespace {

/// What a file of the tree has in place of a number where the journal is right about it.
constexpr FileNumber kInPlace = 1;

/// A file that is gone from where it was.
struct Missing {
  std::uint64_t inode;
  FileNumber number;
  std::uint32_t taken = 0;  // in the first with this inode: how many have been looked at
};

std::size_t place(FileNumber folder, std::string_view name) { return absl::HashOf(folder, name); }

class Comparison {
 public:
  Comparison(Tree& tree, Journal& journal)
      : tree_(tree), journal_(journal), known_(journal.number_limit()), is_found_(known_) {}

  void write_changes() {
    find_known_files();
    number_arrivals();
    // Readers ask for the path of each file as they go: what is gone leaves before the folder that
    // it was in, and folders arrive before what is in them.
    write_departures();
    write_arrivals();
    journal_.save();
  }

 private:
  void for_each_missing(auto visit) const {
    for (FileNumber number = kFirstNumber; number < known_; ++number) {
      const FileChange* const file = is_found_[number] ? nullptr : journal_.find(number);
      if (file) visit(number, *file);
    }
  }

  void find_known_files() {
    std::vector<bool> is_done(known_);  // folders
    for (const TreePart& part : tree_) {
      for (const FileNumber folder : part.unchanged) is_done[folder] = true;
    }
    for_each_missing([&](FileNumber number, const FileChange& file) {
      if (is_done[file.folder]) {
        is_found_[number] = true;
      } else {
        by_place_.emplace(place(file.folder, journal_.name(file)), number);
      }
    });
    for (TreePart& part : tree_) {
      for (TreeFolder& folder : part.changed) {
        // One that moves while the folder above is read can be met twice.
        if (folder.number == 0 || is_done[folder.number]) continue;
        is_done[folder.number] = true;
        find_files(folder);
      }
    }
  }

  /// Finds what is still in a folder, and in the folders that are still in it.
  void find_files(TreeFolder& first) {
    folders_.push_back(&first);
    for (std::size_t i = folders_.size() - 1; i < folders_.size(); ++i) {
      const TreeFolder& folder = *folders_[i];
      for (TreeFile& file : folders_[i]->files) {
        const FileNumber number = file.number != 0 ? file.number : find_in_place(folder, file);
        if (number == 0) continue;
        is_found_[number] = true;
        file.number = kInPlace;
        if (!file.folder) continue;
        file.folder->number = number;
        folders_.push_back(file.folder);
      }
    }
  }

  FileNumber find_in_place(const TreeFolder& folder, const TreeFile& file) const {
    const std::string_view name = folder.name(file);
    const auto found = by_place_.find(place(folder.number, name));
    if (found == by_place_.end() || is_found_[found->second]) return 0;
    const FileChange& known = *journal_.find(found->second);
    const bool is_here = known.folder == folder.number && journal_.name(known) == name;
    return is_here && is_same_file(known, file) ? found->second : 0;
  }

  static bool is_same_file(const FileChange& known, const TreeFile& file) {
    return known.inode == file.inode && known.is_folder == (file.folder != nullptr);
  }

  /// Moved files keep their numbers. Folders among them bring more arrivals.
  void number_arrivals() {
    for_each_missing([&](FileNumber number, const FileChange& file) {
      missing_.push_back({file.inode, number});
    });
    std::ranges::sort(missing_, {},
                      [](const Missing& file) { return std::pair(file.inode, file.number); });
    FileNumber next = known_;
    for (std::size_t i = 0; i < folders_.size(); ++i) {
      for (TreeFile& file : folders_[i]->files) {
        if (file.number != 0) continue;
        const FileNumber moved = take_missing(file);
        file.number = moved != 0 ? moved : next++;
        if (!file.folder) continue;
        file.folder->number = file.number;
        if (moved != 0) {
          find_files(*file.folder);
        } else {
          folders_.push_back(file.folder);
        }
      }
    }
  }

  /// Each of the missing is looked at once, however many have the same inode.
  FileNumber take_missing(const TreeFile& file) {
    const auto first = std::ranges::lower_bound(missing_, file.inode, {}, &Missing::inode);
    while (first != missing_.end() && first->inode == file.inode) {
      const auto next = first + first->taken;
      if (next == missing_.end() || next->inode != file.inode) break;
      ++first->taken;
      if (is_found_[next->number] || !is_same_file(*journal_.find(next->number), file)) continue;
      is_found_[next->number] = true;
      return next->number;
    }
    return 0;
  }

  void write_departures() {
    std::vector<FileNumber> files;  // folders stand before what was in them
    std::vector<bool> is_listed(known_);
    for_each_missing([&](FileNumber number, const FileChange&) {
      const std::size_t begin = files.size();
      for (const FileChange* file; !is_listed[number] && (file = journal_.find(number));) {
        is_listed[number] = true;
        files.push_back(number);
        number = file->folder;
      }
      std::reverse(files.begin() + static_cast<std::ptrdiff_t>(begin), files.end());
    });
    for (const FileNumber number : std::views::reverse(files)) {
      if (is_found_[number]) continue;
      FileChange file = *journal_.find(number);
      file.what = FileChange::Deleted;
      journal_.add(file, journal_.name(file));
    }
  }

  void write_arrivals() {
    std::size_t files = 0, name_bytes = 0;
    for (const TreeFolder* folder : folders_) {
      files += folder->files.size();
      name_bytes += folder->names.size();
    }
    journal_.make_room(files, name_bytes);
    for (const TreeFolder* folder : folders_) {
      for (const TreeFile& file : folder->files) {
        if (file.number == kInPlace) continue;
        journal_.add({.inode = file.inode,
                      .number = file.number,
                      .folder = folder->number,
                      .is_folder = file.folder != nullptr,
                      .what = file.number < known_ ? FileChange::Renamed : FileChange::Created},
                     folder->name(file));
      }
      journal_.add(folder->number, folder->state);
    }
  }

  Tree& tree_;
  Journal& journal_;
  const FileNumber known_;  // numbers were below it before
  std::vector<bool> is_found_;
  absl::flat_hash_map<std::size_t, FileNumber> by_place_;  // those that may be missing
  std::vector<Missing> missing_;
  std::vector<TreeFolder*> folders_;  // whose numbers are known, each behind the one above
};

}  // namespace

void write_changes(Tree& tree, Journal& journal) { Comparison(tree, journal).write_changes(); }

}  // namespace platform
