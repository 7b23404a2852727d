#include "hostwarden/scan/search_paths.h"

#include <gtest/gtest.h>

#include "tests/machine.h"

namespace hostwarden {
namespace {

TEST(SearchPaths, LeadToTheDrivesThatCanBeIndexed) {
  const test::Machine machine;
  for (const char* drive : {"C", "D", "E", "F"}) {
    std::filesystem::create_directories(machine.folder() / "drives" / drive);
  }
  machine.write("volumes/E.type", "exFAT");
  machine.write("volumes/F.type", "ntfs");

  const std::pair<std::set<std::string>, std::vector<char>> rows[] = {
      {{R"(D:\x)", R"(C:\y)", R"(C:\Users)"}, {'C', 'D'}},
      {{R"(E:\x)", R"(F:\x)", R"(Z:\x)", R"(\\srv\share\a)", R"(rel\x)", "", R"(1:\x)"}, {}},
      {{R"(c:\x)", R"(\\?\C:\x)", R"(\\.\d:\x)", R"(\\?\UNC\srv\share)"}, {'C', 'D'}},
  };
  for (const auto& [paths, drives] : rows) EXPECT_EQ(ntfs_volumes(plain_paths(paths)), drives);
}

}  // namespace
}  // namespace hostwarden
