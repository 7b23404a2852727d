#pragma once

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>
#include <vector>

#include <fmt/format.h>

#include "platform/child.h"

namespace bench {

/// The seconds that something takes, unless it measures itself and returns a figure.
double figure_of(auto& run) {
  if constexpr (std::is_void_v<decltype(run())>) {
    const auto start = std::chrono::steady_clock::now();
    run();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  } else {
    return run();
  }
}

/// This program's figure and the other's.
using Figures = std::array<double, 2>;

/// The median of some rounds in turn: what slows the machine down slows both.
Figures compare(auto own, auto other, std::size_t rounds) {
  std::vector<double> owns, others;
  while (owns.size() < rounds) {
    owns.push_back(figure_of(own));
    others.push_back(figure_of(other));
  }
  std::ranges::sort(owns);
  std::ranges::sort(others);
  return {owns[rounds / 2], others[rounds / 2]};
}

/// Runs a program, which must succeed. What it prints is thrown away.
inline auto running(const char* program, const std::vector<std::string>& arguments) {
  return [=] {
    const platform::Start start = {.program = program, .arguments = arguments};
    if (platform::ChildProcess::start(start).value().collect() != 0) std::abort();
  };
}

/// A line of the table, as `table.js` reads it.
inline void report(std::string_view what, Figures figures, std::string_view name,
                   std::string_view unit = "seconds") {
  fmt::print("{}\t{}\t{}\t{}\t{}\n", what, figures[0], figures[1], unit, name);
  std::fflush(stdout);
}

}  // namespace bench
