// Files that strangers made can crash a library or keep it busy for ever. So pictures and PDF files
// are read in a copy of this process; whoever waits for it too long ends it.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "docminer/isolation/cpu_budget.h"
#include "docminer/protocol/response.h"
#include "platform/event.h"
#include "platform/forked_process.h"

namespace docminer {

/// For one page or picture.
inline constexpr std::chrono::seconds kLongestStep{60};
inline constexpr platform::Patience kPatience{.time = kLongestStep};

enum class Urgency { Interactive, Background };

struct Message {
  std::uint32_t kind;  // for the two sides to agree on
  std::string text;
};

enum class Silence { Ended, TookTooLong };

/// The error of a step that the other process didn't finish: `failure` where it took too long,
/// "`task` task failed to join" where it crashed.
std::unexpected<ExtractError> unfinished(Silence silence, std::string_view task,
                                         std::string_view failure);

/// One end of the connection between the two processes.
class Channel {
 public:
  explicit Channel(platform::Descriptor socket) : socket_(std::move(socket)) {}

  /// Whether the other side is still there.
  bool send(std::uint32_t kind, std::string_view text = {});
  /// The other side's next message.
  std::expected<Message, Silence> receive(platform::Patience patience = {});

 private:
  platform::Descriptor socket_;
  std::string received_;
  std::size_t read_ = 0;
};

class SeparateProcess {
 public:
  /// Runs `work` in a copy of this process, which has its one end of the channel.
  static platform::Result<SeparateProcess> start(Urgency urgency,
                                                 const std::function<void(Channel&)>& work,
                                                 CpuBudget& budget = cpu_budget());
  SeparateProcess(SeparateProcess&&) = default;
  /// Ends the process, if it hasn't, and charges the rest of its processor time.
  ~SeparateProcess();

  /// Charges the processor time that it has used by now to the budget.
  void charge();

  Channel channel;

 private:
  SeparateProcess(platform::ForkedProcess process, CpuBudget& budget)
      : channel(std::move(process.socket)), process_(std::move(process)), budget_(&budget) {}

  void charge(std::chrono::nanoseconds used);

  platform::ForkedProcess process_;
  CpuBudget* budget_;
  std::chrono::nanoseconds charged_{};
};

}  // namespace docminer
