/*
 * Runs work in a forked copy of this process and brings its answers back over a socket, each as a
 * header and then its text. The copy's log events take the same way and are written to the log
 * here. The waiting side watches the copy's processor time, ends a copy that uses too much or
 * stands still, and charges the time to the budget. finished() turns a silence into an error for
 * the launcher.
 */
#include "docminer/isolation/separate_process.h"

#include <cstring>

#include <fmt/format.h>

#include "docminer/log_line.h"
#include "platform/files.h"
#include "platform/priority.h"

namespace docminer {
namespace {

using Kind = ExtractError::Kind;
using std::chrono::seconds;

void become_background() {
  // A tenth of what others get; the lowest, 19, is a sixtieth.
  constexpr int kNiceness = 10;
  if (platform::lower_priority(kNiceness)) return;
  logging::warn(
      "fs_utils::priority",
      "failed to demote an indexing thread; its work runs at the thread's existing priority",
      {{"level", "Background"}});
}

}  // namespace

// Sent as its plain bytes, which works because both ends are the same program. A pointer in it
// would mean nothing to the other side.
struct Channel::Header {
  enum : std::uint32_t { kText, kError, kLogEvent } content;
  std::uint32_t kind = 0;  // of the error, or the event's level
  std::uint32_t length = 0;
};

// Header and text go out in one write. The length is set here, whatever the caller left in it.
bool Channel::send(Header header, std::string_view text) {
  header.length = static_cast<std::uint32_t>(text.size());
  std::string bytes(sizeof header, '\0');
  std::memcpy(bytes.data(), &header, sizeof header);
  bytes += text;
  return platform::write_all(socket_, bytes).has_value();
}

bool Channel::send(const Message& message) {
  if (message) return send({Header::kText}, *message);
  const auto kind = static_cast<std::uint32_t>(message.error().kind);
  return send({Header::kError, kind}, message.error().message);
}

void Channel::send(const logging::Event& event) {
  send({Header::kLogEvent, static_cast<std::uint32_t>(event.level)}, text_of(event));
}

std::expected<Message, Silence> Channel::receive(platform::Patience patience) {
  if (!platform::wait_for(socket_.number(), POLLIN, patience)) {
    return std::unexpected(Silence::TookTooLong);
  }
  // What has begun comes whole: it is written from the other side's memory.
  const auto arrives = [&](void* target, std::size_t size) {
    // A failed read counts as 0 bytes, and so as the end. An empty text counts as arrived, as
    // there is nothing to read.
    return platform::read_fully(socket_, static_cast<char*>(target), size).value_or(0) == size;
  };
  Header header;
  if (!arrives(&header, sizeof header)) return std::unexpected(Silence::Ended);
  std::string text(header.length, '\0');
  if (!arrives(text.data(), text.size())) return std::unexpected(Silence::Ended);
  switch (header.content) {
    case Header::kText:
      return text;
    case Header::kError:
      return Message(failed(static_cast<Kind>(header.kind), std::move(text)));
    case Header::kLogEvent:
      // The fields are already in the text, which text_of() made on the other side.
      logging::write({static_cast<logging::Level>(header.kind), "", std::move(text), {}});
  }
  // No answer yet: SeparateProcess::receive() takes this as a reason to go on waiting.
  return std::unexpected(Silence::TookTooLong);
}

platform::Result<SeparateProcess> SeparateProcess::start(Urgency urgency,
                                                         const std::function<void(Channel&)>& work,
                                                         CpuBudget& budget) {
  auto process = TRY(platform::ForkedProcess::start([&](platform::Descriptor socket) {
    Channel channel(std::move(socket));
    // Comes before the priority is lowered, so that a warning about that goes through the channel,
    // too.
    logging::set_sink([&](const logging::Event& event) { channel.send(event); });
    if (urgency == Urgency::Background) become_background();
    work(channel);
  }));
  return SeparateProcess(std::move(process), budget);
}

std::expected<Message, Silence> SeparateProcess::receive(const std::filesystem::path& file,
                                                         std::chrono::nanoseconds most) {
  const auto before = charged_;
  auto used = before;
  // Seconds are counted, not measured: nobody gets on while the whole program is stopped.
  for (seconds idle{}; idle < most && used - before < most;) {
    auto message = channel_.receive({.time = seconds(1)});
    const auto now_used = process_.cpu_time();
    if (message) {
      charge(now_used);
      return message;
    }
    if (message.error() == Silence::Ended) {
      end();
      return message;
    }
    // Any processor time used starts the idle count anew, so slow work that gets on isn't cut off.
    // Work that never ends is stopped by the limit on `used`.
    idle = now_used == used ? idle + seconds(1) : seconds(0);
    used = now_used;
  }
  logging::warn("semantic_index::extract", "gave up reading a file that took too long",
                {{"path", file}, {"cpu_secs", std::chrono::duration_cast<seconds>(used).count()}});
  end();
  return std::unexpected(Silence::TookTooLong);
}

// `used` is the total since the process began. With 3 seconds charged and 5 used, 2 go to the
// budget; the same total again adds nothing.
void SeparateProcess::charge(std::chrono::nanoseconds used) {
  if (used <= charged_) return;
  budget_->charge(used - charged_);
  charged_ = used;
}

std::unexpected<ExtractError> broken_off(std::string_view task, std::string_view reason) {
  return failed(Kind::Media, fmt::format("{} task failed to join: {}", task, reason));
}

Message finished(std::expected<Message, Silence> message, std::string_view task,
                 std::string_view failure) {
  if (message) return *std::move(message);
  if (message.error() == Silence::Ended) return broken_off(task);
  const std::string reason = platform::with_result_code(
      fmt::format("WinRT operation did not complete within {}s; cancelled", kLongestStep.count()),
      platform::Error{platform::kTimeout}.result_code());
  return failed(Kind::Media, fmt::format("{}: {}", failure, reason));
}

}  // namespace docminer
