// What the launcher asks of `perfwatch`, and what it answers.
#pragma once

#include <cstdint>
#include <string>
#include <tuple>
#include <variant>
#include <vector>

namespace perfwatch {

enum class Action { StartCounting, TakeCounts, StopCounting };
constexpr int choice_count(Action) { return 3; }
enum class Kind { Network, Disk, Gpu };
constexpr int choice_count(Kind) { return 3; }

struct Request {
  Action action = Action::StartCounting;
  Kind kind = Kind::Network;
  static constexpr std::tuple kFields{&Request::action, &Request::kind};
};

/// A process is told by its id and, as ids come back, by when it started: in 100 ns since 1601.
struct NetworkUsage {
  std::uint32_t process = 0;
  std::uint64_t bytes_received = 0;
  std::uint64_t bytes_sent = 0;
  static constexpr std::tuple kFields{&NetworkUsage::process, &NetworkUsage::bytes_received,
                                      &NetworkUsage::bytes_sent};
};
struct DiskUsage {
  std::uint32_t process = 0;
  std::uint64_t start_time = 0;
  std::uint64_t bytes_read = 0;
  std::uint64_t bytes_written = 0;
  static constexpr std::tuple kFields{&DiskUsage::process, &DiskUsage::start_time,
                                      &DiskUsage::bytes_read, &DiskUsage::bytes_written};
};
struct GpuUsage {
  std::uint32_t process = 0;
  std::uint64_t start_time = 0;
  std::uint64_t time = 0;    // in 100 ns
  std::uint64_t memory = 0;  // in bytes, as it is now
  static constexpr std::tuple kFields{&GpuUsage::process, &GpuUsage::start_time, &GpuUsage::time,
                                      &GpuUsage::memory};
};
/// Which program a process runs.
struct ProcessImage {
  std::uint32_t process = 0;
  std::string image;
  static constexpr std::tuple kFields{&ProcessImage::process, &ProcessImage::image};
};

struct Done {};
struct NetworkCounts {
  std::uint64_t elapsed_ms = 0;
  std::uint32_t events_lost = 0;
  std::vector<NetworkUsage> usages;
  std::vector<ProcessImage> images;  // of processes that weren't told before
  static constexpr std::tuple kFields{&NetworkCounts::elapsed_ms, &NetworkCounts::events_lost,
                                      &NetworkCounts::usages, &NetworkCounts::images};
};
struct DiskCounts {
  std::uint64_t elapsed_ms = 0;
  std::vector<DiskUsage> usages;
  static constexpr std::tuple kFields{&DiskCounts::elapsed_ms, &DiskCounts::usages};
};
struct GpuCounts {
  std::uint64_t elapsed_ms = 0;
  std::vector<GpuUsage> usages;
  static constexpr std::tuple kFields{&GpuCounts::elapsed_ms, &GpuCounts::usages};
};
struct Failed {
  std::string text;
  static constexpr std::tuple kFields{&Failed::text};
};
using Response = std::variant<Done, NetworkCounts, DiskCounts, GpuCounts, Failed>;

}  // namespace perfwatch
