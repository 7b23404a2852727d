#include "proctool/terminal/pump.h"

#include <array>
#include <system_error>
#include <thread>

namespace proctool {
namespace {

using std::chrono::milliseconds;
using std::chrono::steady_clock;

/// How long the exit code waits for output that other programs in the terminal may still write.
constexpr milliseconds kGrace(300);

/// Small pieces of output go to the host at once. After more than `kBurst` bytes the next piece waits
/// for the pause to end, or until half of what may be outstanding has come together: a host that is
/// woken all the time takes the processor from the program that writes.
constexpr std::size_t kBurst = 16384;
constexpr milliseconds kPause(20);
constexpr std::size_t kLargestPiece = kMostOutstanding / 2;

class Pump {
 public:
  Pump(std::shared_ptr<Session> session, std::shared_ptr<platform::Terminal> terminal,
       binding::ThreadSafeFunction on_event)
      : session_(std::move(session)),
        terminal_(std::move(terminal)),
        on_event_(std::move(on_event)) {}

  void run() {
    while (terminal_ || !has_told_exit_) {
      step();
      tell_exit_if_due();
    }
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
    platform::wait_for_any(entries, time_left());
    if (entries[0].revents) session_->changed.clear();
    if (entries[1].revents) collect();
    if (entries[2].revents && events & POLLOUT) type();
    if (entries[2].revents && events & POLLIN) read();
    if (has_news()) announce();
  }

  /// Lets go of the terminal when the host has closed the session.
  short wanted_events() {
    const std::lock_guard lock(session_->mutex);
    if (session_->is_closed) terminal_.reset();
    if (!terminal_) return 0;
    return (session_->is_full() ? 0 : POLLIN) | (session_->input.empty() ? 0 : POLLOUT);
  }

  /// Until there is something to do even if nothing happens.
  std::optional<milliseconds> time_left() const {
    auto due = steady_clock::time_point::max();
    if (exit_code_ && !has_told_exit_) due = exit_due_;
    if (is_holding_back_) due = std::min(due, delivery_due_);
    if (due == steady_clock::time_point::max()) return std::nullopt;
    return std::chrono::ceil<milliseconds>(due - steady_clock::now());
  }

  void collect() {
    const std::lock_guard lock(session_->mutex);
    exit_code_ = session_->child.collect();
    session_->has_exited = true;
    exit_due_ = steady_clock::now() + kGrace;
  }

  void type() {
    const std::lock_guard lock(session_->mutex);
    const auto count = terminal_->write(session_->input);
    session_->takes_input = count.has_value();
    session_->input.erase(0, count.value_or(session_->input.size()));
  }

  void read() {
    while (true) {
      const auto count = terminal_->read(room_);
      if (!count && count.error().code != platform::kNoData) end_output();
      if (!count || !keep({room_.data(), *count})) return;
      if (*count < room_.size()) return;  // that was all
    }
  }

  void end_output() {
    const std::lock_guard lock(session_->mutex);
    session_->takes_input = false;
    terminal_.reset();
  }

  /// False when something else should be done before more is read.
  bool keep(std::string_view output) {
    const std::lock_guard lock(session_->mutex);
    if (session_->is_closed) return false;
    session_->output += output;
    return session_->input.empty() && !session_->is_full() &&
           session_->output.size() < kLargestPiece;
  }

  /// Whether the host should be told of output, which it then is.
  bool has_news() {
    const std::lock_guard lock(session_->mutex);
    const std::size_t size = session_->output.size();
    const bool is_waiting = size > 0 && !session_->is_announced;
    const auto now = steady_clock::now();
    is_holding_back_ = is_waiting && size < kLargestPiece && now < delivery_due_;
    if (!is_waiting || is_holding_back_) return false;
    if (size > kBurst) delivery_due_ = now + kPause;
    session_->is_announced = true;
    return true;
  }

  void announce() {
    on_event_.call([session = session_](napi_env env, napi_value on_event) {
      return deliver_output(*session, env, on_event);
    });
  }

  void tell_exit_if_due() {
    if (!exit_code_ || has_told_exit_) return;
    if (terminal_ && steady_clock::now() < exit_due_) return;
    announce();
    on_event_.call([code = *exit_code_](napi_env env, napi_value on_event) {
      return deliver_exit(code, env, on_event);
    });
    has_told_exit_ = true;
  }

  std::shared_ptr<Session> session_;
  std::shared_ptr<platform::Terminal> terminal_;  // until its output has ended
  binding::ThreadSafeFunction on_event_;
  std::optional<std::uint32_t> exit_code_;
  steady_clock::time_point exit_due_;
  bool has_told_exit_ = false;
  steady_clock::time_point delivery_due_;
  bool is_holding_back_ = false;
  std::array<char, platform::Terminal::kMostAtOnce> room_;
};

}  // namespace

binding::Result<void> start_pump(std::shared_ptr<Session> session,
                                 std::shared_ptr<platform::Terminal> terminal,
                                 binding::ThreadSafeFunction on_event) {
  auto pump =
      std::make_unique<Pump>(std::move(session), std::move(terminal), std::move(on_event));
  try {
    std::thread([pump = std::move(pump)] { pump->run(); }).detach();
  } catch (const std::system_error& error) {
    return binding::failure("Could not start a terminal thread: " +
                            with_os_error(platform::error_from(error.code().value())));
  }
  return {};
}

}  // namespace proctool
