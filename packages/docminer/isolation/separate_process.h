// Files that strangers made can crash a library, keep it busy for ever, or make it fill the memory.
// So pictures and PDF files are read in a copy of this process, with a limit on its memory; whoever
// waits for it too long ends it.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include <sys/types.h>

#include "platform/event.h"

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
                                                 const std::function<void(Channel&)>& work);
  SeparateProcess(SeparateProcess&& other) noexcept
      : channel(std::move(other.channel)),
        id_(std::exchange(other.id_, 0)),
        charged_(other.charged_) {}
  /// Ends the process, if it hasn't, and charges the rest of its processor time.
  ~SeparateProcess();

  /// Charges the processor time that it has used by now to the budget.
  void charge();

  Channel channel;

 private:
  SeparateProcess(Channel channel, pid_t id) : channel(std::move(channel)), id_(id) {}

  void charge(std::chrono::nanoseconds used);

  pid_t id_;
  std::chrono::nanoseconds charged_{};
};

}  // namespace docminer
