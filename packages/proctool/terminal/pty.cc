#include "proctool/terminal/pty.h"

#include <algorithm>
#include <system_error>

#include "proctool/command_options.h"

namespace proctool {
namespace {

using binding::failure;
using binding::Failure;
using binding::Result;

Failure no_thread(const platform::Error& error) {
  return failure("Could not start a terminal thread: " + with_os_error(error));
}

Result<platform::ChildProcess> start_command(const Command& command,
                                             const platform::Terminal& terminal) {
  const std::string what = "Could not start the terminal's command: ";
  auto start = terminal_start(this_system(), command);
  if (!start) return failure(what + start.error());
  start->descriptors.assign(3, terminal.other_side());
  start->new_session = true;
  auto child = platform::ChildProcess::start(*start);
  if (!child) return failure(what + with_os_error(child.error()));
  return *std::move(child);
}

platform::TerminalSize size_of(std::uint16_t columns, std::uint16_t rows) {
  return {std::max<std::uint16_t>(columns, 1), std::max<std::uint16_t>(rows, 1)};
}

}  // namespace

Result<std::unique_ptr<Pty>> Pty::open(PtyOptions options,
                                       binding::ThreadSafeFunction on_event) try {
  TRY(on_event.let_environment_end());
  auto opened = platform::Terminal::open(options.size);
  if (!opened) return failure("Could not open a terminal: " + with_os_error(opened.error()));
  const auto terminal = std::make_shared<platform::Terminal>(*std::move(opened));
  const auto session = std::make_shared<Session>(TRY(start_command(options.command, *terminal)));
  const auto pid = static_cast<std::uint32_t>(session->child.id());
  const auto started = start_pump(session, terminal, std::move(on_event));
  if (!started) return no_thread(started.error());  // the command goes, too
  return std::unique_ptr<Pty>(new Pty(pid, session, terminal));
} catch (const std::system_error& error) {  // no more descriptors or memory
  return no_thread(platform::error_from(error.code().value()));
}

Pty::~Pty() { close(nullptr); }

Result<std::uint32_t> Pty::pid(napi_env) { return pid_; }

Result<void> Pty::ack(napi_env, std::uint32_t bytes) {
  const auto session = session_.lock();
  if (!session) return {};
  const std::lock_guard lock(session->mutex);
  const bool was_full = session->is_full();
  session->acknowledge(bytes);
  if (was_full && !session->is_full()) session->changed.set();
  return {};
}

Result<void> Pty::write(napi_env, binding::Bytes input) {
  TRY(check_open());
  const Failure refused = failure("The terminal no longer accepts input");
  const auto session = session_.lock();
  if (!session) return refused;
  const std::lock_guard lock(session->mutex);
  if (!session->takes_input) return refused;
  session->input.push(std::move(input.content));
  session->changed.set();
  return {};
}

Result<void> Pty::resize(napi_env, std::uint16_t columns, std::uint16_t rows) {
  TRY(check_open());
  const auto terminal = terminal_.lock();
  if (!terminal) return {};  // nobody is left to notice
  const auto done = terminal->resize(size_of(columns, rows));
  if (!done) return failure("Could not resize the terminal: " + with_os_error(done.error()));
  return {};
}

Result<void> Pty::close(napi_env) {
  const auto session = session_.lock();
  if (std::exchange(is_closed_, true) || !session) return {};
  session->is_closed = true;
  session->changed.set();
  return {};
}

Result<void> Pty::check_open() const {
  if (is_closed_) return failure("The terminal is closed");
  return {};
}

}  // namespace proctool

namespace binding {

Result<proctool::PtyOptions> Js<proctool::PtyOptions>::read(napi_env env, napi_value value) {
  const Record record(env, value, "PtyOptions");
  proctool::PtyOptions options;
  options.command = TRY(proctool::read_command(record));
  const auto columns = TRY(record.required<std::uint16_t>("cols"));
  options.size = proctool::size_of(columns, TRY(record.required<std::uint16_t>("rows")));
  return options;
}

}  // namespace binding
