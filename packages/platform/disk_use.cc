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

DiskBytes counted_for_threads(std::uint32_t process) {
  DiskBytes sum;
  for (const std::uint32_t thread : thread_ids(process).value_or(std::vector<std::uint32_t>())) {
    sum = sum + read_figures(fmt::format("/proc/{}/task/{}/io", process, thread));
  }
  return sum;
}

}  // namespace

DiskBytes counted_disk_bytes(std::uint32_t process) {
  return read_figures(fmt::format("/proc/{}/io", process));
}

void DiskUse::update(std::uint32_t process, DiskBytes counted, std::uint64_t faults_of_children) {
  DiskBytes now = counted;
  if (faults_of_children != faults_of_children_) {
    // What came from children can't be told from what threads did that have ended since.
    const DiskBytes threads = counted_for_threads(process);
    now = threads + ended_;
    counted = counted_disk_bytes(process);  // again, since it may lack a child
    ended_ = counted - threads;
    faults_of_children_ = faults_of_children;
  }
  const DiskBytes growth = now - counted_;
  own_.read += std::max<std::int64_t>(growth.read, 0);
  own_.written += std::max<std::int64_t>(growth.written, 0);
  counted_ = counted;
}

}  // namespace platform
