#include "tests/machine.h"

#include <cstdlib>
#include <fstream>
#include <system_error>

#include "tests/authority.h"

namespace test {

namespace fs = std::filesystem;

Machine::Machine() {
  char name[] = "/tmp/kestrix-XXXXXX";
  if (!mkdtemp(name)) throw std::system_error(errno, std::generic_category(), name);
  folder_ = name;
  setenv("KESTRIX_MACHINE", name, 1);
  setenv("ProgramFiles", (folder_ / "ProgramFiles").c_str(), 1);
}

Machine::~Machine() {
  unsetenv("KESTRIX_MACHINE");
  unsetenv("ProgramFiles");
  std::error_code ignored;  // a program that still ends may write once more
  fs::remove_all(folder_, ignored);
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

}  // namespace test
