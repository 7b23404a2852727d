// The scanner as its clients meet it, from a real folder to the bytes on the pipe.
#include "hostwarden/scan/scanner.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/stat.h>

#include <algorithm>
#include <fstream>
#include <random>
#include <thread>

#include "archive/decode.h"
#include "archive/encode.h"
#include "hostwarden/logging/line.h"
#include "hostwarden/product.h"
#include "hostwarden/scan/scanner_pipe.h"
#include "platform/lock.h"
#include "platform/machine_folder.h"
#include "platform/volumes.h"
#include "tests/cases.h"
#include "tests/fast_clock.h"
#include "tests/launcher.h"
#include "tests/machine.h"
#include "tests/run.h"

namespace hostwarden {
namespace {

namespace fs = std::filesystem;
using nlohmann::json;

using Paths = std::vector<std::string>;

class Client {
 public:
  explicit Client(platform::MessagePipe pipe) : pipe_(std::move(pipe)) {}
  explicit Client(Scanner& scanner) {
    int ends[2];
    EXPECT_EQ(socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends), 0);
    pipe_.emplace(platform::Descriptor(ends[0]));
    server_ = std::jthread([&scanner, pipe = platform::MessagePipe(platform::Descriptor(
                                          ends[1]))]() mutable { scanner.serve(std::move(pipe)); });
  }

  void send(std::string_view bytes) { EXPECT_TRUE(pipe_->write(bytes)); }
  void ask(const ScanRequest& request) { send(*archive::encode(request)); }
  void close() { pipe_.reset(); }

  /// Nothing when the scanner has closed the pipe.
  std::optional<std::string> read() {
    const auto message = pipe_->read(kLongestScanMessage);
    return message ? std::optional(std::string(*message)) : std::nullopt;
  }

  /// The files on this machine, sorted. Nothing where the list doesn't end as it should.
  std::optional<Paths> read_list() {
    Paths paths;
    while (const auto bytes = read()) {
      const auto message = archive::decode<ScanMessage>(*bytes);
      if (!message || std::holds_alternative<End>(*message)) {
        std::ranges::sort(paths);
        return message && !read() ? std::optional(paths) : std::nullopt;
      }
      paths.push_back(platform::machine_path(std::get<Entry>(*message).file.path.substr(4)));
    }
    return std::nullopt;
  }

 private:
  std::optional<platform::MessagePipe> pipe_;
  std::jthread server_;
};

class ScannerTest : public testing::Test {
 protected:
  ScannerTest() { fs::create_directories(root_); }

  void create_files(int count) const {
    for (int i = 0; i < count; ++i) {
      const fs::path folder = root_ / std::to_string(i / 100);
      if (i % 100 == 0) fs::create_directory(folder);
      std::ofstream(folder / std::to_string(i));
    }
  }
  Paths present() const {
    Paths paths;
    for (const auto& file : fs::recursive_directory_iterator(root_)) paths.push_back(file.path());
    std::ranges::sort(paths);
    return paths;
  }
  void wait_for_scan() {
    while (!scanner_.is_scanning()) std::this_thread::yield();
  }
  /// While somebody has it the drive can't be read.
  static platform::Descriptor hold_drive_c() {
    return platform::lock_file(*platform::machine_folder("volumes") / "C.lock").value();
  }

  const test::Machine machine_;
  const fs::path root_ = machine_.folder() / "drives/C";
  Scanner scanner_;
};

const Config kDriveC = {.search_paths = {"C:\\"}, .include_hidden_files = true};

TEST_F(ScannerTest, SpeaksAsClientsExpect) {
  machine_.write("drives/C/docs/a.txt", "");
  machine_.write("drives/C/other.txt", "");
  for (const json& row : test::read_cases("hostwarden/scanner_pipe.jsonl")) {
    std::optional<platform::Descriptor> hold;
    std::map<std::string, Client> clients;
    for (const json& step : row["input"]["steps"]) {
      const std::string action = step[1];
      if (action == "hold enumeration") {
        hold = hold_drive_c();
        continue;
      }
      if (action == "release") {
        hold.reset();
        continue;
      }
      Client& client = clients.try_emplace(step[0], scanner_).first->second;
      if (action == "close") client.close();
      if (action == "send") client.send(test::from_hex(step[2].get<std::string>()));
      if (hold) wait_for_scan();
    }

    for (const auto& [expected, messages] : row["expect"].items()) {
      const std::string name = expected.substr(0, 1);
      std::vector<json> received;
      while (const auto message = clients.at(name).read())
        received.push_back(test::to_hex(*message));
      received.push_back("closed");
      if (expected != name) received.erase(received.begin(), received.end() - messages.size());
      EXPECT_EQ(json(received), messages) << row;
    }
  }
}

TEST_F(ScannerTest, ListsWhatIsThereAfterManyChanges) {
  create_files(3000);
  std::mt19937 random(1);
  for (int round = 0; round < 3; ++round) {
    for (const ScanRequest& request : {ScanRequest(Refresh{kDriveC}), ScanRequest(Scan{kDriveC})}) {
      Client client(scanner_);
      client.ask(request);
      EXPECT_EQ(client.read_list(), present()) << "round " << round;
    }
    const Paths paths = present();
    std::error_code ignored;  // what was in a folder that moved is elsewhere
    for (int i = 0; i < 1000; ++i) {
      const fs::path file = paths[random() % paths.size()];
      const fs::path target = paths[random() % paths.size()] + std::to_string(i);
      if (i % 4 == 0) fs::remove(file, ignored);
      if (i % 4 == 1) fs::create_directory(target, ignored);
      if (i % 4 > 1) fs::rename(file, target, ignored);
    }
  }
}

TEST_F(ScannerTest, AClientThatLeavesEndsOnlyItsOwnScan) {
  create_files(3000);
  for (const ScanRequest& request : {ScanRequest(Scan{kDriveC}), ScanRequest(Refresh{kDriveC})}) {
    Client impatient(scanner_);
    impatient.ask(request);
    EXPECT_TRUE(impatient.read());

    // Nobody has read the rest, so the scan still runs.
    Client second(scanner_);
    second.ask(request);
    EXPECT_EQ(second.read_list(), Paths());

    impatient.close();
    Client third(scanner_);
    third.ask(request);
    EXPECT_EQ(third.read_list(), present());
  }
}

// A launcher that begins anew would take an empty list for the truth.
TEST_F(ScannerTest, AScanForNobodySendsNobodyAway) {
  create_files(10);
  auto hold = std::optional(hold_drive_c());
  Client impatient(scanner_);
  impatient.ask(Scan{kDriveC});
  wait_for_scan();
  impatient.close();
  Client next(scanner_);
  next.ask(Scan{kDriveC});
  const std::jthread release([&] {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    hold.reset();
  });
  EXPECT_EQ(next.read_list(), present());
}

TEST_F(ScannerTest, AListWithoutOneOfTheVolumesHasNoEnd) {
  create_files(100);
  fs::create_directories(machine_.folder() / "drives/D");
  Config config = kDriveC;
  config.search_paths.insert("d:\\work");
  config.volume_parallelism = 2;
  const auto ask = [&](const ScanRequest& request) {
    Client client(scanner_);
    client.ask(request);
    return client.read_list();
  };
  EXPECT_EQ(ask(Scan{config}), present());

  fs::remove(machine_.folder() / "volumes/D.lock");
  fs::create_directory(machine_.folder() / "volumes/D.lock");
  EXPECT_EQ(ask(Scan{config}), std::nullopt);
  EXPECT_EQ(ask(Refresh{config}), std::nullopt);
  EXPECT_EQ(ask(Scan{kDriveC}), present());
}

TEST_F(ScannerTest, LeavesOutOnlyThePathThatNoMessageHolds) {
  const std::string name(250, 'x');
  fs::path folder = root_;
  for (int i = 0; i < 15; ++i) fs::create_directory(folder /= name);
  Client client(scanner_);
  client.ask(Scan{kDriveC});
  Paths expected = present();
  expected.pop_back();
  EXPECT_EQ(client.read_list(), expected);
}

TEST_F(ScannerTest, SavesItsVolumesWhenEnoughHasChanged) {
  create_files(9000);
  for (const bool is_enough : {false, true}) {
    std::optional<Client> client(std::in_place, scanner_);
    client->ask(Scan{kDriveC});
    EXPECT_TRUE(client->read_list());
    client.reset();  // waits for the scanner
    EXPECT_EQ(fs::exists(machine_.folder() / "Kestrix/NtfsScanner"), is_enough);
  }
}

TEST_F(ScannerTest, IgnoreFilesCountWhereAVolumeIsReadAnew) {
  machine_.write("drives/C/notes/.gitignore", "*.log\n");
  machine_.write("drives/C/notes/a.log", "");
  Config config = kDriveC;
  config.respect_ignore_files = true;
  config.search_paths = {R"(\\?\c:\NOTES\)"};
  const std::string folder = root_ / "notes/";
  const std::pair<ScanRequest, Paths> rows[] = {
      {Scan{config}, {folder + ".gitignore"}},
      {Refresh{config}, {folder + ".gitignore", folder + "a.log"}},
  };
  for (const auto& [request, expected] : rows) {
    Client client(scanner_);
    client.ask(request);
    EXPECT_EQ(client.read_list(), expected);
  }
}

TEST_F(ScannerTest, TheLogTellsWhatAnEventBelongsTo) {
  Config config = kDriveC;
  config.exclude_patterns = {"*.tmp", "\"a\""};
  for (const auto& [request, name] : {std::pair(ScanRequest(Scan{config}), " scan{"),
                                      std::pair(ScanRequest(Refresh{config}), " delta_scan{")}) {
    std::string log;
    logging::set_sink([&, filter = *LogFilter::parse("debug")](const logging::Event& event) {
      if (event.message == "MFT enumeration complete") log += format_line(event, filter);
    });
    {
      Client client(scanner_);
      client.ask(request);
      client.read_list();
    }
    logging::set_sink({});
    EXPECT_TRUE(log.contains(
        name + std::string(R"(config=Config { search_paths: {"C:\\"}, blocked_search_paths: {}, )"
                           R"(include_hidden_files: true, respect_ignore_files: false, )"
                           R"(exclude_patterns: ["*.tmp", "\"a\""], volume_parallelism: 0 }}: )"
                           R"(hostwarden::mft: )")))
        << log;
  }
}

class ScanCommand : public ScannerTest {
 protected:
  static platform::Child start() {
    return platform::Child::start({.program = test::finished("hostwarden"), .arguments = {"scan"}})
        .value();
  }
  static platform::Child start_with_fast_clock() {
    const test::FastClock clock(50);
    return start();
  }
  Client connect() {
    while (true) {
      if (auto pipe = launcher_.connect(kScannerPipe)) return Client(*std::move(pipe));
      std::this_thread::yield();
    }
  }

  test::Launcher launcher_{machine_.install(test::stand_in(), machine_.package() / "Kestrix.exe")};
};

TEST_F(ScanCommand, TellsOnlyTheLauncher) {
  create_files(10);
  const platform::Child scanner = start();
  Client launcher = connect();
  Client stranger(platform::MessagePipe::connect(kScannerPipe).value());
  for (Client* client : {&launcher, &stranger}) client->ask(Refresh{kDriveC});
  EXPECT_EQ(stranger.read(), std::nullopt);
  EXPECT_EQ(launcher.read_list(), present());

  const test::Outcome second = test::run(test::finished("hostwarden"), {"scan"});
  EXPECT_EQ(second.exit_code, 1);
  EXPECT_TRUE(second.errors.starts_with(
      "Error: Failed to scan volume: Pipe failed: Access is denied. (os error 5)\n"))
      << second.errors;
  scanner.kill(0);
}

TEST_F(ScanCommand, NoUserTakesThePlacesOfOthers) {
  if (geteuid() != 0) GTEST_SKIP() << "takes two users";
  create_files(10);
  chmod(machine_.folder().c_str(), 0755);
  const platform::Child scanner = start();
  connect();  // it serves
  const auto nobody = platform::Account::of(65'534);
  test::Launcher other(machine_.package() / "Kestrix.exe", &nobody);
  std::vector<Client> silent;
  while (silent.size() < 40) {
    if (auto pipe = other.connect(kScannerPipe)) silent.emplace_back(*std::move(pipe));
  }
  const auto begin = std::chrono::steady_clock::now();
  Client client = connect();
  client.ask(Scan{kDriveC});
  EXPECT_EQ(client.read_list(), present());
  EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(5));
  scanner.kill(0);
}

TEST_F(ScanCommand, WaitsForWhoeverReadsSlowly) {
  create_files(3000);
  const platform::Child scanner = start_with_fast_clock();
  Client client = connect();
  client.ask(Scan{kDriveC});
  std::size_t read = 0;
  for (; read < 100; ++read) {  // one each second, as the scanner sees it
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    ASSERT_TRUE(client.read());
  }
  EXPECT_EQ(client.read_list().value_or(Paths()).size(), present().size() - read);
  scanner.kill(0);
}

TEST_F(ScanCommand, WaitsForNobodyForEver) {
  create_files(3000);
  const platform::Child scanner = start_with_fast_clock();
  Client standing_still = connect();
  standing_still.ask(Scan{kDriveC});
  EXPECT_TRUE(standing_still.read());
  std::vector<Client> silent;
  for (int i = 0; i < 20; ++i) silent.push_back(connect());
  for (Client& client : silent) EXPECT_EQ(client.read(), std::nullopt);

  std::optional<Paths> list;
  while (!list || list->empty()) {
    Client next = connect();
    next.ask(Scan{kDriveC});
    list = next.read_list();
  }
  EXPECT_EQ(list, present());
  EXPECT_EQ(standing_still.read_list(), std::nullopt);
  EXPECT_EQ(scanner.wait({.time = std::chrono::seconds(30)}), 0);
}

}  // namespace
}  // namespace hostwarden
