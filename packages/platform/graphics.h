// Graphics adapters, and what processes use of them. The machine folder describes each adapter in a
// folder `graphics/ADAPTER`. A figure is a file that holds a number:
//   can_render, is_software   0 or 1
//   nodes, segments           how many engines and kinds of memory the adapter has
//   is_aperture-SEGMENT       0 or 1
//   PROCESS/node-NODE, PROCESS/segment-SEGMENT
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "platform/error.h"

namespace platform {

/// Every question can fail for itself.
class GraphicsAdapter {
 public:
  /// Most machines have none that tells anything.
  static Result<std::vector<GraphicsAdapter>> list();

  Result<std::uint64_t> can_render() const { return figure("can_render"); }
  Result<std::uint64_t> is_software() const { return figure("is_software"); }
  Result<std::uint64_t> nodes() const { return figure("nodes"); }
  Result<std::uint64_t> segments() const { return figure("segments"); }
  /// Whether a kind of memory is only borrowed from the machine.
  Result<std::uint64_t> is_aperture(std::uint64_t segment) const;

  /// How long an engine has worked for a process, in 100 ns.
  Result<std::uint64_t> running_time(std::uint32_t process, std::uint64_t node) const;
  /// What a process has of a kind of memory, in bytes.
  Result<std::uint64_t> committed(std::uint32_t process, std::uint64_t segment) const;

 private:
  explicit GraphicsAdapter(std::filesystem::path folder) : folder_(std::move(folder)) {}
  Result<std::uint64_t> figure(const std::string& name) const;

  std::filesystem::path folder_;
};

}  // namespace platform
