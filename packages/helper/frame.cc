#include "helper/frame.h"

#include <algorithm>
#include <span>

#include "base/parse_unsigned.h"
#include "helper/log_pipe.h"
#include "log/print_error.h"
#include "platform/end_request.h"
#include "platform/own_program.h"

namespace helper {
namespace {

constexpr std::string_view kTarget = "helper";

/// Only the first `--host-pid` counts.
Result<std::uint32_t> read_host_id(std::span<char*> arguments) {
  const auto option = std::ranges::find(arguments, std::string_view("--host-pid"));
  if (arguments.end() - option >= 2) {
    if (const auto id = parse_unsigned<std::uint32_t>(option[1])) return *id;
  }
  return Failure("Missing --host-pid");
}

ErrorChain pipe_error(const platform::Error& error) {
  return ErrorChain("Windows error: " + platform::with_result_code(error));
}
template <class T>
Result<T> call(platform::Result<T> result) {
  if (!result) return Failure(pipe_error(result.error()));
  return *std::move(result);
}

/// Whoever else serves a pipe of that name neither gives orders nor reads the log.
Result<platform::MessagePipe> connect_to_host(std::string_view component, std::string_view purpose,
                                              std::uint32_t host_id) {
  const std::string name = fmt::format("Kestrix{}{}.{}", component, purpose, host_id);
  auto pipe = TRY(call(platform::MessagePipe::connect(name)));
  if (static_cast<std::uint32_t>(TRY(call(pipe.peer())).pid) != host_id) {
    return Failure("the pipe server does not match the requesting host");
  }
  return pipe;
}

}  // namespace

Result<std::optional<std::string_view>> read_request(platform::MessagePipe& pipe) {
  while (true) {
    const auto message = pipe.read(kLargestMessage, {.stop = &platform::end_request()});
    if (message) return *message;
    const ErrorChain error = pipe_error(message.error());
    switch (message.error().code) {
      case platform::kBrokenPipe:
      case platform::kPipeNotConnected:
        logging::info(kTarget, "Kestrix closed the RPC pipe, stopping");
        return std::nullopt;
      case platform::kAborted:
        logging::info(kTarget, "Told to end, stopping");
        return std::nullopt;
      case platform::kMoreData:
        log_unread_request(error.text());
        break;
      default:
        return Failure(error);
    }
  }
}

void log_unread_request(std::string_view why) {
  logging::error(
      kTarget, fmt::format("Error reading RPC request -> skipping request and waiting for the next "
                           "one: {}",
                           why));
}

Result<void> write_response(platform::MessagePipe& pipe,
                            const std::optional<std::string>& archive) {
  if (!archive || archive->size() > kLargestMessage) {
    return Failure("the response doesn't fit into a message");
  }
  const auto written = pipe.write(*archive, {.stop = &platform::end_request()});
  if (!written) return Failure(pipe_error(written.error()));
  return {};
}

int serve_host(int argument_count, char** arguments, std::string_view component,
               const std::function<Result<void>(platform::MessagePipe&, const Host&)>& serve) {
  platform::begin_program();
  const auto run = [&]() -> Result<void> {
    const std::uint32_t id = TRY(read_host_id({arguments, arguments + argument_count}));
    platform::MessagePipe requests = TRY(connect_to_host(component, "RPC", id));
    auto process = TRY(call(platform::Process::behind(requests.descriptor())));
    auto user = TRY(call(platform::account_of(process)));
    const Host host = {std::move(process), std::move(user)};
    logging::set_sink(log_to(TRY(connect_to_host(component, "RPCLog", id))));
    return serve(requests, host);
  };
  const auto fail = [](const ErrorChain& why, int exit_code) {
    const std::string text = why.with_causes();
    logging::error(kTarget, "Fatal error: " + text);
    logging::print_error("Error: {}", text);
    return exit_code;
  };
  try {
    const Result<void> result = run();
    return result ? 0 : fail(result.error(), 1);
  } catch (const std::bad_expected_access<platform::Error>& fault) {
    return fail(because(fault.error()), 101);
  }
}

}  // namespace helper
