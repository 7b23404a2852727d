// ./bench hostwarden: how long an index takes, beside loops that do only what can't be avoided.
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <random>
#include <string>
#include <vector>

#include <fmt/format.h>

#include "hostwarden/index/enumerate.h"
#include "hostwarden/index/snapshot.h"
#include "hostwarden/index/usn_deltas.h"
#include "platform/volumes/buffers.h"
#include "tests/machine.h"

namespace {

namespace fs = std::filesystem;
using namespace hostwarden;

constexpr std::uint64_t kFiles = 5'000'000;

/// Of several runs the shortest: the others shared the machine.
double seconds(const std::function<void()>& run) {
  double shortest = 1e9;
  for (int i = 0; i < 3; ++i) {
    const auto start = std::chrono::steady_clock::now();
    run();
    shortest = std::min(
        shortest, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
  return shortest;
}

void report(std::string_view what, double seconds) {
  fmt::print("  {:<48}{:7.3f} s\n", what, seconds);
}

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

void measure_memory_volume(const test::Machine& machine) {
  const std::vector<std::string> answers = make_volume();
  fmt::print("A volume of {} files in memory\n", kFiles);
  const double copying = seconds([&] {
    std::vector<platform::UsnRecord> heads;
    std::string names;
    heads.reserve(kFiles);
    for (const std::string& answer : answers) {
      for (std::size_t at = 8; at < answer.size(); at += heads.back().length) {
        heads.push_back(platform::read_at<platform::UsnRecord>(answer, at));
        names.append(answer, at + heads.back().name_offset, heads.back().name_length);
      }
    }
  });
  report("copying heads and names", copying);

  auto store = std::make_shared<VolumeStore>();
  const double indexing = seconds([&] {
    *store = empty_store('C', kFiles + 24);
    for (const std::string& answer : answers) {
      if (!add_files(*store, answer)) std::abort();
    }
  });
  report("making the index", indexing);
  fmt::print("  {:<48}{:7.2f}\n", "ratio (at most 2)", indexing / copying);

  std::size_t name_bytes = 0;
  for (const MftEntry& entry : store->entries) name_bytes += entry.name_len;
  const std::size_t bytes =
      store->entries.capacity() * sizeof(MftEntry) + store->names.capacity() - name_bytes;
  fmt::print("  {:<48}{:7.1f} bytes\n", "memory for a file beside its name (at most 64)",
             static_cast<double>(bytes) / static_cast<double>(kFiles));

  const VolumeMap volumes = {{'C', store}};
  setenv("NTFS_SCANNER_SNAPSHOT_PATH", (machine.folder() / "snapshot").c_str(), 1);
  report("saving the snapshot", seconds([&] {
           if (!persist_snapshot(volumes)) std::abort();
         }));
  report("loading the snapshot", seconds([&] {
           if (load_snapshot()->size() != 1) std::abort();
         }));
}

std::size_t count_files(const VolumeStore& store) {
  std::size_t count = 0;
  list_files(store, {}, [&](const ListedFile&) { ++count; });
  return count;
}

void measure_folder(const test::Machine& machine, const fs::path& folder) {
  fmt::print("The files in {}\n", folder.native());
  const std::string find = fmt::format("find '{}' -xdev >/dev/null", folder.native());
  report("find", seconds([&] {
           if (std::system(find.c_str()) != 0) std::abort();
         }));

  fs::create_directory(machine.folder() / "drives");
  fs::create_directory_symlink(folder, machine.folder() / "drives/C");
  VolumeStore store;
  std::size_t count = 0;
  report("a first scan", seconds([&] {
           fs::remove_all(machine.folder() / "volumes");
           store = enumerate_mft('C', {}).value();
           count = count_files(store);
         }));
  report("a repeated scan", seconds([&] {
           if (apply_usn_deltas(store, {})->journal_reset) std::abort();
           count = count_files(store);
         }));
  fmt::print("  {:<48}{:7}\n", "files", count);
}

}  // namespace

int main(int count, char** arguments) {
  const test::Machine machine;
  measure_memory_volume(machine);
  measure_folder(machine, count > 1 ? arguments[1] : "/usr");
}
