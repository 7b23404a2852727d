#include "helper/log_pipe.h"

#include <memory>

#include "archive/encode.h"
#include "helper/frame.h"

namespace helper {
namespace {

struct LogRecord {
  logging::Level level;
  std::string_view message;
  static constexpr std::tuple kFields{&LogRecord::level, &LogRecord::message};
};

}  // namespace

logging::Sink log_to(platform::MessagePipe pipe) {
  return [pipe = std::make_shared<platform::MessagePipe>(std::move(pipe))](const auto& event) {
    if (event.level > logging::Level::Info) return;
    const auto record = archive::encode(LogRecord{event.level, event.message});
    if (!record || record->size() > kLargestMessage) return;
    (void)pipe->write(*record, {.time = std::chrono::milliseconds(0)});
  };
}

}  // namespace helper
