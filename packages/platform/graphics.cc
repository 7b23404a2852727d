/*
 * Reads figures about graphics adapters from small text files. `list` makes one adapter for each
 * entry of the `graphics` folder, and the questions turn their arguments into a file name that
 * `figure` reads anew each time, so nothing is cached.
 */
#include "platform/graphics.h"

#include <fstream>

#include <fmt/format.h>

#include "platform/files.h"
#include "platform/machine_folder.h"

namespace platform {

namespace fs = std::filesystem;

Result<std::vector<GraphicsAdapter>> GraphicsAdapter::list() {
  std::vector<GraphicsAdapter> adapters;
  const fs::path folder = machine_folder() / "graphics";
  std::error_code error;
  // No such folder means no adapters, which is an empty list and not a failure.
  if (!fs::exists(folder, error)) return adapters;
  for (fs::path& adapter : TRY(entries_of(folder))) {
    adapters.push_back(GraphicsAdapter(std::move(adapter)));
  }
  return adapters;
}

Result<std::uint64_t> GraphicsAdapter::is_aperture(std::uint64_t segment) const {
  return figure(fmt::format("is_aperture-{}", segment));
}
Result<std::uint64_t> GraphicsAdapter::running_time(std::uint32_t process,
                                                    std::uint64_t node) const {
  // Process 12 and node 0 give `12/node-0`.
  return figure(fmt::format("{}/node-{}", process, node));
}
Result<std::uint64_t> GraphicsAdapter::committed(std::uint32_t process,
                                                 std::uint64_t segment) const {
  return figure(fmt::format("{}/segment-{}", process, segment));
}

Result<std::uint64_t> GraphicsAdapter::figure(const std::string& name) const {
  std::uint64_t value;
  // A file that doesn't start with a number fails like a missing one.
  if (!(std::ifstream(folder_ / name) >> value)) return failure(kFileNotFound);
  return value;
}

}  // namespace platform
