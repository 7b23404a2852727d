#include "perfwatch/network/image_queue.h"

#include <gtest/gtest.h>

namespace perfwatch {
namespace {

TEST(ImageQueue, GivesNoMoreThanFits) {
  ImageQueue queue;
  for (std::uint32_t i = 0; i < 3000; ++i) queue.add({i, std::string(40, 'x')});
  for (std::uint32_t take = 0; take < 3; ++take) {
    const auto images = queue.take();
    ASSERT_EQ(images.size(), 472);
    EXPECT_EQ(images.front().process, take * 472);
  }

  // A short one behind one that doesn't fit must wait, too.
  ImageQueue full;
  for (std::uint32_t i = 0; i < 11; ++i) full.add({i, std::string(2048, 'x')});
  full.add({11, std::string(1950, 'x')});
  full.add({12, "a.exe"});
  EXPECT_EQ(full.take().size(), 11);
  EXPECT_EQ(full.take().size(), 2);
}

TEST(ImageQueue, ShortensVeryLongPaths) {
  const std::string long_name(2049, 'a');
  std::string umlauts;
  for (int i = 0; i < 1100; ++i) umlauts += "ä";
  const std::pair<std::string, std::string> rows[] = {
      {"C:\\" + std::string(2040, 'a') + "\\b.exe", "b.exe"},
      {std::string(2048, 'a'), std::string(2048, 'a')},
      {long_name, std::string(512, 'a')},
      {long_name + "\\", ""},
      {umlauts, umlauts.substr(0, 1024)},
  };
  for (const auto& [image, shortened] : rows) {
    ImageQueue queue;
    queue.add({1, image});
    EXPECT_EQ(queue.take().at(0).image, shortened);
  }
}

}  // namespace
}  // namespace perfwatch
