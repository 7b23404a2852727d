#include "hostwarden/logging/init.h"

#include <condition_variable>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <vector>

#include "hostwarden/logging/daily_file.h"
#include "hostwarden/logging/filter.h"
#include "hostwarden/logging/line.h"
#include "hostwarden/own_files.h"
#include "platform/event.h"
#include "platform/thread.h"

namespace hostwarden {
namespace {

namespace fs = std::filesystem;

constexpr std::size_t kMostWaitingLines = 128'000;

/// Lines on their way to the file. Whoever logs never waits for the disk.
class Writer {
 public:
  explicit Writer(DailyFile file) : file_(std::move(file)) {}

  void push(std::string line) {
    const std::lock_guard lock(mutex_);
    if (lines_.size() == kMostWaitingLines) return;
    lines_.push_back(std::move(line));
    changed_.notify_one();
  }

  void finish() {
    {
      const std::lock_guard lock(mutex_);
      finishing_ = true;
      changed_.notify_one();
    }
    platform::sleep_unless(finished_, std::chrono::seconds(1));
  }

  /// For a thread of its own.
  void run() {
    std::unique_lock lock(mutex_);
    while (true) {
      changed_.wait(lock, [&] { return !lines_.empty() || finishing_; });
      if (lines_.empty()) break;
      const std::vector<std::string> lines = std::exchange(lines_, {});
      lock.unlock();
      for (const std::string& line : lines) file_.write(line);
      lock.lock();
    }
    finished_.set();
  }

 private:
  DailyFile file_;
  std::mutex mutex_;
  std::condition_variable changed_;
  std::vector<std::string> lines_;
  bool finishing_ = false;
  platform::Event finished_;
};

/// Never destroyed: its thread may outlast the end of `main`.
Writer* writer = nullptr;

LogFilter read_filter() {
  const char* const text = std::getenv("HOSTWARDEN_LOG");
  const auto filter = text ? LogFilter::parse(text) : std::nullopt;
  return filter ? *filter : *LogFilter::parse("info");
}

}  // namespace

std::expected<void, ErrorChain> init_logging() {
  const fs::path folder = own_file("NTFS_SCANNER_LOG_DIR", "Logs");
  const auto fail = [&](const char* what, const platform::Error& error) {
    return std::unexpected(
        ErrorChain(what + folder.native(), ErrorChain(platform::with_os_error(error))));
  };
  std::error_code error;
  if (!fs::exists(folder, error)) fs::create_directories(folder, error);
  if (error) return fail("failed to create logs dir at ", platform::error_from(error.value()));
  auto file = DailyFile::open(folder);
  if (!file) return fail("failed to initialize file appender in ", file.error());

  auto fresh = std::make_unique<Writer>(std::move(*file));
  auto thread = platform::start_thread([&lines = *fresh] { lines.run(); });
  if (!thread) return fail("failed to initialize file appender in ", thread.error());
  thread->detach();
  writer = fresh.release();
  logging::set_sink([filter = read_filter()](const logging::Event& event) {
    if (filter.passes(event.level, event.target)) writer->push(format_line(event, filter));
  });
  logging::info("hostwarden::logging", "File logging initialized", {{"path", folder}});
  return {};
}

void finish_log() {
  if (writer) writer->finish();
}

}  // namespace hostwarden
