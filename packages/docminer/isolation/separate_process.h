// Files that strangers made can crash a library or keep it busy for ever, and drives can stop
// answering. So files are opened and read only in copies of this process; whoever waits for one too
// long ends it.
#pragma once

#include <chrono>
#include <expected>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

#include "docminer/isolation/cpu_budget.h"
#include "docminer/protocol/response.h"
#include "log/event.h"
#include "platform/event.h"
#include "platform/forked_process.h"

namespace docminer {

/// For one page or picture.
inline constexpr std::chrono::seconds kLongestStep{60};

enum class Urgency { Interactive, Background };

/// What one process tells the other: a text, or an error for the launcher.
using Message = Extraction<std::string>;

/// Why there is no message.
enum class Silence { Ended, TookTooLong };

/// One end of the connection between the two processes.
class Channel {
 public:
  explicit Channel(platform::Descriptor socket) : socket_(std::move(socket)) {}

  /// Whether the other side is still there.
  bool send(const Message& message);
  /// What the other side writes to its log.
  void send(const logging::Event& event);
  /// The other side's next message. An event for the log is written there, and counts as none.
  std::expected<Message, Silence> receive(platform::Patience patience = {});

 private:
  struct Header;
  bool send(Header header, std::string_view text);

  platform::Descriptor socket_;
};

class SeparateProcess {
 public:
  /// Runs `work` in a copy of this process, which has its one end of the channel.
  static platform::Result<SeparateProcess> start(Urgency urgency,
                                                 const std::function<void(Channel&)>& work,
                                                 CpuBudget& budget = cpu_budget());
  SeparateProcess(SeparateProcess&&) = default;
  /// Ends the process, if it hasn't.
  ~SeparateProcess() { end(); }

  /// Whether the process is still there.
  bool send(const Message& message) { return channel_.send(message); }
  /// The process's next message; its processor time until then is charged to the budget. A process
  /// that uses `most` of it for one message, or none in that time, is ended, and the log is told
  /// which `file` it was reading.
  std::expected<Message, Silence> receive(const std::filesystem::path& file,
                                          std::chrono::nanoseconds most = kLongestStep);
  /// Its processor time until its last message.
  std::chrono::nanoseconds used() const { return charged_; }
  bool has_ended() const { return process_.has_ended(); }

 private:
  SeparateProcess(platform::ForkedProcess process, CpuBudget& budget)
      : channel_(std::move(process.socket)), process_(std::move(process)), budget_(&budget) {}

  void end() { charge(process_.end()); }
  void charge(std::chrono::nanoseconds used);

  Channel channel_;
  platform::ForkedProcess process_;
  CpuBudget* budget_;
  std::chrono::nanoseconds charged_{};
};

/// "OCR task failed to join: ...": work that broke off.
std::unexpected<ExtractError> broken_off(
    std::string_view task, std::string_view reason = "the process that did it crashed");

/// The message; where there is none the error says that the task crashed, or took too long, which
/// `failure` begins to tell.
Message finished(std::expected<Message, Silence> message, std::string_view task,
                 std::string_view failure);

}  // namespace docminer
