// ./bench hostwarden: how long an index takes, beside loops that do only what can't be avoided.
#include <sys/socket.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <random>
#include <string>
#include <thread>
#include <vector>

#include <fmt/format.h>

#include "archive/encode.h"
#include "hostwarden/index/enumerate.h"
#include "hostwarden/index/snapshot.h"
#include "hostwarden/scan/scanner.h"
#include "platform/volumes/buffers.h"
#include "tests/machine.h"

namespace {

namespace fs = std::filesystem;
using namespace hostwarden;

constexpr std::uint64_t kFiles = 5'000'000;

double seconds_of(const std::function<void()>& run) {
  const auto start = std::chrono::steady_clock::now();
  run();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Of several runs the shortest: the others shared the machine.
double seconds(const std::function<void()>& run) {
  return std::min({seconds_of(run), seconds_of(run), seconds_of(run)});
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
  report("saving the snapshot", seconds([&] {
           if (!persist_snapshot(volumes)) std::abort();
         }));
  report("loading the snapshot", seconds([&] {
           if (load_snapshot()->size() != 1) std::abort();
         }));
}

struct Received {
  std::size_t messages = 0;
  std::size_t bytes = 0;
  double waiting = 0;  // seconds until the first message
  double reading = 0;  // seconds from there to the last

  double total() const { return waiting + reading; }
  double rate() const { return static_cast<double>(messages) / reading; }
};

/// What a client gets that only counts. Of several lists the one that came fastest.
Received receive(std::string_view request,
                 const std::function<void(platform::MessagePipe)>& serve) {
  Received fastest = {.waiting = 1e9};
  for (int i = 0; i < 3; ++i) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET, 0, ends) != 0) std::abort();
    const std::jthread server(serve, platform::MessagePipe(platform::Descriptor(ends[1])));
    platform::MessagePipe client{platform::Descriptor(ends[0])};
    Received list;
    list.waiting = seconds_of([&] {
      if (!client.write(request) || !client.read(kLongestScanMessage)) std::abort();
    });
    list.reading = seconds_of([&] {
      for (; const auto message = client.read(kLongestScanMessage); ++list.messages) {
        list.bytes += message->size();
      }
    });
    if (list.total() < fastest.total()) fastest = list;
  }
  return fastest;
}

void measure_folder(const test::Machine& machine, const fs::path& folder) {
  fs::create_directory(machine.folder() / "drives");
  fs::create_directory_symlink(folder, machine.folder() / "drives/C");
  const Config config = {.search_paths = {R"(C:\)"}, .include_hidden_files = true};
  Scanner scanner;
  const auto scan = [&](const ScanRequest& request, bool is_first) {
    return receive(*archive::encode(request), [&](platform::MessagePipe pipe) {
      if (is_first) fs::remove_all(machine.folder() / "volumes");
      scanner.serve(std::move(pipe));
    });
  };
  const Received first = scan(Scan{config}, true);
  const Received repeated = scan(Refresh{config}, false);
  const Received loop = receive("go", [&](platform::MessagePipe pipe) {
    const std::string message(first.bytes / first.messages, ' ');
    for (std::size_t i = 0; i <= first.messages; ++i) (void)pipe.write(message);
  });
  const std::string find = fmt::format("find '{}' -xdev >/dev/null", folder.native());
  const double finding = seconds([&] {
    if (std::system(find.c_str()) != 0) std::abort();
  });

  fmt::print("A client's list of the {} files in {}\n", first.messages, folder.native());
  report("find, and a loop that sends as many messages", finding + loop.total());
  report("a first scan (at most as long)", first.total());
  report("a repeated scan (less)", repeated.total());
  fmt::print("  {:<48}{:7.0f}\n", "messages a second from the loop", loop.rate());
  fmt::print("  {:<48}{:7.0f}\n", "messages a second from a scan (at least half)", first.rate());
}

}  // namespace

int main(int count, char** arguments) {
  const test::Machine machine;
  measure_memory_volume(machine);
  measure_folder(machine, count > 1 ? arguments[1] : "/usr");
}
