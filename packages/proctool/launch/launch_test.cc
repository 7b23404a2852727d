#include "proctool/launch/launch.h"

#include <strings.h>

#include <algorithm>

#include <gtest/gtest.h>

#include "platform/command_line.h"
#include "tests/cases.h"

namespace proctool {
namespace {

using nlohmann::json;
using Texts = std::vector<std::string>;

/// A system with drives, suffixes and batch files, which has the files of a case.
System system_with(const Texts& files) {
  return {
      .comes_first =
          [](std::string_view name, std::string_view other) {
            return strcasecmp(std::string(name).c_str(), std::string(other).c_str()) < 0;
          },
      .path_separators = "\\/",
      .list_separator = ';',
      .lists_have_quotes = true,
      .program_suffix = ".exe",
      .batch_interpreter = "C:\\Windows\\System32\\cmd.exe",
      .folders = {"C:\\Host", "C:\\Windows\\System32", "C:\\Windows", "E:\\hp"},
      .is_program = [=](const std::string& path) { return std::ranges::count(files, path) > 0; },
  };
}

template <class T>
json value_or_error(const LaunchResult<T>& result) {
  return result ? json(*result) : json{{"error", result.error()}};
}

/// What a row of the table asks for, by the name of its operation.
json answer(const std::string& operation, const json& input) {
  const System system = system_with(input.value("files", Texts()));
  Command command = {
      .program = input.value("command", ""),
      .arguments = {input.value("arguments", Texts()), input.value("verbatim", false)},
      .folder = "/",
      .variables = input.value("env", std::map<std::string, std::string>())};
  const auto line_of = [](const LaunchResult<platform::Start>& start) {
    return start ? LaunchResult<std::string>(start->command_line) : std::unexpected(start.error());
  };
  const Environment environment = environment_of(system, command);
  if (operation == "child line") return value_or_error(line_of(child_start(system, command)));
  if (operation == "terminal line") return value_or_error(line_of(terminal_start(system, command)));
  if (operation == "environment") return entries_of(environment);
  if (operation == "child program") {
    return value_or_error(find_child_program(system, command.program, environment));
  }
  return value_or_error(find_terminal_program(system, command.program, environment));
}

TEST(Launch, FollowsTheRulesOfItsSystem) {
  for (const json& row : test::read_cases("proctool/launch.jsonl")) {
    EXPECT_EQ(answer(row["operation"], row["input"]), row["expect"]) << row;
  }
}

TEST(CommandLine, GivesTheProgramWhatTheHostGave) {
  // Every text of up to five of the characters that mean something.
  Texts texts = {""};
  for (std::size_t at = 0; texts[at].size() < 5; ++at) {
    for (const char c : std::string_view("\" \\\nx")) texts.push_back(texts[at] + c);
  }
  for (const auto write : {child_command_line, terminal_command_line}) {
    const std::string line = write("a \"b\\", {texts});
    Texts read = platform::split_command_line(line);
    ASSERT_EQ(read.size(), texts.size() + 1);
    EXPECT_EQ(read.front(), "a \"b\\");
    read.erase(read.begin());
    EXPECT_EQ(read, texts);
  }
}

}  // namespace
}  // namespace proctool
