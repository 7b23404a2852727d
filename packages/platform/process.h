// Programs that run already, whoever started them.
#pragma once

#include <filesystem>
#include <optional>
#include <vector>

#include "platform/event.h"

namespace platform {

/// A process, held so that its id can't come to mean another.
class Process {
 public:
  /// Fails with `kInvalidParameter` where no process has the id.
  static Result<Process> open(pid_t id);
  /// The one that connected the other end of a socket. Fails with `kInvalidParameter` where it has
  /// gone, whoever has its id now.
  static Result<Process> behind(int socket);

  pid_t id() const { return id_; }
  bool has_ended() const;
  Result<void> wait(Patience patience = {}) const;
  /// In clock ticks since the system started.
  Result<std::uint64_t> start_time() const;

 private:
  Process(pid_t id, Descriptor descriptor) : id_(id), descriptor_(std::move(descriptor)) {}

  pid_t id_;
  Descriptor descriptor_;
};

/// The same for this process.
std::uint64_t own_start_time();
pid_t own_id();
uid_t own_user();
bool is_main_thread();
/// Whoever started this program may have had it forget its children as soon as they end. From now
/// on it keeps them until it has learnt how they ended.
void keep_ended_children();
/// Waits for the end of a child, and has the system forget it.
void collect_child(pid_t id);

/// Whether a process has the id at the moment.
bool is_running(std::uint32_t id);
/// The process that started another; none where that is gone.
std::optional<std::uint32_t> parent_of(std::uint32_t id);

/// What the system counts of a process.
struct ProcessFigures {
  std::uint64_t start_time;  // in clock ticks since the system started
  std::uint32_t threads;
  /// Page faults of the children whose end it has waited for. Every program has some.
  std::uint64_t faults_of_children;
};
/// None where the process has ended.
std::optional<ProcessFigures> figures_of(std::uint32_t id);

/// The ids of the processes that run now, and those of the threads of one.
Result<std::vector<std::uint32_t>> process_ids();
Result<std::vector<std::uint32_t>> thread_ids(std::uint32_t process);

/// The processes that a user runs now.
Result<std::vector<Process>> processes_of(uid_t user);

/// The program that a process runs: the open file, and where it stands.
struct ProcessImage {
  Descriptor file;
  std::filesystem::path path;
};

/// Fails with `kFileNotFound` where another file stands at the image's path by now: anyone can
/// mount one over it.
Result<ProcessImage> image_of(const Process& process);

}  // namespace platform
