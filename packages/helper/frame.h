// What all helper programs have in common. The service starts them with high rights, and each
// serves one launcher, over two pipes that the launcher made before:
//   Kestrix<Component>RPC.<launcher's process id>      a request, then its answer
//   Kestrix<Component>RPCLog.<launcher's process id>   what the helper logs
// They end when the launcher closes the first, or when they are told to.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include <fmt/format.h>

#include "archive/decode.h"
#include "archive/encode.h"
#include "helper/result.h"
#include "log/event.h"
#include "platform/accounts.h"
#include "platform/message_pipe.h"
#include "platform/process.h"

namespace helper {

inline constexpr std::size_t kLargestMessage = 65'536;

/// The launcher.
struct Host {
  platform::Process process;
  platform::Account user;
};

/// What makes a helper program. The state is released before the launcher sees the pipe close.
template <class State, class Request, class Response>
struct Program {
  std::string_view component;   // as in the names of the pipes
  std::string_view first_line;  // of the log
  Result<State> (*start)(const Host&);
  /// Failures are answers too.
  Response (*handle)(State&, const Request&);
};

/// The next message that may be a request; none when the launcher has closed the pipe, or somebody
/// tells the helper to end.
Result<std::optional<std::string_view>> read_request(platform::MessagePipe& pipe);
void log_unread_request(std::string_view why);
Result<void> write_response(platform::MessagePipe& pipe, const std::optional<std::string>& archive);

/// Connects to the launcher that the arguments name, serves it and returns the exit code. What a
/// helper can't do without, such as a thread, it takes by `value()`: if the system has none left,
/// the launcher's log says so, and the helper ends.
int serve_host(int argument_count, char** arguments, std::string_view component,
               const std::function<Result<void>(platform::MessagePipe&, const Host&)>& serve);

template <class State, class Request, class Response>
int run_helper(int argument_count, char** arguments,
               const Program<State, Request, Response>& program) {
  const auto serve = [&](platform::MessagePipe& pipe, const Host& host) -> Result<void> {
    State state = TRY(program.start(host));
    logging::info("helper", fmt::format("{} (pid={}, host_pid={})", program.first_line,
                                        platform::own_id(), host.process.id()));
    while (const auto message = TRY(read_request(pipe))) {
      if (const auto request = archive::decode<Request>(*message)) {
        TRY(write_response(pipe, archive::encode(program.handle(state, *request))));
      } else {
        log_unread_request("Archive error: the message is no valid request");
      }
    }
    return {};
  };
  return serve_host(argument_count, arguments, program.component, serve);
}

}  // namespace helper
