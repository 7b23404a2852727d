// Reads what a program writes into a terminal, as fast as that goes: bench_proctool PROGRAM
// ARGUMENT... does so for each line that it is sent, and prints the seconds.
#include <fcntl.h>

#include <chrono>
#include <iostream>
#include <string>

#include "platform/child.h"
#include "platform/terminal.h"

namespace {

double seconds_of(char** arguments) {
  const auto start = std::chrono::steady_clock::now();
  auto terminal = platform::Terminal::open({.columns = 80, .rows = 24}).value();
  fcntl(terminal.descriptor(), F_SETFL, O_RDWR);  // its reads wait
  platform::Start command;
  command.program = arguments[0];
  for (char** argument = arguments + 1; *argument; ++argument) {
    command.arguments.push_back(*argument);
  }
  command.descriptors.assign(3, terminal.other_side());
  command.new_session = true;
  auto child = platform::ChildProcess::start(command).value();
  terminal.leave_to_programs();
  static char room[65536];
  while (read(terminal.descriptor(), room, sizeof room) > 0) {
  }
  child.collect();
  const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
  return time.count();
}

}  // namespace

int main(int, char** arguments) {
  for (std::string line; std::getline(std::cin, line);) {
    std::cout << seconds_of(arguments + 1) << std::endl;
  }
}
