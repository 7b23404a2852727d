#include "tests/run.h"

#include <sys/mman.h>

#include "platform/child.h"
#include "platform/files.h"
#include "tests/machine.h"

namespace test {

Outcome run(const std::filesystem::path& program, std::vector<std::string> arguments) {
  const platform::Descriptor output(memfd_create("output", MFD_CLOEXEC));
  const platform::Descriptor errors(memfd_create("errors", MFD_CLOEXEC));
  const auto child = platform::Child::start({.program = program,
                                             .arguments = std::move(arguments),
                                             .descriptors = {-1, output.number(), errors.number()}})
                         .value();
  const auto exit_code = child.wait({.time = std::chrono::seconds(30)});
  if (!exit_code) child.kill(1);
  return {exit_code.value(), content_of(platform::path_of(output)),
          content_of(platform::path_of(errors))};
}

}  // namespace test
