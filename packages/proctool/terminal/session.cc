#include "proctool/terminal/session.h"

#include <array>
#include <system_error>
#include <thread>

#include "node-binding/buffer.h"
#include "node-binding/object.h"

namespace proctool {
namespace {

using binding::Js;
using std::chrono::steady_clock;

/// How long the exit code waits for output that other programs in the terminal may still write.
constexpr std::chrono::milliseconds kGrace(300);

/// The host is told of output when the terminal has no more, or when there is this much: half of what
/// it may have outstanding, so that the other half is read while it takes the first.
constexpr std::size_t kDelivery = kMostOutstanding / 2;

binding::Result<void> hand_over(std::string_view output, napi_env env, napi_value on_event) {
  const napi_value nothing = TRY(Js<void>::write(env));
  const napi_value buffer = TRY(Js<binding::Bytes>::write(env, output));
  TRY(binding::call(env, nothing, on_event, {buffer, TRY(binding::null(env))}));
  return {};
}

/// Hands the host all output that is there by now. More is announced only afterwards: the host would
/// go on with it at once, and a program that never stops writing would keep it from all else.
binding::Result<void> deliver_output(Session& session, napi_env env, napi_value on_event) {
  std::string& output = session.delivered;
  {
    const std::lock_guard lock(session.mutex);
    output.swap(session.output);
    session.unacknowledged += output.size();
  }
  const auto done = output.empty() ? binding::Result<void>() : hand_over(output, env, on_event);
  const std::lock_guard lock(session.mutex);
  // The host can't acknowledge what it never got.
  if (!done && done.error().status != napi_pending_exception) session.acknowledge(output.size());
  output.clear();
  session.is_announced = false;
  session.changed.set();
  return done;
}

binding::Result<void> deliver_exit(std::uint32_t exit_code, napi_env env, napi_value on_event) {
  const napi_value nothing = TRY(Js<void>::write(env));
  const napi_value code = TRY(Js<std::uint32_t>::write(env, exit_code));
  TRY(binding::call(env, nothing, on_event, {TRY(binding::null(env)), code}));
  return {};
}

/// What the terminal's thread does, and knows alone.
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
  }

 private:
  void step() {
    const short events = wanted_events();
    const bool is_running = !exit_code_;
    pollfd entries[] = {
        {session_->changed.descriptor(), POLLIN, 0},
        {is_running ? session_->child.descriptor() : -1, POLLIN, 0},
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

  std::optional<std::chrono::milliseconds> time_to_exit() const {
    if (!exit_code_ || has_told_exit_) return std::nullopt;
    return std::chrono::ceil<std::chrono::milliseconds>(exit_due_ - steady_clock::now());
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
    return session_->input.empty() && !session_->is_full() && session_->output.size() < kDelivery;
  }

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
    announce();  // what came while the host was taking the last output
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
  std::array<char, platform::Terminal::kMostAtOnce> room_;
};

}  // namespace

binding::Result<void> run_session(std::shared_ptr<Session> session,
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
