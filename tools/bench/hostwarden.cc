#include <sys/socket.h>

#include <cstdlib>
#include <fstream>
#include <random>
#include <thread>

#include "archive/encode.h"
#include "base/read_at.h"
#include "hostwarden/index/enumerate.h"
#include "hostwarden/scan/scanner.h"
#include "platform/files.h"
#include "platform/machine_folder.h"
#include "platform/volumes/buffers.h"
#include "tests/run.h"
#include "tools/bench/measure.h"

namespace {

namespace fs = std::filesystem;
using namespace hostwarden;

constexpr std::uint64_t kFiles = 5'000'000;

/// The answers in which the system would tell of so many files, some hundred in a folder.
std::vector<std::string> make_volume() {
  constexpr std::size_t kAnswerSize = 64 * 1024;
  std::vector<std::string> answers;
  std::minstd_rand random;
  std::string answer(8, '\0');
  for (std::uint64_t file = 24; file < 24 + kFiles; ++file) {
    const std::uint64_t folder = file < 1000 ? 5 : 24 + random() % (file / 100);
    const std::string text = fmt::format("{:x}-{}.txt", file, std::string(random() % 16, 'n'));
    platform::append_record(answer, {.file_reference = file, .parent_reference = folder},
                            std::u16string(text.begin(), text.end()));
    if (answer.size() > kAnswerSize) {
      answers.push_back(std::move(answer));
      answer.assign(8, '\0');
    }
  }
  answers.push_back(std::move(answer));
  return answers;
}

/// What no index can do without.
void copy_names(const std::vector<std::string>& answers) {
  std::vector<platform::UsnRecord> heads;
  std::string names;
  heads.reserve(kFiles);
  for (const std::string& answer : answers) {
    for (std::size_t at = 8; at < answer.size(); at += heads.back().length) {
      heads.push_back(read_at<platform::UsnRecord>(answer, at));
      names.append(answer, at + heads.back().name_offset, heads.back().name_length);
    }
  }
}

void measure_index() {
  const std::vector<std::string> answers = make_volume();
  VolumeStore store;
  const auto make_index = [&] {
    store = empty_store('C', kFiles + 24);
    for (const std::string& answer : answers) {
      if (!add_files(store, answer)) std::abort();
    }
  };
  const auto copy = [&] { copy_names(answers); };
  bench::report(fmt::format("an index of {} files in memory", kFiles),
                bench::compare(make_index, copy, 3), "a copy of their names and numbers");

  std::size_t name_bytes = 0;
  for (const MftEntry& entry : store.entries) name_bytes += entry.name_len;
  const std::size_t bytes =
      store.entries.capacity() * sizeof(MftEntry) + store.names.capacity() - name_bytes;
  bench::report("its memory for a file, beside the name",
                {static_cast<double>(bytes) / static_cast<double>(kFiles), 64}, "the limit",
                "bytes");
}

/// The most memory that this process had since it was asked before.
double peak_memory() {
  constexpr std::string_view kField = "VmHWM:";
  const std::string status = platform::read_kernel_file("/proc/self/status");
  std::ofstream("/proc/self/clear_refs") << 5;
  return std::atof(&status[status.find(kField) + kField.size()]) * 1024;
}

double size_of(const fs::path& folder) {
  double size = 0;
  for (const auto& file : fs::recursive_directory_iterator(folder)) {
    if (file.is_regular_file()) size += static_cast<double>(file.file_size());
  }
  return size;
}

void measure_list(const fs::path& folder) {
  const fs::path machine = platform::machine_folder();
  setenv("LOCALAPPDATA", (machine / "volumes").c_str(), 1);
  fs::create_directory(machine / "drives");
  fs::create_directory_symlink(folder, machine / "drives/C");
  const Config config = {.search_paths = {R"(C:\)"}, .include_hidden_files = true};
  Scanner scanner;
  std::size_t count = 0;
  // As a client that only counts.
  const auto list = [&](const ScanRequest& request) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET, 0, ends) != 0) std::abort();
    const std::jthread server(&Scanner::serve, &scanner,
                              platform::MessagePipe(platform::Descriptor(ends[1])));
    platform::MessagePipe client{platform::Descriptor(ends[0])};
    client.write(*archive::encode(request)).value();
    for (count = 0; client.read(kLongestScanMessage); ++count) {
    }
  };
  const auto list_first = [&] {
    fs::remove_all(machine / "volumes");
    list(Scan{config});
  };
  peak_memory();
  list_first();
  const double memory = peak_memory();
  const auto find = bench::running("/usr/bin/find", {folder, "-xdev"});
  const std::string name = "find, whose list nobody reads";
  bench::report(fmt::format("a first list of the {} files in {}", count, folder.native()),
                bench::compare(list_first, find, 5), name);
  bench::report("the same again", bench::compare([&] { list(Refresh{config}); }, find, 5), name);
  const auto text =
      static_cast<double>(test::run("/usr/bin/find", {folder, "-xdev"}).output.size());
  bench::report("memory for the first list", {memory, text}, "what find prints", "bytes");
  bench::report("what stays of it on the disk", {size_of(machine / "volumes"), text},
                "what find prints", "bytes");
}

}  // namespace

int main() {
  fmt::print("hostwarden: an index of every file name\n");
  measure_list("/usr");
  measure_index();
}
