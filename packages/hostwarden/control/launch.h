// Starting helpers for the launcher, with the rights of the service.
#pragma once

#include "hostwarden/control/messages.h"
#include "platform/message_pipe.h"

namespace hostwarden {

/// Starts the helper if the client may have it, with these arguments, and the program beside the
/// client is the maker's. The log tells the outcome as well. A stop ends the wait for a scanner.
ControlReply launch(const Launch& request, const platform::MessagePipe& client,
                    const platform::Event& stop);

}  // namespace hostwarden
