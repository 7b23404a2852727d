// Records for the launcher what the machine and its JavaScript do, and saves it on request, without
// what is private.
#include "helper/frame.h"
#include "platform/packages.h"
#include "tracetap/recorder.h"

// Hands `run_helper` two callbacks that share one `Recorder`: the first builds it, the second
// passes requests to it.
int main(int argument_count, char** arguments) {
  using namespace tracetap;
  using State = std::unique_ptr<Recorder>;
  // The state is a pointer because a `Recorder` can't be moved: it holds a mutex, and its thread
  // keeps its address. A host without a package gets an empty name; a lookup that fails stops the
  // start.
  const auto start = [](const helper::Host& host) -> helper::Result<State> {
    const auto package = TRY(helper::attempt(platform::package_of(host.process)));
    return std::make_unique<Recorder>(
        Launcher{.process = static_cast<std::uint32_t>(host.process.id()),
                 .package = package ? package->full_name : "",
                 .user = host.user});
  };
  // Needs no lock here, as `Recorder::handle` takes its own.
  const auto handle = [](State& recorder, const Request& request) {
    return recorder->handle(request);
  };
  return helper::run_helper(
      argument_count, arguments,
      helper::Program<State, Request, Response>{.component = "Tracetap",
                                                .first_line = "Trace recorder initialized",
                                                .start = start,
                                                .handle = handle});
}
