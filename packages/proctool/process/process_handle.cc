#include "proctool/process/process_handle.h"

#include "proctool/command_options.h"

namespace proctool {

binding::Result<std::unique_ptr<ProcessHandle>> ProcessHandle::create(ProcessOptions options) {
  auto input = TRY(ProcessPipe::create());
  auto output = TRY(ProcessPipe::create());
  auto errors = TRY(ProcessPipe::create());
  std::vector<std::string> paths = {input.path, output.path, errors.path};
  auto context = std::make_shared<ProcessContext>(PreparedLaunch{
      std::move(options.command), {std::move(input), std::move(output), std::move(errors)}});
  return std::unique_ptr<ProcessHandle>(new ProcessHandle(std::move(paths), std::move(context)));
}

binding::Result<void> ProcessHandle::check_not_starting() const {
  if (!is_starting_) return {};
  return binding::failure(
      napi_invalid_arg,
      "The same native value cannot be borrowed mutably while another borrow is active");
}

binding::Result<std::vector<std::string>> ProcessHandle::pipe_paths(napi_env) {
  TRY(check_not_starting());
  return pipe_paths_;
}

binding::Result<void> ProcessHandle::destroy() {
  TRY(check_not_starting());
  context_->shut_down();
  return {};
}

}  // namespace proctool

namespace binding {

Result<proctool::ProcessOptions> Js<proctool::ProcessOptions>::read(napi_env env,
                                                                    napi_value value) {
  const Record record(env, value, "ProcessOptions");
  proctool::ProcessOptions options;
  options.command = TRY(proctool::read_command(record));
  options.command.arguments.are_verbatim = TRY(record.required<bool>("windowsVerbatimArguments"));
  return options;
}

}  // namespace binding
