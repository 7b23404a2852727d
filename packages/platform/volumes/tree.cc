#include "platform/volumes/tree.h"

#include <dirent.h>
#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <algorithm>
#include <atomic>
#include <cerrno>
#include <condition_variable>
#include <ctime>
#include <iterator>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>

#include "platform/thread.h"
#include "platform/volumes/mounts.h"

namespace platform {
namespace {

using Subfolder = std::pair<FileNumber, FileNumber>;  // the folder above, and this one

struct Task {
  std::shared_ptr<const std::string> above;  // the path, with a slash at its end
  std::string_view name;
  FileNumber number;   // in the journal, or 0
  TreeFolder* folder;  // where its names belong; none if the journal may know them
};

/// What a thread found, and what it has still to do.
struct Work {
  TreePart found;
  std::vector<Task> tasks;
};

std::int64_t nanoseconds(const timespec& time) {
  return time.tv_sec * std::int64_t{1'000'000'000} + time.tv_nsec;
}

/// Folders that changed before this moment had another change time than any that change from now
/// on. Some file systems don't keep the times, and the coarsest clock of the others goes by
/// seconds.
std::int64_t newest_reliable_time(const Descriptor& root) {
  constexpr decltype(statfs::f_type) kReliable[] = {
      EXT4_SUPER_MAGIC, BTRFS_SUPER_MAGIC, XFS_SUPER_MAGIC, TMPFS_MAGIC, OVERLAYFS_SUPER_MAGIC};
  struct statfs system;
  const bool is_reliable = fstatfs(root.number(), &system) == 0 &&
                           std::ranges::find(kReliable, system.f_type) != std::end(kReliable);
  timespec now;
  clock_gettime(CLOCK_REALTIME, &now);
  now.tv_sec -= 2;
  return is_reliable ? nanoseconds(now) : 0;
}

std::vector<Subfolder> subfolders_in(const Journal& journal) {
  std::vector<Subfolder> subfolders;
  for (FileNumber number = kFirstNumber; number < journal.number_limit(); ++number) {
    const FileChange* const file = journal.find(number);
    if (file && file->is_folder) subfolders.emplace_back(file->folder, number);
  }
  std::ranges::sort(subfolders);
  return subfolders;
}

FolderState state_of(const struct stat& status) {
  return {status.st_ino, nanoseconds(status.st_ctim)};
}

/// Its names change with the key, and not its change time.
bool is_encrypted(const Descriptor& folder) {
  struct statx status = {};
  return statx(folder.number(), "", AT_EMPTY_PATH, 0, &status) != 0 ||
         (status.stx_attributes & STATX_ATTR_ENCRYPTED) != 0;
}

/// Lack of these is no fault of a folder.
bool is_scarce(int error) { return error == EMFILE || error == ENFILE || error == ENOMEM; }

/// What keeps a folder from being read although nothing is wrong with it.
bool is_usual(int error) {
  constexpr int kUsual[] = {ENOENT, ENOTDIR, ELOOP, EACCES, EPERM, ENAMETOOLONG};
  return std::ranges::find(kUsual, error) != std::end(kUsual);
}

/// Each thread reads the newest of its folders first, so that few wait at a time, and hands the
/// older half on when another has nothing to do.
class TreeReader {
 public:
  TreeReader(const Descriptor& root, std::uint64_t device, const Journal& journal)
      : root_(root),
        device_(device),
        journal_(journal),
        mounts_(mounts_below(root)),
        subfolders_(subfolders_in(journal)),
        newest_reliable_time_(newest_reliable_time(root)) {}

  Result<Tree> read() {
    waiting_.push_back({std::make_shared<std::string>(), ".", kRootNumber, nullptr});
    work();
    threads_.clear();
    if (!result_) return Failure(result_.error());
    return std::move(tree_);
  }

 private:
  void work() {
    Work work;
    Result<void> result;
    for (work.tasks = take(); !work.tasks.empty(); work.tasks = take()) {
      if (result) result = finish(work);
    }
    const std::lock_guard lock(mutex_);
    tree_.push_back(std::move(work.found));
    if (!result) result_ = result;
  }

  Result<void> finish(Work& work) {
    std::vector<Task>& tasks = work.tasks;
    while (!tasks.empty()) {
      const Task task = std::move(tasks.back());
      tasks.pop_back();
      // Only the path is kept: open folders are few, and a tree can be deep.
      std::string path = *task.above;
      path += task.name;
      if (const int error = look_into(task, path, work)) {
        const bool is_root = task.number == kRootNumber;
        if (is_scarce(error) || is_root) return Failure(error_from(error));
        if (!is_usual(error)) work.found.damaged.push_back({path, error_from(error)});
      }
      if (tasks.size() > kFewFolders) std::call_once(started_, [&] { start_threads(); });
      if (tasks.size() > 1 && idle_ > 0) share(tasks);
    }
    return {};
  }

  /// Returns the system's error, or 0.
  int look_into(const Task& task, const std::string& path, Work& work) const {
    struct stat status;
    if (mounts_.contains(path)) return 0;
    if (task.number != 0) {
      if (fstatat(root_.number(), path.c_str(), &status, AT_SYMLINK_NOFOLLOW) != 0) return errno;
      if (journal_.has_names(task.number, state_of(status))) {
        work.found.unchanged.push_back(task.number);
        add_known_subfolders(task.number, path, work.tasks);
        return 0;
      }
    }
    const Descriptor open(
        openat(root_.number(), path.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
    if (!open || fstat(open.number(), &status) != 0) return errno;
    // A part of a file system can be a drive of its own without being mounted.
    if (status.st_dev != device_) return 0;
    TreeFolder& folder = task.folder ? *task.folder : work.found.changed.emplace_back();
    folder.number = task.number;
    const int error = read_names(open, folder, path, work);
    // Who changes the folder from now on gives it another change time.
    const FolderState state = state_of(status);
    if (error == 0 && state.change_time < newest_reliable_time_ && !is_encrypted(open)) {
      folder.state = state;
    }
    return error;
  }

  bool is_folder(const Descriptor& above, const std::string& path, const dirent64& entry) const {
    if (entry.d_type != DT_UNKNOWN) return entry.d_type == DT_DIR;
    if (mounts_.contains(path + '/' + entry.d_name)) return true;
    struct stat status;
    return fstatat(above.number(), entry.d_name, &status, AT_SYMLINK_NOFOLLOW) == 0 &&
           S_ISDIR(status.st_mode);
  }

  int read_names(const Descriptor& open, TreeFolder& folder, const std::string& path,
                 Work& work) const {
    std::vector<std::size_t> subfolders;
    alignas(dirent64) char buffer[64 * 1024];
    ssize_t size;
    while ((size = getdents64(open.number(), buffer, sizeof buffer)) > 0) {
      for (ssize_t at = 0; at < size;) {
        const auto& entry = reinterpret_cast<const dirent64&>(buffer[at]);
        at += entry.d_reclen;
        const std::string_view name = entry.d_name;
        if (name == "." || name == "..") continue;
        if (is_folder(open, path, entry)) subfolders.push_back(folder.files.size());
        folder.files.push_back({.inode = entry.d_ino,
                                .folder = nullptr,
                                .number = 0,
                                .name_begin = static_cast<std::uint32_t>(folder.names.size())});
        folder.names.append(name.data(), name.size() + 1);
      }
    }
    const int error = size < 0 ? errno : 0;
    folder.files.shrink_to_fit();
    folder.names.shrink_to_fit();
    add_subfolders(folder, subfolders, path, work);
    return error;
  }

  std::span<const Subfolder> known_subfolders(FileNumber folder) const {
    return std::ranges::equal_range(subfolders_, folder, {}, &Subfolder::first);
  }

  std::string_view name_of(const Subfolder& subfolder) const {
    return journal_.name(*journal_.find(subfolder.second));
  }

  void add_known_subfolders(FileNumber folder, const std::string& path,
                            std::vector<Task>& tasks) const {
    const auto subfolders = known_subfolders(folder);
    if (subfolders.empty()) return;
    const auto above = std::make_shared<const std::string>(path + '/');
    for (const Subfolder& subfolder : subfolders) {
      tasks.push_back({above, name_of(subfolder), subfolder.second, nullptr});
    }
  }

  void add_subfolders(TreeFolder& folder, std::span<const std::size_t> subfolders,
                      const std::string& path, Work& work) const {
    if (subfolders.empty()) return;
    const auto above = std::make_shared<const std::string>(path + '/');
    const auto known_here = known_subfolders(folder.number);
    std::vector<Subfolder> known(known_here.begin(), known_here.end());
    const auto by_name = [this](const Subfolder& subfolder) { return name_of(subfolder); };
    std::ranges::sort(known, {}, by_name);
    for (const std::size_t place : subfolders) {
      TreeFile& file = folder.files[place];
      const std::string_view name = folder.name(file);
      const auto found = std::ranges::lower_bound(known, name, {}, by_name);
      if (found != known.end() && name_of(*found) == name &&
          journal_.find(found->second)->inode == file.inode) {
        file.number = found->second;
      } else {
        file.folder = &work.found.changed.emplace_back();
      }
      work.tasks.push_back({above, name, file.number, file.folder});
    }
  }

  void start_threads() {
    const std::lock_guard lock(mutex_);
    while (threads_.size() + 1 < std::thread::hardware_concurrency()) {
      auto thread = start_thread([this] { work(); });
      if (!thread) return;  // those that started are enough
      threads_.push_back(*std::move(thread));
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

  const Descriptor& root_;
  const std::uint64_t device_;
  const Journal& journal_;
  const absl::flat_hash_set<std::string> mounts_;
  const std::vector<Subfolder> subfolders_;
  const std::int64_t newest_reliable_time_;

  std::mutex mutex_;
  std::condition_variable changed_;
  std::vector<Task> waiting_;
  std::atomic<std::size_t> idle_ = 0;
  std::once_flag started_;
  std::vector<std::jthread> threads_;  // beside the caller's
  Tree tree_;
  Result<void> result_;
};

}  // namespace

Result<Tree> read_tree(const Descriptor& root, std::uint64_t device, const Journal& journal) {
  return TreeReader(root, device, journal).read();
}

}  // namespace platform
