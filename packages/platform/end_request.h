#pragma once

#include "platform/event.h"

namespace platform {

/// Set as soon as somebody tells this program to end. From the first call on it doesn't end by
/// itself then, and can tidy up.
const Event& end_request();

}  // namespace platform
