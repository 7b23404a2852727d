//   bootkick AUMID [argument ...]
//   bootkick --wait-for-package-update PACKAGE PARENT AUMID [argument ...]
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace bootkick {

/// The version that is being replaced, and the instance of the launcher that runs it.
struct Update {
  std::string package;
  std::uint32_t parent;
};

struct Command {
  std::optional<Update> update;
  std::string application;
  std::vector<std::string> arguments;  // handed on
};

/// The words are those behind the program's name. Nothing where one is missing or no number.
std::optional<Command> read_command(std::span<const std::string> words);

}  // namespace bootkick
