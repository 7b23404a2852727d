#include "platform/pending_deletions.h"

#include <fstream>
#include <string>
#include <vector>

#include "platform/lock.h"
#include "platform/machine_folder.h"
#include "platform/new_files.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

/// The file that holds the list. Nobody else changes it while this lives.
class List {
 public:
  static Result<List> open() {
    const fs::path folder = TRY(machine_folder("services"));
    return List(folder / "deletions", TRY(lock_folder(folder)));
  }

  std::vector<fs::path> read() const {
    std::vector<fs::path> paths;
    std::ifstream file(file_);
    // A path may hold any other character.
    for (std::string path; std::getline(file, path, '\0');) paths.emplace_back(path);
    return paths;
  }

  Result<void> write(const std::vector<fs::path>& paths) const {
    std::string content;
    for (const fs::path& path : paths) content += path.native() + '\0';
    TRY(replace_file(file_, content));
    return {};
  }

 private:
  List(fs::path file, Descriptor lock) : file_(std::move(file)), lock_(std::move(lock)) {}

  fs::path file_;
  Descriptor lock_;
};

}  // namespace

Result<void> delete_at_next_start(const fs::path& path) {
  const List list = TRY(List::open());
  std::vector<fs::path> paths = list.read();
  paths.push_back(path);
  return list.write(paths);
}

Result<void> keep_at_next_start(const fs::path& path) {
  const List list = TRY(List::open());
  std::vector<fs::path> paths = list.read();
  if (std::erase(paths, path) == 0) return {};
  return list.write(paths);
}

Result<void> carry_out_deletions() {
  const List list = TRY(List::open());
  for (const fs::path& path : list.read()) {
    std::error_code ignored;
    fs::remove(path, ignored);
  }
  return list.write({});
}

}  // namespace platform
