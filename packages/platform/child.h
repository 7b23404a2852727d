// Starting programs. A `Child` collects itself when it ends; a `ChildProcess` is for holders that
// do that themselves.
#pragma once

#include <atomic>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "platform/accounts.h"
#include "platform/event.h"

namespace platform {

struct Start {
  std::filesystem::path program = {};  // absolute
  const Descriptor* image = nullptr;   // the file itself, when it was opened and checked before
  std::vector<std::string> arguments = {};  // behind the program's own name
  std::string command_line = {};  // or its name and arguments as one text, see `command_line.h`
  /// "NAME=value"; without it the child gets this program's.
  std::optional<std::vector<std::string>> environment = std::nullopt;
  std::filesystem::path folder = {};  // where it works; empty for this program's
  const Account* account = nullptr;   // whose rights it has, if not this program's
  /// What the child has as 0, 1, 2 and so on; -1 is /dev/null. It has nothing else of ours.
  std::vector<int> descriptors = {-1, -1, -1};
  bool new_session = false;  // in the terminal that the child has as 0, if that is one
};

/// Whether a path leads to a program that we may start.
bool is_program(const std::filesystem::path& path);

/// A child that its holder collects. One that is dropped before that is killed.
class ChildProcess {
 public:
  static Result<ChildProcess> start(const Start& start);
  ChildProcess(ChildProcess&& other) noexcept;
  ~ChildProcess();

  pid_t id() const { return id_; }
  /// Readable as soon as the child has ended.
  int descriptor() const { return process_.number(); }
  bool has_ended() const;
  /// Waits for the end. A child that a signal ended has 128 and the signal's number as exit code.
  std::uint32_t collect();
  /// Ends the child at once, with this exit code. A child that has ended keeps its own. Any thread
  /// may call this, also while another collects.
  void kill(std::uint32_t exit_code) const;

 private:
  ChildProcess(pid_t id, Descriptor process) : id_(id), process_(std::move(process)) {}

  pid_t id_;
  Descriptor process_;
  bool is_collected_ = false;
  mutable std::atomic<std::int64_t> killed_with_ = -1;
};

/// A child, collected when it ends by a thread of its own, whether or not somebody holds this.
class Child {
 public:
  static Result<Child> start(const Start& start);

  pid_t id() const;
  bool has_ended() const;
  Result<std::uint32_t> wait(Patience patience = {}) const;
  void kill(std::uint32_t exit_code) const;

 private:
  struct State;
  explicit Child(std::shared_ptr<State> state) : state_(std::move(state)) {}

  std::shared_ptr<State> state_;
};

}  // namespace platform
