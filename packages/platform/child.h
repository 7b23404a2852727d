// Starting programs.
#pragma once

#include <filesystem>
#include <functional>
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
  /// "NAME=value"; without it the child gets this program's.
  std::optional<std::vector<std::string>> environment = std::nullopt;
  std::filesystem::path folder = {};  // where it works; empty for this program's
  const Account* account = nullptr;   // whose rights it has, if not this program's
  /// What the child has as 0, 1, 2 and so on; -1 is /dev/null. It has nothing else of ours.
  std::vector<int> descriptors = {-1, -1, -1};
  bool new_session = false;
};

/// A child, collected when it ends by a thread of its own, whether or not somebody holds this.
class Child {
 public:
  /// Called once with the exit code, on that thread.
  using OnExit = std::function<void(std::uint32_t)>;

  static Result<Child> start(const Start& start, OnExit on_exit = {});

  pid_t id() const;
  /// The exit code. A child that a signal ended has 128 and the signal's number.
  Result<std::uint32_t> wait(Patience patience = {}) const;
  /// Ends the child at once, with this exit code. A child that has ended keeps its own.
  void kill(std::uint32_t exit_code) const;

 private:
  struct State;
  explicit Child(std::shared_ptr<State> state) : state_(std::move(state)) {}

  std::shared_ptr<State> state_;
};

}  // namespace platform
