#include "proctool/process/process_pipe.h"

#include <array>
#include <mutex>
#include <random>

#include <fmt/format.h>

#include "platform/process.h"

namespace proctool {
namespace {

constexpr std::string_view kPrefix = "kestrix-process-";

/// A random UUID, which no other program can guess and take before us.
std::string random_name() {
  std::random_device random;
  std::array<std::uint32_t, 4> words = {random(), random(), random(), random()};
  words[1] = (words[1] & 0xFFFF0FFF) | 0x4000;      // version 4
  words[2] = (words[2] & 0x3FFFFFFF) | 0x80000000;  // variant 1
  return fmt::format("{}{:08x}-{:04x}-{:04x}-{:04x}-{:04x}{:08x}", kPrefix, words[0],
                     words[1] >> 16, words[1] & 0xFFFF, words[2] >> 16, words[2] & 0xFFFF,
                     words[3]);
}

binding::Failure failure(std::string_view what, const std::string& cause) {
  return binding::failure(fmt::format("{}: {}", what, cause));
}

}  // namespace

binding::Result<ProcessPipe> ProcessPipe::create() {
  static std::once_flag first;
  std::call_once(first, platform::remove_left_pipes, kPrefix);
  const std::string name = random_name();
  auto server = platform::BytePipe::create(name);
  if (!server) return failure("Could not create process pipe", with_os_error(server.error()));
  return ProcessPipe{"\\\\.\\pipe\\" + name, *std::move(server)};
}

binding::Result<platform::Descriptor> ProcessPipe::connect() const {
  auto connection = server.connection();
  if (!connection) {
    return failure("Process pipe is not connected", with_result_code(connection.error()));
  }
  const auto client = platform::peer_of(connection->number());
  if (!client) return failure("Could not verify process pipe", with_result_code(client.error()));
  if (client->pid != platform::own_id()) {
    return binding::failure("Process pipe connected by a different process");
  }
  return *std::move(connection);
}

}  // namespace proctool
