/*
 * Measures how long graphics adapters worked for each process since the last take, and what memory
 * it has there now. `start` chooses the adapters and takes a first reading whose result is
 * dropped; `take` then has `update` compare each process with its times in `last_`. Those times
 * are one flat list in the order of `adapters_`, so the adapters must stay as they are after the
 * start.
 */
#include "perfwatch/gpu_counter.h"

#include <algorithm>

#include "perfwatch/figures.h"

namespace perfwatch {

helper::Result<GpuCounter> GpuCounter::start() {
  GpuCounter counter;
  for (const platform::GraphicsAdapter& figures :
       TRY(helper::attempt(platform::GraphicsAdapter::list(), "enumerate the graphics adapters"))) {
    if (auto adapter = look_at(figures)) counter.adapters_.push_back(*std::move(adapter));
  }
  TRY(counter.take());
  return counter;
}

std::optional<GpuCounter::Adapter> GpuCounter::look_at(const platform::GraphicsAdapter& figures) {
  const auto nodes = figures.nodes(), segments = figures.segments();
  // A question that fails counts against the adapter: it is then taken for one that can't render,
  // or for software.
  if (figures.can_render().value_or(0) == 0 || figures.is_software().value_or(1) != 0 || !nodes ||
      !segments) {
    return std::nullopt;
  }
  Adapter adapter = {figures, *nodes, {}};
  for (std::uint64_t segment = 0; segment < *segments; ++segment) {
    // A segment that doesn't answer counts as the adapter's own.
    if (figures.is_aperture(segment).value_or(0) == 0) adapter.own_segments.push_back(segment);
  }
  return adapter;
}

helper::Result<GpuCounts> GpuCounter::take() {
  if (adapters_.empty()) return GpuCounts{stopwatch_.lap(), {}};
  const ProcessTable table = TRY(read_process_table(processes_));
  std::vector<GpuUsage> usages;
  Readings<NodeTimes> readings;
  for (const ProcessEntry& entry : table.entries) {
    // The old times move into the new readings, where `update` brings them up to date in place.
    NodeTimes& times = readings[entry.process] = std::move(last_[entry.process]);
    const GpuUsage usage = update(entry.process, times);
    if (usage.time != 0 || usage.memory != 0) usages.push_back(usage);
  }
  replace(last_, std::move(readings), table);
  return GpuCounts{stopwatch_.lap(), std::move(usages)};
}

GpuUsage GpuCounter::update(ProcessKey process, NodeTimes& times) const {
  GpuUsage usage = {.process = process.id, .start_time = process.start_time};
  std::size_t place = 0;
  for (const Adapter& adapter : adapters_) {
    // Nodes work side by side: the busiest tells how long the adapter worked.
    std::uint64_t busiest = 0;
    for (std::uint64_t node = 0; node < adapter.nodes; ++node, ++place) {
      // `place` runs on across adapters: after one with 2 nodes, node 1 of the next is at 3. A
      // process without earlier times starts from 0, so its whole running time counts.
      if (place == times.size()) times.push_back(0);
      const std::uint64_t now =
          adapter.figures.running_time(process.id, node).value_or(times[place]);
      busiest = std::max(busiest, growth(times[place], now));
      times[place] = now;
    }
    // Unlike the nodes of one adapter, adapters add up: nodes that grew by 30 and 50 give 50, and
    // another adapter's 20 makes it 70.
    usage.time = sum(usage.time, busiest);
    for (const std::uint64_t segment : adapter.own_segments) {
      usage.memory = sum(usage.memory, adapter.figures.committed(process.id, segment).value_or(0));
    }
  }
  return usage;
}

}  // namespace perfwatch
