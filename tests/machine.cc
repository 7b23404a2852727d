#include "tests/machine.h"

#include <cstdlib>
#include <fstream>
#include <system_error>

namespace test {

namespace fs = std::filesystem;

Machine::Machine() {
  char name[] = "/tmp/kestrix-XXXXXX";
  if (!mkdtemp(name)) throw std::system_error(errno, std::generic_category(), name);
  folder_ = name;
  setenv("KESTRIX_MACHINE", name, 1);
}

Machine::~Machine() {
  unsetenv("KESTRIX_MACHINE");
  std::error_code ignored;  // a program that still ends may write once more
  fs::remove_all(folder_, ignored);
}

fs::path Machine::write(const fs::path& name, std::string_view content) const {
  const fs::path file = folder_ / name;
  fs::create_directories(file.parent_path());
  std::ofstream(file, std::ios::binary) << content;
  return file;
}

fs::path finished(std::string_view name) { return fs::path(DIST_DIRECTORY) / name; }

}  // namespace test
