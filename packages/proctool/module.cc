// What the addon shows to JavaScript.
#include "node-binding/exports.h"
#include "proctool/process/start_process.h"
#include "proctool/terminal/pty.h"

namespace proctool {
namespace {

using binding::Function;
using binding::Held;
using binding::Member;
using binding::Result;

Result<bool> stop_process(Held<ProcessHandle> handle) { return handle->stop(); }

Result<void> destroy_process_context(Held<ProcessHandle> handle) { return handle->destroy(); }

/// Only other systems let a program ask for this.
Result<bool> request_user_initiated_thread_priority() { return false; }

/// Only other systems need it; the host calls it everywhere.
Result<void> adopt_child_processes(std::vector<std::int32_t>) { return {}; }

napi_value add_exports(napi_env env, napi_value object) {
  return binding::guarded(env, binding::throw_error, [&]() -> Result<napi_value> {
    const binding::Exports exports(env, object);
    TRY(exports.add_function<Pty::open>("openPty"));
    TRY(exports.add_function<ProcessHandle::create>("createProcessContext"));
    TRY(exports.add_function<StartProcess::create>("startProcess"));
    TRY(exports.add_function<stop_process>("stopProcess"));
    TRY(exports.add_function<destroy_process_context>("destroyProcessContext"));
    TRY(exports.add_function<request_user_initiated_thread_priority>(
        "requestUserInitiatedThreadPriority"));
    TRY(exports.add_function<adopt_child_processes>("adoptChildProcesses"));
    TRY(exports.add_class<Pty>({
        {"pid", Function<&Pty::pid>::callback, Member::Getter},
        {"ack", Function<&Pty::ack>::callback},
        {"close", Function<&Pty::close>::callback},
        {"resize", Function<&Pty::resize>::callback},
        {"write", Function<&Pty::write>::callback},
    }));
    TRY(exports.add_class<ProcessHandle>({
        {"pipePaths", Function<&ProcessHandle::pipe_paths>::callback, Member::Getter},
    }));
    TRY(exports.add_class<StartProcess>({}));
    return object;
  });
}

}  // namespace
}  // namespace proctool

extern "C" NAPI_MODULE_EXPORT napi_value napi_register_module_v1(napi_env env, napi_value exports) {
  return proctool::add_exports(env, exports);
}
