/*
 * Feeds rules to IgnoreIndex and compares its decisions with a table of cases, with names picked
 * by hand, with costly patterns, with odd files on disk and with git itself. Rules mostly go in as
 * text through `add`, under the Windows path of a .gitignore, and `match` is then asked about
 * paths below it; the test of odd files goes through `read` instead. The comparison with git
 * collects its questions first, runs git once for all of them and then walks the same list again,
 * so question and answer belong together only by their position.
 */
#include <fstream>
#include <ranges>
#include <sstream>

#include <fmt/ranges.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include "hostwarden/ignore/ignore_index.h"
#include "tests/cases.h"
#include "tests/machine.h"
#include "tests/run.h"

namespace hostwarden {
namespace {

TEST(IgnoreIndex, InnermostFolderWithARuleDecides) {
  for (const auto& row : test::read_cases("hostwarden/ignore_files.jsonl")) {
    IgnoreIndex index;
    for (const auto& [file, lines] : row["options"]["ignore_files"].items()) {
      // Joined with CRLF, so a carriage return that stayed on a pattern would keep it from
      // matching.
      index.add(file, fmt::format("{}", fmt::join(lines.get<std::vector<std::string>>(), "\r\n")));
    }
    const IgnoreMatch match =
        index.match(row["input"]["path"].get<std::string>(), row["input"]["is_dir"].get<bool>());
    // The result's number picks the name, so the order here has to be that of IgnoreMatch's
    // values.
    constexpr std::string_view kNames[] = {"NoDecision", "Ignored", "Kept"};
    EXPECT_EQ(kNames[static_cast<int>(match)], row["expect"]["match"]) << row;
  }
}

TEST(IgnoreIndex, CharactersAreNotBytes) {
  IgnoreIndex index;
  // In UTF-8 "é" has two bytes and "€" three. "?" has to take either whole, and the range has to
  // compare characters.
  index.add(R"(C:\.gitignore)", "caf?\n[à-ü]\n*€??\n");
  for (const char* name : {"café", "é", "€ab", "a€é€"}) {
    EXPECT_EQ(index.match(R"(C:\)" + std::string(name), false), IgnoreMatch::Ignored) << name;
  }
  // "€é" has one character behind the "€" where two are asked for. Counted in bytes it would
  // match.
  for (const char* name : {"cafés", "caf", "a", "€", "€é"}) {
    EXPECT_EQ(index.match(R"(C:\)" + std::string(name), false), IgnoreMatch::NoDecision) << name;
  }
}

TEST(IgnoreIndex, NoPatternTakesForever) {
  IgnoreIndex index;
  // No "b" is anywhere in the path, so neither pattern can match. Trying every way to share out
  // the text among the wildcards would not end in useful time.
  index.add(R"(C:\.gitignore)", "*a*a*a*a*a*a*a*a*b\n**/a/**/a/**/a/**/a/**/a/**/b\n");
  std::string path = "C:";
  for (int i = 0; i < 60; ++i) path += R"(\a)";
  EXPECT_EQ(index.match(path + std::string(200, 'a'), false), IgnoreMatch::NoDecision);
}

// Somebody else's files wait for the answer. The first rule would match, but is asked last.
TEST(IgnoreIndex, NoFileTakesLong) {
  const auto repeat = [](int times, const std::string& text) {
    return fmt::format("{}", fmt::join(std::vector(times, text), ""));
  };
  const std::string name = "\\" + std::string(255, 'a');
  // Each row is costly in another way: many rules, many wildcards, a long set, or a deep path. The
  // 30'000 rules of the first need a step each, where a question has 10'000.
  const std::pair<std::string, std::string> rows[] = {
      {repeat(30'000, "b\n"), name},
      {repeat(3000, "*b\n"), name},
      {repeat(10, "*" + repeat(128, "?") + "b\n"), name},
      {"*[" + repeat(30'000, "b") + "]", name},
      {"**/" + repeat(500, "?/") + "b", repeat(1000, "\\a")},
      {"", repeat(16'000, "\\a")},
  };
  for (const auto& [rules, path] : rows) {
    IgnoreIndex index;
    // Alone, "*" would ignore each of these paths. NoDecision therefore shows that the steps ran
    // out before its turn came.
    index.add(R"(C:\.gitignore)", "*\n" + rules);
    EXPECT_EQ(index.match("C:" + path, false), IgnoreMatch::NoDecision) << rules.substr(0, 10);
  }
}

// Anybody can put such files on a drive, and the scanner may read all of them.
TEST(IgnoreIndex, OddFilesCountForNothing) {
  const test::Machine machine;
  const auto folder = machine.write("drives/C/good/.gitignore", "*.log\n").parent_path();
  // A lone E9 byte is "é" in Latin-1 but not valid UTF-8. It spoils the whole file, also the good
  // line before it.
  machine.write("drives/C/latin/.gitignore", "*.log\n\xE9\n");
  std::filesystem::create_directories(folder / "../pipe");
  // Opening a pipe to read normally waits for a writer. None comes here, so an index that simply
  // opened it would hang.
  mkfifo((folder / "../pipe/.gitignore").c_str(), 0600);
  std::filesystem::create_directories(folder / "../link");
  // The target is relative to the link's own folder and holds a rule that counts, so a link that
  // was followed would show up as a match.
  std::filesystem::create_symlink("../good/.gitignore", folder / "../link/.gitignore");
  // Both files are grown with zeros to the same 3 MiB, yet only the first is expected to count. So
  // the limit is on what one index reads in total, and "large" has to come before "too much" in
  // the rows below.
  for (const char* name : {"large", "too much"}) {
    const auto file = fmt::format("drives/C/{}/.gitignore", name);
    std::filesystem::resize_file(machine.write(file, "*.log\n"), 3 << 20);
  }

  IgnoreIndex index;
  const std::pair<const char*, bool> rows[] = {
      {"good", true},     {"latin", false}, {"pipe", false},    {"link", false},
      {"missing", false}, {"large", true},  {"too much", false}};
  for (const auto& [name, counts] : rows) {
    const std::string path = R"(C:\)" + std::string(name);
    index.read(path + R"(\.gitignore)");
    EXPECT_EQ(index.match(path + R"(\a.log)", false) == IgnoreMatch::Ignored, counts) << name;
  }
}

/// Whether git ignores each of the paths, which stand in lines.
std::vector<bool> ask_git(const std::filesystem::path& folder, const std::string& paths) {
  // The stream is a temporary and closes at the end of this statement, so the file is complete
  // before git reads it.
  std::ofstream(folder / "paths") << paths;
  // HOME and GIT_CONFIG_NOSYSTEM keep ignore rules of the user or the system out of the answers.
  // With --non-matching git also prints a line for paths that no pattern matches, which keeps
  // lines and paths in step.
  const test::Outcome git = test::run(
      "/bin/sh", {"-c", fmt::format("cd {} && export HOME=$PWD GIT_CONFIG_NOSYSTEM=1 && "
                                    "git init --quiet . && git check-ignore --no-index --verbose "
                                    "--non-matching --stdin <paths",
                                    folder.native())});
  // "0/.gitignore:1:a" before the path means ignored. "::" means that no pattern matched, and ":!"
  // that the deciding pattern takes the file back in.
  std::vector<bool> answers;
  std::istringstream lines(git.output);
  for (std::string line; std::getline(lines, line);) {
    // The file, the line and the pattern with colons between them, then the path.
    answers.push_back(!line.starts_with("::") && !line.contains(":!"));
  }
  return answers;
}

TEST(IgnoreIndex, AgreesWithGit) {
  // Separated by blanks; a few have more than one line.
  constexpr std::string_view kFiles =
      "a *.b a/ /a a/b a/* a/** **/b a/**/b * ** **/ /* /**/a/b a*b *a* */b */*/b *a/b* **/a/**/b "
      "a/**/**/b ***/a a/*** a**b a**/b a/b**/a [a]**/b ? ?? a?b [ab] [!a] [^a]b [a-b]* []a] []-a] "
      "[b-a] [a-] [+--] [[:alpha:]] [[:digit:][:punct:]]* [[:none:]] [[:alpha]] [[:alpha] [a a[/]b "
      "[/a]b [\\]] \\a \\* \\#a a\\ a// / ! - a-b \xEF\xBB\xBF*.b #a\n\n\\!b *\n!a *\n!*/\n!*.b "
      "a\n!a/b a/*\n!a/b\n!b *.b\n!/a.b";
  constexpr std::string_view kNames[] = {"a",  "b",  "ab", "a.b", "aab", "-",
                                         "#a", "!b", "]",  "*",   "1"};

  const test::Machine machine;
  struct Question {
    std::size_t file;
    std::vector<std::string_view> names;
  };
  std::vector<Question> questions;
  std::string paths;
  IgnoreIndex index;
  std::vector<std::string_view> files;
  for (const auto file : std::views::split(kFiles, ' ')) {
    files.emplace_back(file.begin(), file.end());
  }
  // The same text goes to disk for git and into the index, each time under a folder named by the
  // file's number. So no file's rules reach another's paths.
  for (std::size_t file = 0; file < files.size(); ++file) {
    machine.write(fmt::format("{}/.gitignore", file), files[file]);
    index.add(fmt::format(R"(C:\{}\.gitignore)", file), files[file]);
    // Adds to both lists at once: line i of `paths` is question i.
    const auto ask = [&](std::vector<std::string_view> names) {
      paths += fmt::format("{}/{}\n", file, fmt::join(names, "/"));
      questions.push_back({file, std::move(names)});
    };
    // Each of the 11 names is asked alone and with three second names, each of those with and
    // without a third: 77 questions for a file.
    for (const std::string_view first : kNames) {
      ask({first});
      for (const std::string_view second : {"a", "b", "a.b"}) {
        ask({first, second});
        ask({first, second, "b"});
      }
    }
  }

  const std::vector<bool> expected = ask_git(machine.folder(), paths);
  ASSERT_EQ(expected.size(), questions.size());
  for (std::size_t i = 0; i < questions.size(); ++i) {
    const auto& [file, names] = questions[i];
    // Git ignores all that lies in an ignored folder.
    bool is_ignored = false;
    std::string path = fmt::format(R"(C:\{})", file);
    for (const std::string_view& name : names) {
      path += '\\';
      path += name;
      // Every name but the last is a folder. The test compares addresses, so `name` has to stay a
      // reference. For a/b in folder 0 the index is asked about C:\0\a as a folder, then about
      // C:\0\a\b as a file.
      is_ignored |= index.match(path, &name != &names.back()) == IgnoreMatch::Ignored;
    }
    EXPECT_EQ(is_ignored, expected[i]) << path << " with\n" << files[file];
  }
}

}  // namespace
}  // namespace hostwarden
