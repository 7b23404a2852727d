// What the launcher asks of the service, and what it gets back. A connection carries one request
// and one reply, each one message of the pipe and one archive.
#pragma once

#include <cstdint>
#include <string>
#include <tuple>
#include <variant>
#include <vector>

#include "hostwarden/trust/helper_kind.h"

namespace hostwarden {

inline constexpr std::size_t kLongestControlRequest = 8192;

struct Ping {};
struct AskVersion {};
struct Launch {
  HelperKind helper;
  std::vector<std::string> arguments;
  static constexpr std::tuple kFields{&Launch::helper, &Launch::arguments};
};
using ControlRequest = std::variant<Ping, AskVersion, Launch>;

enum class SpawnError : std::uint8_t {
  NotElevatable,
  TargetNotFound,
  SignatureInvalid,
  InvalidArguments,
  SpawnFailed,
  Internal,
};
constexpr int choice_count(SpawnError) { return 6; }

struct Pong {};
struct Version {
  std::uint32_t protocol;
  std::string text;
  static constexpr std::tuple kFields{&Version::protocol, &Version::text};
};
struct Launched {
  std::uint32_t process;  // 0 where the helper ran already
  static constexpr std::tuple kFields{&Launched::process};
};
struct Failed {
  SpawnError kind;
  std::string detail;
  static constexpr std::tuple kFields{&Failed::kind, &Failed::detail};
};
using ControlReply = std::variant<Pong, Version, Launched, Failed>;

}  // namespace hostwarden
