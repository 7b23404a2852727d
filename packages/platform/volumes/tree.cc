#include "platform/volumes/tree.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <atomic>
#include <cerrno>
#include <condition_variable>
#include <iterator>
#include <memory>
#include <mutex>
#include <system_error>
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

/// What a thread found, and what it has still to read.
struct Work {
  std::deque<TreeFolder> folders;
  std::vector<Task> tasks;
};

bool is_folder(int above, const dirent64& entry) {
  if (entry.d_type != DT_UNKNOWN) return entry.d_type == DT_DIR;
  struct stat status;
  return fstatat(above, entry.d_name, &status, AT_SYMLINK_NOFOLLOW) == 0 && S_ISDIR(status.st_mode);
}

/// Folders that wait keep the one above open: a deep tree needs more than programs have at first.
void allow_many_open_folders() {
  rlimit limit;
  if (getrlimit(RLIMIT_NOFILE, &limit) != 0) return;
  limit.rlim_cur = limit.rlim_max;
  setrlimit(RLIMIT_NOFILE, &limit);
}

Result<void> read_folder(const Task& task, std::uint64_t device, Work& work) {
  const auto open = std::make_shared<Descriptor>(openat(
      task.above->number(), task.name.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
  if (!*open) {
    const bool is_normal =
        errno == ENOENT || errno == ENOTDIR || errno == ELOOP || errno == EACCES || errno == EPERM;
    return is_normal ? Result<void>() : last_failure();
  }
  struct stat status;
  if (fstat(open->number(), &status) != 0) return last_failure();
  if (status.st_dev != device) return {};  // each file system is a drive of its own

  auto& [files, names] = *task.folder;
  alignas(dirent64) char buffer[64 * 1024];
  for (;;) {
    const ssize_t size = getdents64(open->number(), buffer, sizeof buffer);
    if (size < 0 && errno != ENOENT) return last_failure();
    if (size <= 0) return {};
    for (ssize_t at = 0; at < size;) {
      const auto& entry = reinterpret_cast<const dirent64&>(buffer[at]);
      at += entry.d_reclen;
      const std::string_view name = entry.d_name;
      if (name == "." || name == "..") continue;
      TreeFolder* folder = nullptr;
      if (is_folder(open->number(), entry)) {
        folder = &work.folders.emplace_back();
        work.tasks.push_back({open, std::string(name), folder});
      }
      const std::size_t begin = names.size();
      names += system_name(name);
      files.push_back({.inode = entry.d_ino,
                       .folder = folder,
                       .name_begin = static_cast<std::uint32_t>(begin),
                       .name_length = static_cast<std::uint16_t>(names.size() - begin),
                       .attributes = folder ? kDirectory : kArchive});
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
    Work work;
    Result<void> result;
    for (work.tasks = take(); !work.tasks.empty(); work.tasks = take()) {
      if (result) result = finish(work);
    }
    const std::lock_guard lock(mutex_);
    folders_.push_back(std::move(work.folders));
    if (!result) result_ = result;
  }

  Result<void> finish(Work& work) {
    std::vector<Task>& tasks = work.tasks;
    while (!tasks.empty()) {
      const Task task = std::move(tasks.back());
      tasks.pop_back();
      TRY(read_folder(task, device_, work));
      if (tasks.size() > kFewFolders) std::call_once(started_, [&] { start_threads(); });
      if (tasks.size() > 1 && idle_ > 0) share(tasks);
    }
    return {};
  }

  void start_threads() {
    const std::lock_guard lock(mutex_);
    try {
      while (threads_.size() + 1 < std::thread::hardware_concurrency()) {
        threads_.emplace_back([this] { work(); });
      }
    } catch (const std::system_error&) {
      // There are no more threads; those that started are enough.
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
  allow_many_open_folders();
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
