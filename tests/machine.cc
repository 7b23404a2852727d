#include "tests/machine.h"

#include <cstdlib>
#include <fstream>
#include <system_error>

#include <fmt/format.h>

#include "platform/files.h"
#include "platform/process.h"
#include "tests/authority.h"
#include "tests/launcher.h"

namespace test {

namespace fs = std::filesystem;

namespace {

/// Ends the programs that have this in their environment. Returns whether there were any.
bool end_programs_with(const std::string& variable) {
  bool found = false;
  const std::vector<std::uint32_t> processes = platform::process_ids().value();
  for (const std::uint32_t id : processes) {
    const auto environment = platform::read_kernel_file(fmt::format("/proc/{}/environ", id));
    if (!environment.contains(variable + '\0')) continue;
    end(static_cast<pid_t>(id));
    found = true;
  }
  return found;
}

}  // namespace

Machine::Machine() {
  char name[] = "/tmp/kestrix-XXXXXX";
  if (!mkdtemp(name)) throw std::system_error(errno, std::generic_category(), name);
  folder_ = name;
  setenv("KESTRIX_MACHINE", name, 1);
}

Machine::~Machine() {
  unsetenv("KESTRIX_MACHINE");
  // Each may have started another before it ended.
  while (end_programs_with("KESTRIX_MACHINE=" + folder_.native())) {
  }
  fs::remove_all(folder_);
}

fs::path Machine::write(const fs::path& name, std::string_view content) const {
  const fs::path file = folder_ / name;
  fs::create_directories(file.parent_path());
  std::ofstream(file, std::ios::binary) << content;
  return file;
}

void Machine::sign(const fs::path& program, const Signature& signature) const {
  if (!signature.trusted) return Authority("Stranger").sign(program, signature);
  if (!authority_) {
    authority_ = std::make_unique<Authority>("Test authority");
    write("trust/authority.pem", authority_->certificate());
  }
  authority_->sign(program, signature);
}

fs::path Machine::install(const fs::path& program, const fs::path& target,
                          const Signature& signature) const {
  fs::create_directories(target.parent_path());
  fs::copy_file(program, target, fs::copy_options::overwrite_existing);
  sign(target, signature);
  return target;
}

fs::path finished(std::string_view name) { return fs::path(DIST_DIRECTORY) / name; }

std::string content_of(const fs::path& file) {
  std::ifstream content(file, std::ios::binary);
  return {std::istreambuf_iterator<char>(content), {}};
}

}  // namespace test
