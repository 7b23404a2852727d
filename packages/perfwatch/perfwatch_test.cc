// The program as the launcher uses it, with processes that really work.
#include <fcntl.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <optional>

#include <fmt/format.h>

#include "archive/decode.h"
#include "archive/encode.h"
#include "perfwatch/network/sample_events.h"
#include "platform/process.h"
#include "platform/trace_session.h"
#include "tests/cases.h"
#include "tests/eventually.h"
#include "tests/helper_host.h"
#include "tests/machine.h"
#include "tests/staying_process.h"

namespace perfwatch {
namespace {

namespace fs = std::filesystem;
using enum Action;

template <class Expected>
Expected ask(test::HelperHost& host, Action action, Kind kind) {
  const std::string answer = host.ask(archive::encode(Request{action, kind}).value());
  return std::get<Expected>(archive::decode<Response>(answer).value());
}

TEST(Perfwatch, AnswersAsTheTableTells) {
  for (const auto& row : test::read_cases("perfwatch/exchanges.jsonl")) {
    SCOPED_TRACE(row["name"]);
    const test::Machine machine;
    test::HelperHost host("Perfwatch");
    host.exchange(row["exchange"]);
    EXPECT_EQ(host.close(), 0);
    host.expect_log(row["log"]);
  }
}

TEST(Perfwatch, FindsWhoWritesToDisks) {
  constexpr std::size_t kSize = 8 << 20;
  const test::Machine machine;
  test::HelperHost host("Perfwatch");
  ask<Done>(host, StartCounting, Kind::Disk);
  const test::StayingProcess writer([] {
    char name[] = "/var/tmp/perfwatch-XXXXXX";
    const int file = mkostemp(name, O_CLOEXEC);
    unlink(name);
    const std::string data(kSize, 'x');
    if (write(file, data.data(), data.size()) != kSize || fsync(file) != 0) _exit(1);
  });
  const auto written = [&] {
    for (const DiskUsage& usage : ask<DiskCounts>(host, TakeCounts, Kind::Disk).usages) {
      if (usage.process == writer.id()) return usage.bytes_written;
    }
    return std::uint64_t{0};
  };
  const std::uint64_t bytes = written();
  EXPECT_GE(bytes, kSize);
  EXPECT_LT(bytes, 2 * kSize);
  EXPECT_EQ(written(), 0);
}

TEST(Perfwatch, FindsWhoUsesGraphics) {
  const test::Machine machine;
  const auto set = [&](const std::string& name, std::uint64_t value) {
    machine.write("graphics/" + name, std::to_string(value));
  };
  for (const auto& [name, is_software, nodes] :
       {std::tuple("a", 0, 2), std::tuple("b", 0, 1), std::tuple("software", 1, 1)}) {
    const std::string adapter = name;
    set(adapter + "/can_render", 1);
    set(adapter + "/is_software", is_software);
    set(adapter + "/nodes", nodes);
    set(adapter + "/segments", 2);
    set(adapter + "/is_aperture-1", 1);
  }
  const std::string process = std::to_string(getpid());
  const auto use = [&](std::uint64_t a0, std::uint64_t a1, std::uint64_t b0) {
    set("a/" + process + "/node-0", a0);
    set("a/" + process + "/node-1", a1);
    set("b/" + process + "/node-0", b0);
    set("software/" + process + "/node-0", a0 + a1);
  };
  test::HelperHost host("Perfwatch");
  const auto expect = [&](std::uint64_t time, std::uint64_t memory) {
    const GpuCounts counts = ask<GpuCounts>(host, TakeCounts, Kind::Gpu);
    ASSERT_EQ(counts.usages.size(), time + memory > 0);
    if (counts.usages.empty()) return;
    EXPECT_EQ(counts.usages[0].process, getpid());
    EXPECT_EQ(counts.usages[0].time, time);
    EXPECT_EQ(counts.usages[0].memory, memory);
  };
  use(100, 50, 10);
  ask<Done>(host, StartCounting, Kind::Gpu);
  expect(0, 0);
  use(150, 300, 5);  // the busier node counts, and none can go back
  expect(250, 0);
  set("a/" + process + "/segment-0", 4096);
  set("a/" + process + "/segment-1", 1);
  set("b/" + process + "/segment-0", 1024);
  expect(0, 5120);
  // After a question without an answer the old totals must not count as new.
  fs::remove(machine.folder() / "graphics/a" / process / "node-1");
  expect(0, 5120);
  use(150, 310, 5);
  expect(10, 5120);
}

std::vector<std::string> sessions() {
  auto names = platform::trace_sessions().value();
  std::ranges::sort(names);
  return names;
}
std::string session_of(pid_t host, pid_t helper) {
  return fmt::format("Kestrix-Perfwatch-Production-{}-{}", host, helper);
}

TEST(Perfwatch, CountsNetworkTraffic) {
  const test::Machine machine;
  test::HelperHost host("Perfwatch");
  ask<Done>(host, StartCounting, Kind::Network);
  const std::string session = session_of(getpid(), host.helper());
  ASSERT_EQ(sessions(), std::vector{session});
  const auto report = [&](const platform::TraceEvent& event) {
    platform::append_event(machine.folder() / "traces" / session / "events", event).value();
  };
  // No message can hold the name of this one's program.
  const fs::path nameless = machine.folder() / "\xFF";
  fs::copy_file("/bin/sleep", nameless);
  const auto child = platform::Child::start({.program = nameless, .arguments = {"100"}}).value();
  const auto us = static_cast<ProcessId>(getpid()), parent = static_cast<ProcessId>(getppid());
  report(traffic(static_cast<ProcessId>(child.id()), Direction::Sent, 7));
  report(process_start(4000, u"C:\\alien.exe", geteuid() + 1));
  report(traffic(4000, Direction::Sent, 5));
  report(traffic(us, Direction::Sent, 100));
  report(traffic(us, Direction::Received, 10));
  report(traffic(parent, Direction::Sent, 1));
  machine.write("traces/" + session + "/lost", "3");

  // Events take a moment, and names another.
  std::map<ProcessId, std::pair<std::uint64_t, std::uint64_t>> bytes;
  std::map<ProcessId, std::string> images;
  std::uint32_t lost = 0;
  EXPECT_TRUE(test::eventually([&] {
    const auto counts = ask<NetworkCounts>(host, TakeCounts, Kind::Network);
    for (const NetworkUsage& usage : counts.usages) {
      bytes[usage.process].first += usage.bytes_received;
      bytes[usage.process].second += usage.bytes_sent;
    }
    for (const ProcessImage& image : counts.images) images[image.process] = image.image;
    lost += counts.events_lost;
    return bytes.contains(parent) && images.contains(us);
  }));
  child.kill(0);
  EXPECT_EQ(bytes.size(), 3);
  EXPECT_EQ(bytes[us], std::pair(std::uint64_t{10}, std::uint64_t{100}));
  EXPECT_EQ(images[us], fs::read_symlink("/proc/self/exe"));
  EXPECT_EQ(lost, 3);
  machine.write("traces/" + session + "/lost", "5");
  EXPECT_EQ(ask<NetworkCounts>(host, TakeCounts, Kind::Network).events_lost, 2);

  // Somebody else stops the session.
  host.take_log();
  platform::stop_trace_session(session).value();
  EXPECT_TRUE(test::eventually([&] {
    ask<NetworkCounts>(host, TakeCounts, Kind::Network);
    return !sessions().empty();
  }));
  ask<Done>(host, StopCounting, Kind::Network);
  EXPECT_TRUE(sessions().empty());
  host.expect_log({"warn: The session stopped delivering events, restarting it",
                   "info: Stopped counting Network"});
}

TEST(Perfwatch, StopsSessionsThatOthersLeft) {
  const test::Machine machine;
  constexpr pid_t kGone = 999'999'999;
  const pid_t us = getpid(), other = getppid();
  const std::string prefix = "Kestrix-Perfwatch-Production-";
  std::vector<std::string> staying = {session_of(other, other), prefix + std::to_string(other),
                                      prefix + "x-1", fmt::format("{}+{}-y", prefix, other),
                                      "Other-" + std::to_string(kGone)};
  for (const std::string& name : staying) platform::start_trace_session(name, {}).value();
  for (const std::string& name :
       {session_of(us, other), session_of(other, kGone), session_of(kGone, other)}) {
    platform::start_trace_session(name, {}).value();
  }
  test::HelperHost host("Perfwatch");
  ask<Done>(host, StartCounting, Kind::Network);
  staying.push_back(session_of(us, host.helper()));
  std::ranges::sort(staying);
  EXPECT_EQ(sessions(), staying);
}

TEST(Perfwatch, LeavesNothingWhenTheLauncherIsKilled) {
  const test::Machine machine;
  std::optional<test::StayingProcess> launcher(std::in_place, [] {
    static test::HelperHost host("Perfwatch");
    ask<Done>(host, StartCounting, Kind::Network);
  });
  const std::string name = sessions().at(0);
  const auto helper = platform::Process::open(std::stoi(name.substr(name.rfind('-') + 1)));
  launcher.reset();
  EXPECT_TRUE(helper->wait({.time = std::chrono::seconds(30)}));
  EXPECT_TRUE(sessions().empty());
}

}  // namespace
}  // namespace perfwatch
