// Reads people's documents for the launcher: one framed request on standard input, one framed
// answer on standard output, until the input ends.
#include <algorithm>
#include <clocale>
#include <csignal>
#include <cstdio>
#include <span>

#include "budget/cpu_time.h"
#include "extraction/extract.h"
#include "give_up.h"
#include "log_line.h"
#include "protocol/frames.h"

namespace docminer {
namespace {

/// Serves requests until something can't be mended; the error says what.
std::string serve(bool ocr) {
  auto responses = Responses::take_standard_output();
  if (!responses) return platform::with_os_error(responses.error());
  static Requests requests;  // its thread goes on when this function has ended
  auto written = responses->write("ready");
  while (written) {
    const auto request = decode_request(requests.next());
    if (!request) return request.error();
    const auto before = process_cpu_time();
    const auto result = extract(*request, ocr);
    written = responses->write(encode_response(result, process_cpu_time() - before));
  }
  return platform::with_os_error(written.error());
}

}  // namespace
}  // namespace docminer

int main(int count, char** arguments) {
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
