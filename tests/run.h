#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace test {

struct Outcome {
  std::uint32_t exit_code;
  std::string output;
  std::string errors;  // what it wrote to standard error
};

/// Runs a program to its end, for half a minute at most.
Outcome run(const std::filesystem::path& program, std::vector<std::string> arguments = {});

}  // namespace test
