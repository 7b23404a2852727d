// The class `ProcessHandle` as JavaScript sees it.
#pragma once

#include "node-binding/class.h"
#include "proctool/process/process_context.h"

namespace proctool {

struct ProcessOptions {
  Command command;
};

/// Holds a child for the host. When the host forgets it, the child is killed.
class ProcessHandle {
 public:
  static constexpr const char* kClassName = "ProcessHandle";
  static constexpr napi_type_tag kTypeTag = {0x5d0b7e92c4f14a68, 0x9c3e1f87a2d6b054};

  static binding::Result<std::unique_ptr<ProcessHandle>> create(ProcessOptions options);
  ~ProcessHandle() { context_->shut_down(); }

  /// In the order input, output, errors. Refused while the child is being started.
  binding::Result<std::vector<std::string>> pipe_paths(napi_env env);
  /// Refused likewise.
  binding::Result<void> destroy();
  bool stop() { return context_->stop(); }

 private:
  friend class StartProcess;

  ProcessHandle(std::vector<std::string> pipe_paths, std::shared_ptr<ProcessContext> context)
      : pipe_paths_(std::move(pipe_paths)), context_(std::move(context)) {}
  binding::Result<void> check_not_starting() const;

  std::vector<std::string> pipe_paths_;
  std::shared_ptr<ProcessContext> context_;
  bool is_starting_ = false;
};

}  // namespace proctool

template <>
struct binding::Js<proctool::ProcessOptions> {
  static Result<proctool::ProcessOptions> read(napi_env env, napi_value value);
};
