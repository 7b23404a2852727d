#include "platform/volumes/tree.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <cerrno>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>

#include "platform/descriptor.h"
#include "platform/volumes/names.h"

namespace platform {
namespace {

constexpr std::uint16_t kDirectory = 0x10;
constexpr std::uint16_t kArchive = 0x20;

/// A folder to read. It is opened from the one above, since whole paths can be longer than the
/// machine allows, and can change at any moment.
struct Task {
  std::shared_ptr<Descriptor> above;
  std::string name;
  TreeFolder* folder;
};

/// A folder that was read, and where among its files other folders are.
struct Listing {
  struct Folder {
    std::size_t file;
    std::string name;
  };
  std::shared_ptr<Descriptor> open;
  std::vector<Folder> folders;
};

bool is_folder(int above, const dirent64& entry) {
  if (entry.d_type != DT_UNKNOWN) return entry.d_type == DT_DIR;
  struct stat status;
  return fstatat(above, entry.d_name, &status, AT_SYMLINK_NOFOLLOW) == 0 && S_ISDIR(status.st_mode);
}

void add_file(TreeFolder& folder, const dirent64& entry, bool is_directory) {
  const std::size_t begin = folder.names.size();
  folder.names += system_name(entry.d_name);
  folder.files.push_back({.inode = entry.d_ino,
                          .folder = 0,
                          .name_begin = static_cast<std::uint32_t>(begin),
                          .name_length = static_cast<std::uint16_t>(folder.names.size() - begin),
                          .attributes = is_directory ? kDirectory : kArchive});
}

Result<Listing> read_folder(const Task& task, std::uint64_t device) {
  Listing listing;
  Descriptor folder(openat(task.above->number(), task.name.c_str(),
                           O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
  if (!folder) {
    const bool is_normal =
        errno == ENOENT || errno == ENOTDIR || errno == ELOOP || errno == EACCES || errno == EPERM;
    if (is_normal) return listing;
    return last_failure();
  }
  struct stat status;
  if (fstat(folder.number(), &status) != 0) return last_failure();
  if (status.st_dev != device) return listing;
  const int number = folder.number();
  listing.open = std::make_shared<Descriptor>(std::move(folder));

  alignas(dirent64) char buffer[64 * 1024];
  for (;;) {
    const ssize_t size = getdents64(number, buffer, sizeof buffer);
    if (size < 0 && errno != ENOENT) return last_failure();
    if (size <= 0) return listing;
    for (ssize_t at = 0; at < size;) {
      const auto& entry = reinterpret_cast<const dirent64&>(buffer[at]);
      at += entry.d_reclen;
      const std::string_view name = entry.d_name;
      if (name == "." || name == "..") continue;
      const bool is_directory = is_folder(number, entry);
      if (is_directory) listing.folders.push_back({task.folder->files.size(), std::string(name)});
      add_file(*task.folder, entry, is_directory);
    }
  }
}

/// Threads that each take the newest folder that nobody reads yet: so few are open at a time.
class TreeReader {
 public:
  TreeReader(Tree& tree, Task first) : tree_(tree) { waiting_.push_back(std::move(first)); }

  Result<void> run() {
    std::vector<std::jthread> threads;
    for (unsigned i = 0; i < std::thread::hardware_concurrency(); ++i) {
      threads.emplace_back([this] { work(); });
    }
    threads.clear();
    return result_;
  }

 private:
  void work() {
    std::unique_lock lock(mutex_);
    for (;;) {
      changed_.wait(lock, [&] { return !waiting_.empty() || busy_ == 0; });
      if (waiting_.empty()) return;
      const Task task = std::move(waiting_.back());
      waiting_.pop_back();
      ++busy_;
      lock.unlock();
      const Result<Listing> listing = read_folder(task, tree_.device);
      lock.lock();
      --busy_;
      if (!listing) {
        result_ = Failure(listing.error());
        waiting_.clear();
      } else if (result_) {
        add_folders(task, *listing);
      }
      if (!waiting_.empty() || busy_ == 0) changed_.notify_all();
    }
  }

  void add_folders(const Task& task, const Listing& listing) {
    for (const Listing::Folder& folder : listing.folders) {
      task.folder->files[folder.file].folder = static_cast<std::uint32_t>(tree_.folders.size());
      waiting_.push_back({listing.open, folder.name, &tree_.folders.emplace_back()});
    }
  }

  Tree& tree_;
  std::mutex mutex_;
  std::condition_variable changed_;
  std::vector<Task> waiting_;
  unsigned busy_ = 0;
  Result<void> result_;
};

}  // namespace

Result<Tree> read_tree(const std::filesystem::path& root) {
  const auto folder =
      std::make_shared<Descriptor>(::open(root.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
  struct stat status;
  if (!*folder || fstat(folder->number(), &status) != 0) return last_failure();
  Tree tree = {.device = status.st_dev, .inode = status.st_ino, .folders = {}};
  TRY(TreeReader(tree, {folder, ".", &tree.folders.emplace_back()}).run());
  return tree;
}

}  // namespace platform
