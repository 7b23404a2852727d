// Records for the launcher what the machine and its JavaScript do, and saves it on request, without
// what is private.
#include "helper/frame.h"
#include "platform/packages.h"
#include "tracetap/recorder.h"

namespace {

using Recorder = std::unique_ptr<tracetap::Recorder>;

helper::Result<Recorder> start(const helper::Host& host) {
  const auto package = TRY(helper::attempt(platform::package_of(host.process)));
  return std::make_unique<tracetap::Recorder>(
      tracetap::Launcher{.process = static_cast<std::uint32_t>(host.process.id()),
                         .package = package ? package->full_name : "",
                         .user = host.user});
}

}  // namespace

int main(int argument_count, char** arguments) {
  using namespace tracetap;
  return helper::run_helper(argument_count, arguments,
                            helper::Program<::Recorder, Request, Response>{
                                .component = "Tracetap",
                                .first_line = "Trace recorder initialized",
                                .start = start,
                                .handle = [](::Recorder& recorder, const Request& request) {
                                  return recorder->handle(request);
                                }});
}
