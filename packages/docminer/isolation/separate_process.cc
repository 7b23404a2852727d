#include "docminer/isolation/separate_process.h"

#include <cstring>

#include <fmt/format.h>

#include "log/event.h"
#include "platform/files.h"
#include "platform/priority.h"

namespace docminer {
namespace {

using Kind = ExtractError::Kind;
using std::chrono::seconds;

struct Header {
  std::uint32_t is_error;
  Kind kind;  // of the error
  std::uint32_t length;
};

void become_background() {
  // A tenth of what others get. With the lowest, 19, it is a sixtieth.
  constexpr int kNiceness = 10;
  if (platform::lower_priority(kNiceness)) return;
  logging::warn(
      "fs_utils::priority",
      "failed to demote an indexing thread; its work runs at the thread's existing priority",
      {{"level", "Background"}});
}

}  // namespace

bool Channel::send(const Message& message) {
  const std::string& text = message ? *message : message.error().message;
  const Header header{!message, message ? Kind{} : message.error().kind,
                      static_cast<std::uint32_t>(text.size())};
  std::string bytes(sizeof header, '\0');
  std::memcpy(bytes.data(), &header, sizeof header);
  bytes += text;
  return platform::write_all(socket_, bytes).has_value();
}

std::expected<Message, Silence> Channel::receive(platform::Patience patience) {
  while (true) {
    Header header;
    const std::string_view unread = std::string_view(received_).substr(read_);
    if (unread.size() >= sizeof header) {
      std::memcpy(&header, unread.data(), sizeof header);
      if (unread.size() - sizeof header >= header.length) {
        read_ += sizeof header + header.length;
        std::string text(unread.substr(sizeof header, header.length));
        if (header.is_error) return Message(failed(header.kind, std::move(text)));
        return text;
      }
    }
    received_.erase(0, std::exchange(read_, 0));

    if (!platform::wait_for(socket_.number(), POLLIN, patience)) {
      return std::unexpected(Silence::TookTooLong);
    }
    constexpr std::size_t kPiece = 64 << 10;
    const std::size_t size = received_.size();
    received_.resize(size + kPiece);
    const auto count = platform::read_some(socket_, &received_[size], kPiece);
    received_.resize(size + count.value_or(0));
    if (count.value_or(0) == 0) return std::unexpected(Silence::Ended);
  }
}

platform::Result<SeparateProcess> SeparateProcess::start(Urgency urgency,
                                                         const std::function<void(Channel&)>& work,
                                                         CpuBudget& budget) {
  auto process = TRY(platform::ForkedProcess::start([&](platform::Descriptor socket) {
    if (urgency == Urgency::Background) become_background();
    Channel channel(std::move(socket));
    work(channel);
  }));
  return SeparateProcess(std::move(process), budget);
}

std::expected<Message, Silence> SeparateProcess::receive(const std::filesystem::path& file,
                                                         seconds most) {
  const auto before = process_.cpu_time();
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
    idle = now_used == used ? idle + seconds(1) : seconds(0);
    used = now_used;
  }
  logging::warn(
      "semantic_index::extract", "gave up reading a file that took too long",
      {{"path", file}, {"cpu_secs", std::chrono::duration_cast<seconds>(used - before).count()}});
  end();
  return std::unexpected(Silence::TookTooLong);
}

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
