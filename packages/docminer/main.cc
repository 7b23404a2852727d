// Reads people's documents for the launcher: one framed request on standard input, one framed
// answer on standard output, until the input ends.
#include <algorithm>
#include <clocale>
#include <span>

#include "docminer/extract.h"
#include "docminer/give_up.h"
#include "docminer/isolation/cpu_budget.h"
#include "docminer/log_line.h"
#include "docminer/protocol/frames.h"
#include "platform/cpu_time.h"
#include "platform/limits.h"
#include "platform/own_program.h"
#include "platform/standard_streams.h"

namespace docminer {
namespace {

/// Of this process and those that read the files.
std::chrono::nanoseconds cpu_time() {
  return platform::process_cpu_time() + cpu_budget().charged();
}

std::string answer(const Request& request, bool ocr) {
  const auto before = cpu_time();
  const auto encode = [&](const Extraction<Extracted>& result) {
    return encode_response(result, cpu_time() - before);
  };
  try {
    return encode(extract(request, ocr));
  } catch (const std::exception& error) {
    return encode(unfinished(request, error.what()));
  }
}

/// Serves requests until something can't be mended; the error says what.
std::string serve(Requests& requests, const platform::Descriptor& output, bool ocr) {
  auto written = write_frame(output, "ready");
  while (written) {
    const auto request = decode_request(requests.next());
    if (!request) return request.error();
    written = write_frame(output, answer(*request, ocr));
  }
  return platform::with_os_error(written.error());
}

/// Never returns: what is open here stays open until the program ends. Else the launcher could take
/// the end of the output for ours, and not hear why.
[[noreturn]] void run(bool ocr) {
  const auto stop = [](const platform::Error& error) {
    give_up("stopped", platform::with_os_error(error));
  };
  // What a library prints must not get into a frame.
  const auto output = platform::take_standard_output();
  if (!output) stop(output.error());
  Requests requests;
  if (const auto started = requests.start(); !started) stop(started.error());
  try {
    give_up("stopped", serve(requests, *output, ocr));
  } catch (const std::exception& error) {  // the memory is used up
    give_up("stopped", error.what());
  }
}

}  // namespace
}  // namespace docminer

int main(int count, char** arguments) {
  platform::begin_program();
  platform::outlive_readers();
  // Small files can ask for all the memory that there is.
  platform::limit_memory(std::uint64_t{2} << 30);
  platform::leave_no_core_files();
  // Members of archives may have names beyond ASCII.
  std::setlocale(LC_CTYPE, "C.UTF-8");
  logging::set_sink([](const logging::Event& event) {
    // Whoever reads the log makes room soon. Who doesn't is waited for only once.
    static bool is_read = true;
    is_read = platform::write_error_line(docminer::log_line(event),
                                         std::chrono::seconds(is_read ? 1 : 0));
  });
  const bool ocr = std::ranges::none_of(std::span(arguments, count).subspan(1),
                                        [](std::string_view word) { return word == "--no-ocr"; });
  docminer::run(ocr);
}
