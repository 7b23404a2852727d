#include <cstdio>
#include <string_view>

#include "hostwarden/index/usn_read.h"

int main(int count, char** arguments) {
  if (count < 2 || std::string_view(arguments[1]) != "usn-read") return 1;
  const auto result = hostwarden::usn_read({});
  if (result) return 0;
  std::fprintf(stderr, "Error: %s\n", result.error().with_causes().c_str());
  return 1;
}
