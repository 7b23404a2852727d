#include "proctool/terminal/pump.h"

#include <array>

#include "platform/thread.h"

namespace proctool {
namespace {

using std::chrono::milliseconds;
using std::chrono::steady_clock;

/// How long the exit code waits for output that other programs in the terminal may still write.
constexpr milliseconds kGrace(300);
/// How long the command of a closed terminal has to save what it must.
constexpr milliseconds kFarewell(2000);
/// How long after a burst of output its memory may be needed again.
constexpr milliseconds kQuiet(1000);

class Pump {
 public:
  Pump(std::shared_ptr<Session> session, std::shared_ptr<platform::Terminal> terminal,
       binding::ThreadSafeFunction on_event)
      : session_(std::move(session)),
        terminal_(std::move(terminal)),
        on_event_(std::move(on_event)) {}

  void run() {
    while (terminal_ || !exit_code_ || due_) step();
    announce();  // what came while the host was taking the last output
  }

 private:
  void step() {
    const short events = wanted_events();
    pollfd entries[] = {
        {session_->changed.descriptor(), POLLIN, 0},
        {exit_code_ ? -1 : session_->child.descriptor(), POLLIN, 0},
        // Not even asked while nothing is wanted: a hang-up would be reported all the time.
        {events ? terminal_->descriptor() : -1, events, 0},
    };
    const bool is_quiet = !platform::wait_for_any(entries, time_left());
    if (entries[1].revents) collect();
    if (entries[2].revents && events & POLLOUT) type();
    if (entries[2].revents && events & POLLIN) read();
    if (entries[0].revents) heed_host();
    if (has_news()) announce();
    if (is_quiet && had_burst_) release_memory();
    if (due_ && (steady_clock::now() >= *due_ || (exit_code_ && !terminal_))) finish();
  }

  short wanted_events() {
    if (!terminal_) return 0;
    const std::lock_guard lock(session_->mutex);
    if (input_.empty()) input_.swap(session_->input);
    return (session_->is_full() ? 0 : POLLIN) | (input_.empty() ? 0 : POLLOUT);
  }

  std::optional<milliseconds> time_left() const {
    if (due_) return std::chrono::ceil<milliseconds>(*due_ - steady_clock::now());
    return had_burst_ ? std::optional(kQuiet) : std::nullopt;
  }

  /// Hangs up when the host has closed the session. What else the host has changed counts from the
  /// next step on.
  void heed_host() {
    session_->changed.clear();
    if (!session_->is_closed) return;
    terminal_.reset();
    if (!exit_code_ && !due_) due_ = steady_clock::now() + kFarewell;
  }

  void collect() {
    const std::uint32_t exit_code = session_->child.collect();
    exit_code_ = terminal_ ? exit_code : 1;  // however it took the end of its terminal
    due_ = steady_clock::now() + kGrace;
    if (terminal_) terminal_->leave_to_programs();
  }

  void type() {
    const std::string& piece = input_.front();
    const auto count = terminal_->write(std::string_view(piece).substr(typed_));
    if (!count) return refuse_input();
    typed_ += *count;
    if (typed_ < piece.size()) return;
    input_.pop();
    typed_ = 0;
  }

  void refuse_input() {
    input_ = {};
    typed_ = 0;
    const std::lock_guard lock(session_->mutex);
    session_->takes_input = false;
  }

  /// Reads what there is, but not for ever: the host should hear of it. Small pieces also cost it
  /// less, as the memory for them is used again.
  void read() {
    for (int turn = 0; turn < 16; ++turn) {
      const auto count = terminal_->read(room_);
      if (!count && count.error().code != platform::kNoData) end_output();
      if (!count || !keep({room_.data(), *count})) return;
    }
  }

  void end_output() {
    refuse_input();
    terminal_.reset();
  }

  /// False when there is no room for more.
  bool keep(std::string_view output) {
    const std::lock_guard lock(session_->mutex);
    if (session_->is_closed) return false;
    session_->output.append(output);
    had_burst_ |= session_->output.bytes().size() > kMostRead;
    return !session_->is_full();
  }

  void release_memory() {
    const std::lock_guard lock(session_->mutex);
    if (!session_->output.bytes().empty()) return;
    session_->output.release();
    had_burst_ = false;
  }

  /// Whether the host should be told of output, which it then is.
  bool has_news() {
    const std::lock_guard lock(session_->mutex);
    return !session_->output.bytes().empty() && !std::exchange(session_->is_announced, true);
  }

  void announce() {
    on_event_.call([session = session_](napi_env env, napi_value on_event) {
      return deliver_output(*session, env, on_event);
    });
  }

  /// Tells the exit code, or ends a command that outstays its terminal.
  void finish() {
    due_.reset();
    if (!exit_code_) return session_->child.kill(1);
    announce();
    on_event_.call([code = *exit_code_](napi_env env, napi_value on_event) {
      return deliver_exit(code, env, on_event);
    });
  }

  std::shared_ptr<Session> session_;
  std::shared_ptr<platform::Terminal> terminal_;  // until it has ended, or the host has closed it
  binding::ThreadSafeFunction on_event_;
  std::queue<std::string> input_;  // taken from the session, to be typed without its lock
  std::size_t typed_ = 0;          // of the first piece
  bool had_burst_ = false;         // of output, whose memory is kept
  std::optional<std::uint32_t> exit_code_;
  std::optional<steady_clock::time_point> due_;  // when to finish
  std::array<char, kMostRead> room_;
};

}  // namespace

platform::Result<void> start_pump(std::shared_ptr<Session> session,
                                  std::shared_ptr<platform::Terminal> terminal,
                                  binding::ThreadSafeFunction on_event) {
  auto pump = std::make_unique<Pump>(std::move(session), std::move(terminal), std::move(on_event));
  TRY(platform::start_thread([pump = std::move(pump)] { pump->run(); })).detach();
  return {};
}

}  // namespace proctool
