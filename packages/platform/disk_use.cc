#include "platform/disk_use.h"

#include <algorithm>
#include <charconv>

#include <fmt/format.h>

#include "platform/files.h"
#include "platform/process.h"

namespace platform {
namespace {

DiskBytes operator+(const DiskBytes& a, const DiskBytes& b) {
  return {a.read + b.read, a.written + b.written};
}
DiskBytes operator-(const DiskBytes& a, const DiskBytes& b) {
  return {a.read - b.read, a.written - b.written};
}

/// A process or thread has a file of its figures.
DiskBytes read_figures(const std::string& file) {
  const std::string text = read_kernel_file(file);
  const auto figure = [&](std::string_view name) {
    std::int64_t value = 0;
    if (const std::size_t at = text.find(name); at != text.npos) {
      std::from_chars(&text[at + name.size()], &text.back(), value);
    }
    return value;
  };
  // What was deleted before it reached the disk counts for whoever deleted it.
  return {figure("\nread_bytes: "),
          figure("\nwrite_bytes: ") - figure("\ncancelled_write_bytes: ")};
}

}  // namespace

DiskBytes counted_disk_bytes(std::uint32_t process) {
  return read_figures(fmt::format("/proc/{}/io", process));
}

void DiskUse::update(std::uint32_t process, DiskBytes counted, std::uint64_t faults_of_children) {
  if (counted == counted_ && faults_of_children == faults_of_children_) return;
  DiskBytes growth_of_threads;
  std::map<std::uint32_t, DiskBytes> threads;
  for (const std::uint32_t thread : thread_ids(process).value_or(std::vector<std::uint32_t>())) {
    threads[thread] = read_figures(fmt::format("/proc/{}/task/{}/io", process, thread));
    growth_of_threads = growth_of_threads + threads[thread] - threads_[thread];
  }
  DiskBytes growth = counted - counted_;
  if (faults_of_children != faults_of_children_) {
    // What a child did that has ended can't be told from what threads did that have ended.
    growth = growth_of_threads;
    counted = counted_disk_bytes(process);  // it may have lacked the child
  }
  own_.read += std::max<std::int64_t>(growth.read, 0);
  own_.written += std::max<std::int64_t>(growth.written, 0);
  counted_ = counted;
  threads_ = std::move(threads);
  faults_of_children_ = faults_of_children;
}

}  // namespace platform
