// What happened to the files of a drive since its journal was written.
#pragma once

#include "platform/volumes/journal.h"
#include "platform/volumes/tree.h"

namespace platform {

/// Makes the journal tell of exactly the files of the tree. A file keeps its number where its
/// inode, folder and name are the same, else where its inode is. Each hard link is a file of its
/// own.
void write_changes(Tree& tree, Journal& journal);

}  // namespace platform
