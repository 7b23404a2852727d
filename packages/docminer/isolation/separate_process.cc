#include "docminer/isolation/separate_process.h"

#include <cstring>

#include <fmt/format.h>

#include "docminer/isolation/background.h"
#include "platform/files.h"

namespace docminer {
namespace {

struct Header {
  std::uint32_t kind;
  std::uint32_t length;
};

}  // namespace

std::unexpected<ExtractError> unfinished(Silence silence, std::string_view task,
                                         std::string_view failure) {
  using Kind = ExtractError::Kind;
  if (silence == Silence::Ended) {
    return failed(Kind::Media,
                  fmt::format("{} task failed to join: the process that did it crashed", task));
  }
  const std::string reason = platform::with_result_code(
      fmt::format("WinRT operation did not complete within {}s; cancelled", kLongestStep.count()),
      platform::Error{platform::kTimeout}.result_code());
  return failed(Kind::Media, fmt::format("{}: {}", failure, reason));
}

bool Channel::send(std::uint32_t kind, std::string_view text) {
  const Header header{kind, static_cast<std::uint32_t>(text.size())};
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
        return Message{header.kind, std::string(unread.substr(sizeof header, header.length))};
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

SeparateProcess::~SeparateProcess() { charge(process_.end()); }

void SeparateProcess::charge() { charge(process_.cpu_time()); }

void SeparateProcess::charge(std::chrono::nanoseconds used) {
  if (used <= charged_) return;
  budget_->charge(used - charged_);
  charged_ = used;
}

}  // namespace docminer
