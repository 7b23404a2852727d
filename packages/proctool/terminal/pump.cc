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
    platform::wait_for_any(entries, time_to_exit());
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

  std::optional<milliseconds> time_to_exit() const {
    if (!exit_code_ || has_told_exit_) return std::nullopt;
    return std::chrono::ceil<milliseconds>(exit_due_ - steady_clock::now());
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
    const std::lock_guard lock(session_->mutex);
    session_->takes_input = false;
    terminal_.reset();
  }

  /// False when there is no room for more.
  bool keep(std::string_view output) {
    const std::lock_guard lock(session_->mutex);
    if (session_->is_closed) return false;
    session_->output += output;
    return !session_->is_full();
  }

  /// Whether the host should be told of output, which it then is.
  bool has_news() {
    const std::lock_guard lock(session_->mutex);
    return !session_->output.empty() && !std::exchange(session_->is_announced, true);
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
  std::array<char, 65536> room_;
};

}  // namespace

binding::Result<void> start_pump(std::shared_ptr<Session> session,
                                 std::shared_ptr<platform::Terminal> terminal,
                                 binding::ThreadSafeFunction on_event) {
  auto pump = std::make_unique<Pump>(std::move(session), std::move(terminal), std::move(on_event));
  try {
    std::thread([pump = std::move(pump)] { pump->run(); }).detach();
  } catch (const std::system_error& error) {
    return binding::failure("Could not start a terminal thread: " +
                            with_os_error(platform::error_from(error.code().value())));
  }
  return {};
}

}  // namespace proctool
