// What lies on a drive, as far as its journal doesn't know it.
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/descriptor.h"
#include "platform/error.h"
#include "platform/volumes/journal.h"

namespace platform {

struct TreeFolder;

struct TreeFile {
  std::uint64_t inode;
  TreeFolder* folder;  // what is in it, if it is a folder that the journal doesn't know there
  FileNumber number;   // in the journal; 0 where that is not known yet
  std::uint32_t name_begin;
};

/// A folder whose names were read.
struct TreeFolder {
  FileNumber number = 0;
  FolderState state = {};  // all zeros where other names can come without another state
  std::vector<TreeFile> files;
  std::string names;  // each with a zero behind it

  std::string_view name(const TreeFile& file) const { return &names[file.name_begin]; }
};

/// What one of several threads has found.
struct TreePart {
  std::vector<FileNumber> unchanged;                   // folders
  std::deque<TreeFolder> changed;                      // and new ones
  std::vector<std::pair<std::string, Error>> damaged;  // by path
};
using Tree = std::deque<TreePart>;  // which never moves its folders

/// Looks at all folders of one file system, with as many threads as there are processors, and reads
/// the names in those that have changed. Folders count as empty if they may not be read, vanish
/// meanwhile, are damaged, or lie so deep that no program could name them.
Result<Tree> read_tree(const Descriptor& root, std::uint64_t device, const Journal& journal);

}  // namespace platform
