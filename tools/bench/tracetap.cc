#include <filesystem>
#include <random>

#include "archive/decode.h"
#include "archive/encode.h"
#include "platform/machine_folder.h"
#include "platform/trace_file.h"
#include "tests/helper_host.h"
#include "tools/bench/measure.h"
#include "tracetap/messages.h"
#include "tracetap/sanitizer/event_kinds.h"

namespace {

namespace fs = std::filesystem;
using namespace tracetap;

/// What the kernel reports while threads take turns, each time with a stack of this process.
void add_context_switches(const fs::path& trace, int count) {
  std::minstd_rand random;
  std::uint64_t stack[20];
  for (std::int64_t time = 0; time < count; ++time) {
    platform::TraceEvent change = {
        .provider = kThreadEvents, .opcode = kContextSwitch, .time = time};
    change.add("NewThreadId", static_cast<std::uint32_t>(random() % 1000));
    change.add("OldThreadId", static_cast<std::uint32_t>(random() % 1000));
    platform::append_event(trace, change).value();

    platform::TraceEvent event = {
        .provider = kStackEvents, .opcode = kStack, .flags = 0x40, .time = time};
    event.add("EventTimeStamp", time);
    event.add("StackProcess", getpid());
    event.add("StackThread", getpid());
    for (std::uint64_t& address : stack) address = 0x7FF600000000 + random() % 10'000 * 16;
    event.add("Stack", platform::kBinary, {reinterpret_cast<const char*>(stack), sizeof stack});
    platform::append_event(trace, event).value();
  }
}

}  // namespace

int main() {
  const fs::path machine = platform::machine_folder(), trace = machine / "trace";
  const fs::path recording =
      machine / "traces" / fmt::format("Kestrix-Trace-Production-{}-Kernel", getpid()) / "events";
  test::HelperHost host("Tracetap");
  const auto ask = [&]<class Expected>(const Request& request, Expected) {
    const std::string answer = host.ask(archive::encode(request).value());
    (void)std::get<Expected>(archive::decode<Response>(answer).value());
  };
  const auto start = [&] { ask(StartRecording{.deadline = ~std::uint64_t{0}}, Done()); };
  start();
  fs::copy_file(recording, trace);
  add_context_switches(trace, 200'000);

  SaveCapture request = {.directory = machine};
  const auto save = [&] {
    ask(StopRecording{}, Done());  // a recording is saved once in ten seconds
    start();
    fs::copy_file(trace, recording, fs::copy_options::overwrite_existing);
    ++request.id[0];
    const auto measured = [&] { ask(request, Saved()); };
    return bench::figure_of(measured);
  };

  fmt::print("tracetap: saving what was recorded, without personal data\n");
  bench::report(fmt::format("a trace of {} MB, cleaned and compressed", fs::file_size(trace) >> 20),
                bench::compare(save, bench::running("/usr/bin/zstd", {"-6", "-qf", trace}), 5),
                "zstd -6, which only compresses");
}
