#include "tracetap/capture.h"

#include <fmt/format.h>

#include "helper/staging_folder.h"
#include "log/event.h"
#include "platform/files.h"
#include "tracetap/capture_folder.h"
#include "tracetap/compress.h"
#include "tracetap/sanitizer/event_kinds.h"
#include "tracetap/sanitizer/sanitize_trace.h"

namespace tracetap {
namespace {

namespace fs = std::filesystem;
using helper::attempt, helper::because, helper::Failure, helper::Result;

constexpr helper::Staging kStaging = {
    .prefix = "Kestrix-Trace-",
    .making = "create private trace staging directory",
    .keeping = "Could not remove private trace staging",
};
constexpr const char* kKernelFile = "kernel.etl.zst";
constexpr const char* kJavaScriptFile = "javascript.etl.zst";

/// Has the machine tell what ran before the recording began, or the trace can't be understood.
Result<void> request_rundown(const std::string& session, std::uint32_t launcher) {
  const auto enabled =
      attempt(platform::enable_trace_provider(session, {.provider = kRundownEvents,
                                                        .level = 5,
                                                        .keywords = 0x118,
                                                        .filter = std::to_string(launcher)}));
  if (!enabled) {
    logging::warn("tracetap::etw",
                  "Could not complete host CLR rundown; saving available trace data: " +
                      enabled.error().on_one_line());
  }
  return attempt(platform::capture_trace_state(session));
}

Result<void> remove_file(const fs::path& file) {
  std::error_code error;
  if (fs::remove(file, error); !error) return {};
  return Failure(because(platform::error_from(error.value())));
}

/// Puts the sanitized and compressed trace in the place of the raw one and returns its size.
Result<std::uint64_t> finish(const fs::path& trace, const fs::path& finished, std::uint64_t most,
                             std::uint64_t since_ms, std::optional<StackFilter> stacks) {
  const fs::path sanitized = trace.parent_path() / "filtered.etl";
  TRY(attempt(sanitize_trace(trace, sanitized, since_ms, std::move(stacks)),
              "sanitize trace and filter activity"));
  TRY(remove_file(trace));
  const std::uint64_t size = TRY(compress(sanitized, finished, most));
  TRY(remove_file(sanitized));
  return size;
}

std::string folder_name(const SaveCapture& request) {
  std::string name;
  for (const std::uint8_t byte : request.id) name += fmt::format("{:02x}", byte);
  return name;
}

}  // namespace

Result<Saved> save_capture(const SaveCapture& request, const Sessions& sessions,
                           const Launcher& launcher) {
  const auto staging = TRY(helper::StagingFolder::create(kStaging));
  const fs::path kernel = staging.path() / "kernel.etl";
  const fs::path javascript = staging.path() / "javascript.etl";
  TRY(request_rundown(sessions.kernel.name(), launcher.process));
  const std::uint32_t kernel_lost =
      TRY(attempt(take_snapshot(sessions.kernel.name(), kernel), "snapshot kernel recording"));
  const std::uint32_t javascript_lost = TRY(attempt(
      take_snapshot(sessions.javascript.name(), javascript), "snapshot JavaScript recording"));

  const std::uint64_t size =
      TRY(finish(kernel, staging.path() / kKernelFile, kLargestCapture, request.since_ms,
                 stack_filter_for(kernel, launcher.process)));
  TRY(finish(javascript, staging.path() / kJavaScriptFile, kLargestCapture - size, request.since_ms,
             std::nullopt));

  CaptureFile files[] = {{kKernelFile, {}}, {kJavaScriptFile, {}}};
  for (CaptureFile& file : files) {
    file.content = TRY(attempt(platform::open_file(staging.path() / file.name)));
  }
  TRY(write_capture(files, fs::path(request.directory) / folder_name(request), launcher.user));
  return Saved{kernel_lost, javascript_lost};
}

}  // namespace tracetap
