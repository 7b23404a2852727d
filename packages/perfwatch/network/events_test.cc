/*
 * Sends made-up events through `add_event` into a `Traffic` and checks the usages and images that
 * come out; `show_image` and `is_loopback` have tables of their own. `Counting` plays the user of
 * `Traffic`: it takes the unknown processes, looks them up, and hands the findings to `take`. It
 * sorts the results, so the tests don't depend on their order.
 */
#include "perfwatch/network/events.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "perfwatch/network/sample_events.h"

namespace perfwatch {
namespace {

// The first device is the beginning of the second, so a comparison without the backslash behind it
// would show "D:\x.exe" as "C:0\x.exe".
const std::vector<platform::DriveDevice> kDrives = {{"\\Device\\HarddiskVolume3", "C:"},
                                                    {"\\Device\\HarddiskVolume30", "D:"}};

using Usage = std::tuple<ProcessId, std::uint64_t, std::uint64_t>;  // received, sent
using Image = std::pair<ProcessId, std::string>;

/// Counts for the session 2.
struct Counting {
  Traffic traffic{2};
  std::vector<Usage> usages = {};
  std::vector<Image> images = {};

  void add(const platform::TraceEvent& event) { add_event(event, kDrives, traffic); }
  /// `known` is what can be found out about processes that started before.
  void take(const std::unordered_map<ProcessId, ProcessInfo>& known = {}) {
    std::unordered_map<ProcessId, ProcessInfo> looked_up;
    for (const ProcessId process : traffic.take_unknown()) {
      const auto info = known.find(process);
      // A process that can't be found is passed on too, with neither image nor session.
      looked_up.emplace(process, info == known.end() ? ProcessInfo() : info->second);
    }
    const Traffic::Counts counts = traffic.take(std::move(looked_up));
    usages.clear();
    images.clear();
    for (const auto& [process, received, sent] : counts.usages) {
      usages.emplace_back(process, received, sent);
    }
    for (const auto& [process, image] : counts.images) images.emplace_back(process, image);
    std::ranges::sort(usages);
    std::ranges::sort(images);
  }
};

TEST(Events, CountTheLaunchersSessionAndTheMachines) {
  using enum Direction;
  Counting counting;
  // Processes 30 and 31 have no start event, so only this look-up tells their sessions, 2 and 3.
  const std::unordered_map<ProcessId, ProcessInfo> known = {{30, {"C:\\old.exe", 2}},
                                                            {31, {"C:\\other.exe", 3}}};
  counting.add(process_start(10, u"\\Device\\HarddiskVolume3\\new.exe", 2));
  counting.add(traffic(10, Sent, 100));
  counting.add(traffic(10, Received, 50));
  counting.add(process_start(11, u"\\Device\\HarddiskVolume3\\alien.exe", 3));
  counting.add(traffic(11, Sent, 100));
  counting.add(traffic(11, Sent, 100));
  // Session 0 is the machine's and counts beside session 2, while process 11 of session 3 doesn't.
  counting.add(process_start(12, u"\\Device\\HarddiskVolume3\\svc.exe", 0));
  counting.add(traffic(12, Received, 5));
  counting.add(traffic(30, Sent, 7));
  counting.add(traffic(31, Sent, 8));
  counting.add(traffic(32, Sent, 9));  // has ended since
  counting.add(traffic(30, Sent, 1000, {"\x7F\x00\x00\x01", 4}));
  counting.take(known);
  // Process 32 is in no look-up: its bytes count, but it has no image below.
  EXPECT_EQ(counting.usages,
            (std::vector<Usage>{{10, 50, 100}, {12, 5, 0}, {30, 0, 7}, {32, 0, 9}}));
  EXPECT_EQ(counting.images,
            (std::vector<Image>{{10, "C:\\new.exe"}, {12, "C:\\svc.exe"}, {30, "C:\\old.exe"}}));

  // Usages begin anew with each take, so 30 has 1 byte and not 8, and its image isn't told a
  // second time.
  counting.add(traffic(30, Sent, 1));
  counting.add(traffic(31, Sent, 1));
  counting.take(known);
  EXPECT_EQ(counting.usages, (std::vector<Usage>{{30, 0, 1}}));
  EXPECT_TRUE(counting.images.empty());

  // Another user's process has got the id.
  counting.add(process_start(30, u"\\Device\\HarddiskVolume3\\reused.exe", 3));
  // `known` still has 30 in session 2, but the start event put it into session 3, and the event
  // wins.
  counting.add(traffic(30, Sent, 1));
  counting.take(known);
  EXPECT_TRUE(counting.usages.empty());
}

TEST(Events, KnowBetterThanALookUp) {
  Counting counting;
  counting.add(traffic(30, Direction::Sent, 7));
  ASSERT_TRUE(counting.traffic.take_unknown().contains(30));
  // Another process gets the id while the first is looked up.
  counting.add(process_start(30, u"C:\\new.exe", 2));
  // The finding about the first process comes too late. If it replaced what the start event told,
  // process 30 would be in session 3, and the 5 bytes below would be missing.
  counting.traffic.take({{30, {"C:\\old.exe", 3}}});
  counting.add(traffic(30, Direction::Sent, 5));
  counting.take();
  EXPECT_EQ(counting.usages, (std::vector<Usage>{{30, 0, 5}}));
  EXPECT_EQ(counting.images, (std::vector<Image>{{30, "C:\\new.exe"}}));
}

TEST(Events, AreIgnoredWhenTheyAreTooShort) {
  Counting counting;
  platform::TraceEvent event = traffic(1, Direction::Sent, 100);
  // One byte less is too short for two addresses of 4 bytes.
  event.payload.pop_back();
  counting.add(event);
  // This id asks for 8 + 2 * 16 = 40 bytes, so the same payload is too short again.
  event.id = 26;  // with the longer addresses of IPv6
  counting.add(event);
  counting.take();
  EXPECT_TRUE(counting.usages.empty());
}

TEST(Events, ShowImagesAsUsersKnowThem) {
  // The last two rows stay as they are: one is on a device without a drive, the other is a device
  // with no backslash behind it.
  const std::pair<const char*, const char*> rows[] = {
      {"\\Device\\HarddiskVolume3\\a\\b.exe", "C:\\a\\b.exe"},
      {"\\Device\\HarddiskVolume30\\x.exe", "D:\\x.exe"},
      {"\\Device\\Mup\\srv\\share\\c.exe", "\\\\srv\\share\\c.exe"},
      {"\\Device\\HarddiskVolume4\\d.exe", "\\Device\\HarddiskVolume4\\d.exe"},
      {"\\Device\\HarddiskVolume3", "\\Device\\HarddiskVolume3"},
  };
  for (const auto& [image, shown] : rows) EXPECT_EQ(show_image(image, kDrives), shown);
}

TEST(Events, KnowTheMachinesOwnAddresses) {
  const std::pair<const char*, bool> rows[] = {
      {"127.0.0.1", true},    {"127.255.0.9", true},
      {"128.0.0.1", false},   {"::1", true},
      {"::2", false},         {"::ffff:127.1.2.3", true},
      {"::127.0.0.1", false}, {"::ffff:10.0.0.1", false},
  };
  for (const auto& [text, expected] : rows) {
    const bool is_v4 = !std::string_view(text).contains(':');
    std::array<std::uint8_t, 16> address;
    ASSERT_EQ(inet_pton(is_v4 ? AF_INET : AF_INET6, text, address.data()), 1);
    // `inet_pton` fills only 4 bytes for IPv4, so no more than those are passed on.
    EXPECT_EQ(is_loopback(std::span(address).first(is_v4 ? 4 : 16)), expected) << text;
  }
}

}  // namespace
}  // namespace perfwatch
