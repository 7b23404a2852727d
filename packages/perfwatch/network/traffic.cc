#include "perfwatch/network/traffic.h"

#include <utility>

namespace perfwatch {

void Traffic::add_process(ProcessId process, ProcessInfo info) {
  const std::lock_guard lock(mutex_);
  for (Processes* processes : {&unknown_, &accepted_, &rejected_}) processes->erase(process);
  if (started_.size() >= kMostProcesses) started_.clear();
  started_.insert_or_assign(process, std::move(info));
}

void Traffic::add_bytes(ProcessId process, Direction direction, std::uint32_t bytes) {
  const std::lock_guard lock(mutex_);
  if (!is_counted(process)) return;
  NetworkUsage& usage = usages_[process];
  usage.process = process;
  (direction == Direction::Received ? usage.bytes_received : usage.bytes_sent) += bytes;
}

bool Traffic::is_counted(ProcessId process) {
  if (rejected_.contains(process)) return false;
  if (accepted_.contains(process)) return true;
  if (auto started = started_.extract(process)) {
    return classify(process, std::move(started.mapped()));
  }
  insert(unknown_, process);
  return true;
}

bool Traffic::classify(ProcessId process, ProcessInfo info) {
  if (info.session && *info.session != session_ && *info.session != 0) {
    insert(rejected_, process);
    usages_.erase(process);
    return false;
  }
  insert(accepted_, process);
  if (info.image) images_.push_back({process, *std::move(info.image)});
  return true;
}

void Traffic::insert(Processes& processes, ProcessId process) {
  if (processes.size() >= kMostProcesses) processes.clear();
  processes.insert(process);
}

std::unordered_set<ProcessId> Traffic::take_unknown() {
  const std::lock_guard lock(mutex_);
  return std::exchange(unknown_, {});
}

Traffic::Counts Traffic::take(std::unordered_map<ProcessId, ProcessInfo> looked_up) {
  const std::lock_guard lock(mutex_);
  for (auto& [process, info] : looked_up) {
    unknown_.erase(process);
    // A start that was seen meanwhile knows better.
    if (accepted_.contains(process) || rejected_.contains(process) || started_.contains(process)) {
      continue;
    }
    classify(process, std::move(info));
  }
  Counts counts = {.usages = {}, .images = std::exchange(images_, {})};
  for (const auto& [process, usage] : std::exchange(usages_, {})) counts.usages.push_back(usage);
  return counts;
}

}  // namespace perfwatch
