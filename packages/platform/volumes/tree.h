// What lies in a folder of this machine, and in the folders in it.
#pragma once

#include <cstdint>
#include <deque>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/error.h"

namespace platform {

struct TreeFolder;

struct TreeFile {
  std::uint64_t inode;
  const TreeFolder* folder;  // what is in it, if it is one
  std::uint32_t name_begin;
  std::uint16_t name_length;
  std::uint16_t attributes;
};

struct TreeFolder {
  std::vector<TreeFile> files;
  std::u16string names;

  std::u16string_view name(const TreeFile& file) const {
    return std::u16string_view(names).substr(file.name_begin, file.name_length);
  }
};

struct Tree {
  std::uint64_t device;
  std::uint64_t inode;
  std::unique_ptr<TreeFolder> root;
  std::vector<std::deque<TreeFolder>> folders;  // those below, in no order
};

/// Reads the folders of one file system with as many threads as there are processors. Folders that
/// may not be read, or vanish meanwhile, are empty.
Result<Tree> read_tree(const std::filesystem::path& root);

}  // namespace platform
