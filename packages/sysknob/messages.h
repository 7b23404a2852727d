// What the launcher asks of `sysknob`, and what it answers.
#pragma once

#include <cstdint>
#include <string>
#include <tuple>
#include <variant>
#include <vector>

namespace sysknob {

struct ToggleCameraMute {};
struct SetMicrophoneAccess {
  bool allow = false;
  static constexpr std::tuple kFields{&SetMicrophoneAccess::allow};
};
/// From the first moment until before the second, in seconds since 1970.
struct ReadProgramEnergy {
  std::uint64_t from = 0;
  std::uint64_t to = 0;
  static constexpr std::tuple kFields{&ReadProgramEnergy::from, &ReadProgramEnergy::to};
};
using Request = std::variant<ToggleCameraMute, SetMicrophoneAccess, ReadProgramEnergy>;

struct Done {};
struct CameraMuted {
  bool muted = false;
  static constexpr std::tuple kFields{&CameraMuted::muted};
};
struct Failed {
  std::string text;
  static constexpr std::tuple kFields{&Failed::text};
};

/// What a program used in one hour.
struct ProgramReading {
  std::uint32_t hour = 0;     // since 1970
  std::uint32_t program = 0;  // its place among the names
  float millijoules = 0;
  static constexpr std::tuple kFields{&ProgramReading::hour, &ProgramReading::program,
                                      &ProgramReading::millijoules};
};
struct ProgramEnergy {
  std::vector<std::string> programs;
  std::vector<ProgramReading> readings;
  static constexpr std::tuple kFields{&ProgramEnergy::programs, &ProgramEnergy::readings};
};
using Response = std::variant<Done, CameraMuted, Failed, ProgramEnergy>;

}  // namespace sysknob
