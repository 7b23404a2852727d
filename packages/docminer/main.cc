// Reads people's documents for the launcher: one framed request on standard input, one framed
// answer on standard output, until the input ends.
#include <algorithm>
#include <clocale>
#include <csignal>
#include <cstdio>
#include <span>

#include "docminer/extract.h"
#include "docminer/give_up.h"
#include "docminer/log_line.h"
#include "docminer/protocol/frames.h"
#include "platform/cpu_time.h"
#include "platform/limits.h"
#include "platform/standard_streams.h"

namespace docminer {
namespace {

/// Serves requests until something can't be mended; the error says what.
std::string serve(bool ocr) {
  // What a library prints must not get into a frame.
  const auto output = platform::take_standard_output();
  if (!output) return platform::with_os_error(output.error());
  static Requests requests;  // its thread goes on when this function has ended
  auto written = write_frame(*output, "ready");
  while (written) {
    const auto request = decode_request(requests.next());
    if (!request) return request.error();
    const auto before = platform::process_cpu_time();
    const auto result = extract(*request, ocr);
    written = write_frame(*output, encode_response(result, platform::process_cpu_time() - before));
  }
  return platform::with_os_error(written.error());
}

}  // namespace
}  // namespace docminer

int main(int count, char** arguments) {
  platform::open_standard_streams();
  // Small files can ask for all the memory that there is.
  platform::limit_memory(std::uint64_t{2} << 30);
  platform::leave_no_core_files();
  // Members of archives may have names beyond ASCII.
  std::setlocale(LC_CTYPE, "C.UTF-8");
  std::signal(SIGPIPE, SIG_IGN);
  logging::set_sink([](const logging::Event& event) {
    const std::string line = docminer::log_line(event);
    std::fwrite(line.data(), 1, line.size(), stderr);
  });
  const bool ocr = std::ranges::none_of(std::span(arguments, count).subspan(1),
                                        [](std::string_view word) { return word == "--no-ocr"; });
  docminer::give_up("stopped", docminer::serve(ocr));
}
