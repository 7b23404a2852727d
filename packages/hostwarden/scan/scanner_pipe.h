// The pipe on which clients ask for lists of files.
#pragma once

#include <expected>
#include <functional>

#include "base/error_chain.h"
#include "platform/message_pipe.h"

namespace hostwarden {

/// Whether the program at the other end may be trusted.
using PeerCheck = std::function<bool(const platform::MessagePipe&)>;

/// Tells trusted clients about everybody's files, until nobody has come for ten minutes or the
/// program's own file has gone: the next client is for its successor. Fails where another program
/// serves the pipe.
std::expected<void, ErrorChain> run_scanner_server(const PeerCheck& is_trusted);

/// Whether a scanner takes clients. Any program may have made a pipe of this name.
bool is_scanner_ready(const PeerCheck& is_trusted);
/// Waits some seconds for a scanner that was just started. If it doesn't come, only the log tells.
void wait_for_scanner(const PeerCheck& is_trusted, const platform::Event& stop);

}  // namespace hostwarden
