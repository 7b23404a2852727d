// How the launcher talks to the service and to its helpers: a module that it loads. Whoever wants a
// helper makes two pipes for it, asks the service to start it, and closes them to let it go.
#include <optional>

#include <fmt/format.h>

#include "archive/decode.h"
#include "archive/encode.h"
#include "hostwarden/control/messages.h"
#include "hostwarden/control/server.h"
#include "hostwarden/scan/messages.h"
#include "hostwarden/scan/scanner_pipe.h"
#include "node-binding/exports.h"
#include "perfwatch/messages.h"
#include "sysknob/messages.h"
#include "tracetap/messages.h"

namespace launcher {
namespace {

using binding::Result;
using hostwarden::HelperKind;
using platform::MessagePipe;
using platform::MessagePipeServer;

constexpr platform::Patience kPatience = {.time = std::chrono::minutes(1)};
constexpr std::size_t kLongestAnswer = 65'536;

const std::string& text_of(const hostwarden::Failed& failure) { return failure.detail; }
const std::string& text_of(const auto& failure) { return failure.text; }

template <class T>
Result<T> call(platform::Result<T> result) {
  if (!result) return binding::failure(platform::with_os_error(result.error()));
  if constexpr (std::is_void_v<T>) {
    return {};
  } else {
    return *std::move(result);
  }
}

/// The answer to a request, unless it tells of a failure.
template <class Answer, class Failed, class Request>
Result<Answer> ask(MessagePipe& pipe, const Request& request) {
  TRY(call(pipe.write(archive::encode(request).value(), kPatience)));
  const std::string_view bytes = TRY(call(pipe.read(kLongestAnswer, kPatience)));
  const auto answer = archive::decode<Answer>(bytes).value();
  if (const auto* failed = std::get_if<Failed>(&answer)) return binding::failure(text_of(*failed));
  return answer;
}

/// Has the service start a helper, and returns its process.
Result<std::uint32_t> launch(HelperKind helper, std::vector<std::string> arguments = {}) {
  using namespace hostwarden;
  MessagePipe service = TRY(call(MessagePipe::connect(kControlPipe)));
  const ControlRequest request = Launch{helper, std::move(arguments)};
  const auto reply = TRY((ask<ControlReply, Failed>(service, request)));
  return std::get<Launched>(reply).process;
}

struct Helper {
  MessagePipe requests;
  MessagePipe log;

  static Result<Helper> start(HelperKind kind) {
    const auto create = [&](std::string_view purpose) {
      const auto name = fmt::format("Kestrix{}{}.{}", hostwarden::name(kind), purpose, getpid());
      return call(MessagePipeServer::create(name, platform::PipeAccess::Owner, 1));
    };
    MessagePipeServer requests = TRY(create("RPC")), log = TRY(create("RPCLog"));
    TRY(launch(kind));
    return Helper{TRY(call(requests.accept(kPatience))), TRY(call(log.accept(kPatience)))};
  }
};

/// The paths of all files below a folder, such as `\\.\C:\notes\a.txt` below `C:\notes`.
Result<std::vector<std::string>> find_files(std::string folder) {
  using namespace hostwarden;
  TRY(launch(HelperKind::NtfsScanner));
  MessagePipe scanner = TRY(call(MessagePipe::connect(kScannerPipe)));
  const ScanRequest request = Refresh{{.search_paths = {folder}, .include_hidden_files = true}};
  TRY(call(scanner.write(archive::encode(request).value())));
  std::vector<std::string> paths;
  while (true) {
    const std::string_view message = TRY(call(scanner.read(kLongestScanMessage, kPatience)));
    const auto entry = archive::decode<ScanMessage>(message).value();
    if (std::holds_alternative<End>(entry)) return paths;
    paths.emplace_back(std::get<Entry>(entry).file.path);
  }
}

/// Whether the camera is muted now.
Result<bool> toggle_camera() {
  using namespace sysknob;
  Helper helper = TRY(Helper::start(HelperKind::Sysknob));
  const Request request = ToggleCameraMute{};
  const auto response = TRY((ask<Response, Failed>(helper.requests, request)));
  return std::get<CameraMuted>(response).muted;
}

/// Saves what the machine did in the last moments.
Result<void> save_trace(std::string folder) {
  using namespace tracetap;
  Helper helper = TRY(Helper::start(HelperKind::Tracetap));
  const Request requests[] = {StartRecording{~std::uint64_t{0}}, SaveCapture{.directory = folder}};
  for (const Request& request : requests) {
    TRY((ask<Response, Failed>(helper.requests, request)));
  }
  return {};
}

std::optional<Helper> disk_watcher;

Result<void> watch_disks() {
  using namespace perfwatch;
  disk_watcher.emplace(TRY(Helper::start(HelperKind::Perfwatch)));
  const Request request = {Action::StartCounting, Kind::Disk};
  TRY((ask<Response, Failed>(disk_watcher->requests, request)));
  return {};
}

/// How much this process has written since then.
Result<std::uint32_t> bytes_written() {
  using namespace perfwatch;
  const Request request = {Action::TakeCounts, Kind::Disk};
  const auto response = TRY((ask<Response, Failed>(disk_watcher->requests, request)));
  disk_watcher.reset();
  for (const DiskUsage& usage : std::get<DiskCounts>(response).usages) {
    if (usage.process == static_cast<std::uint32_t>(getpid())) return usage.bytes_written;
  }
  return 0;
}

/// A program with the rights to press keys in other programs' windows. Returns its process.
Result<std::uint32_t> start_key_presser() {
  return launch(HelperKind::UiAccessHelper, {std::to_string(getpid()), "1"});
}

napi_value add_exports(napi_env env, napi_value object) {
  return binding::guarded(env, binding::throw_error, [&]() -> Result<napi_value> {
    const binding::Exports exports(env, object);
    TRY(exports.add_function<find_files>("findFiles"));
    TRY(exports.add_function<toggle_camera>("toggleCamera"));
    TRY(exports.add_function<save_trace>("saveTrace"));
    TRY(exports.add_function<watch_disks>("watchDisks"));
    TRY(exports.add_function<bytes_written>("bytesWritten"));
    TRY(exports.add_function<start_key_presser>("startKeyPresser"));
    return object;
  });
}

}  // namespace
}  // namespace launcher

extern "C" NAPI_MODULE_EXPORT napi_value napi_register_module_v1(napi_env env, napi_value exports) {
  return launcher::add_exports(env, exports);
}
