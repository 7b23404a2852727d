#pragma once

#include <string>

#include "log/event.h"

namespace docminer {

/// "message name=value"
std::string text_of(const logging::Event& event);

/// "WARN message name=value", a line of standard error. Trace events have none.
std::string log_line(const logging::Event& event);

}  // namespace docminer
