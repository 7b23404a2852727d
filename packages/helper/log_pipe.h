// The launcher's end of the log: each event is a message with its level and text, and nothing else.
#pragma once

#include "log/event.h"
#include "platform/message_pipe.h"

namespace helper {

/// Events below `Info` stay here. So does what the pipe can't take at once: a launcher that doesn't
/// read its log, or has closed it, must not hold up the work.
logging::Sink log_to(platform::MessagePipe pipe);

}  // namespace helper
