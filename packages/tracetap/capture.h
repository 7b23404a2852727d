#pragma once

#include "tracetap/messages.h"
#include "tracetap/sessions.h"

namespace tracetap {

/// Saves what was recorded so far for the launcher's user, without what is private. The recording
/// goes on.
helper::Result<Saved> save_capture(const SaveCapture& request, const Sessions& sessions,
                                   const Launcher& launcher);

}  // namespace tracetap
