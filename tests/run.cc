#include "tests/run.h"

#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/child.h"

namespace test {
namespace {

std::string content_of(const platform::Descriptor& file) {
  struct stat status = {};
  fstat(file.number(), &status);
  std::string content(static_cast<std::size_t>(status.st_size), '\0');
  content.resize(std::max<ssize_t>(pread(file.number(), content.data(), content.size(), 0), 0));
  return content;
}

}  // namespace

Outcome run(const std::filesystem::path& program, std::vector<std::string> arguments) {
  const platform::Descriptor output(memfd_create("output", MFD_CLOEXEC));
  const platform::Descriptor errors(memfd_create("errors", MFD_CLOEXEC));
  const auto child = platform::Child::start({.program = program,
                                             .arguments = std::move(arguments),
                                             .descriptors = {-1, output.number(), errors.number()}})
                         .value();
  const auto exit_code = child.wait({.time = std::chrono::seconds(30)});
  if (!exit_code) child.kill(1);
  return {exit_code.value(), content_of(output), content_of(errors)};
}

}  // namespace test
