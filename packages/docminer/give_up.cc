#include "docminer/give_up.h"

#include <cstdlib>
#include <mutex>

#include <fmt/format.h>

#include "platform/standard_streams.h"

namespace docminer {
namespace {

std::mutex ending;  // held by the thread that ends the program

}  // namespace

void end_quietly() {
  ending.lock();
  std::_Exit(EXIT_SUCCESS);
}

void give_up(std::string_view what_happened, std::string_view reason) {
  ending.lock();
  platform::write_error_line(fmt::format("ERROR extraction worker {}: {}\n", what_happened, reason),
                             std::chrono::seconds(3));
  std::_Exit(EXIT_FAILURE);
}

}  // namespace docminer
