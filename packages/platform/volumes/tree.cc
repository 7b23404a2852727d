#include "platform/volumes/tree.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <atomic>
#include <cerrno>
#include <condition_variable>
#include <iterator>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>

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
                          .folder = nullptr,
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

/// Each thread reads the newest of its folders first, so that few are open at a time, and hands the
/// older half on when another has nothing to do.
class TreeReader {
 public:
  explicit TreeReader(std::uint64_t device) : device_(device) {}

  /// The folders below the first one, whose files it gets.
  Result<std::vector<std::deque<TreeFolder>>> read(Task first) {
    waiting_.push_back(std::move(first));
    work();
    threads_.clear();
    if (!result_) return Failure(result_.error());
    return std::move(folders_);
  }

 private:
  void work() {
    std::deque<TreeFolder> folders;
    Result<void> result;
    for (std::vector<Task> tasks = take(); !tasks.empty(); tasks = take()) {
      if (result) result = read_all(std::move(tasks), folders);
    }
    const std::lock_guard lock(mutex_);
    folders_.push_back(std::move(folders));
    if (!result) result_ = result;
  }

  Result<void> read_all(std::vector<Task> tasks, std::deque<TreeFolder>& folders) {
    while (!tasks.empty()) {
      const Task task = std::move(tasks.back());
      tasks.pop_back();
      const Listing listing = TRY(read_folder(task, device_));
      for (const Listing::Folder& found : listing.folders) {
        TreeFolder& folder = folders.emplace_back();
        task.folder->files[found.file].folder = &folder;
        tasks.push_back({listing.open, found.name, &folder});
      }
      if (tasks.size() > kFewFolders) std::call_once(started_, [&] { start_threads(); });
      if (tasks.size() > 1 && idle_ > 0) share(tasks);
    }
    return {};
  }

  void start_threads() {
    const std::lock_guard lock(mutex_);
    while (threads_.size() + 1 < std::thread::hardware_concurrency()) {
      threads_.emplace_back([this] { work(); });
    }
  }

  /// Waits for what others hand on. Nothing comes when all wait.
  std::vector<Task> take() {
    std::unique_lock lock(mutex_);
    if (++idle_ == threads_.size() + 1) changed_.notify_all();
    changed_.wait(lock, [&] { return !waiting_.empty() || idle_ == threads_.size() + 1; });
    if (!waiting_.empty()) --idle_;
    return std::exchange(waiting_, {});
  }

  void share(std::vector<Task>& tasks) {
    const std::lock_guard lock(mutex_);
    if (!waiting_.empty()) return;
    const auto half = tasks.begin() + static_cast<std::ptrdiff_t>(tasks.size() / 2);
    waiting_.assign(std::move_iterator(tasks.begin()), std::move_iterator(half));
    tasks.erase(tasks.begin(), half);
    changed_.notify_one();
  }

  /// To start threads takes longer than to read these.
  static constexpr std::size_t kFewFolders = 32;

  const std::uint64_t device_;
  std::mutex mutex_;
  std::condition_variable changed_;
  std::vector<Task> waiting_;
  std::atomic<std::size_t> idle_ = 0;
  std::once_flag started_;
  std::vector<std::jthread> threads_;  // beside the caller's
  std::vector<std::deque<TreeFolder>> folders_;
  Result<void> result_;
};

}  // namespace

Result<Tree> read_tree(const std::filesystem::path& root) {
  const auto folder =
      std::make_shared<Descriptor>(::open(root.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
  struct stat status;
  if (!*folder || fstat(folder->number(), &status) != 0) return last_failure();
  Tree tree = {.device = status.st_dev,
               .inode = status.st_ino,
               .root = std::make_unique<TreeFolder>(),
               .folders = {}};
  tree.folders = TRY(TreeReader(tree.device).read({folder, ".", tree.root.get()}));
  return tree;
}

}  // namespace platform
