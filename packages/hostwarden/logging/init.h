// The log of the program: daily files, written by a thread of their own.
#pragma once

#include <expected>

#include "base/error_chain.h"

namespace hostwarden {

/// `HOSTWARDEN_LOG` says what is logged, by default all from `info` up, and `NTFS_SCANNER_LOG_DIR`
/// where, by default in the folder "Logs" of the program's own files.
std::expected<void, ErrorChain> init_logging();

/// Before the program ends: waits until the log is written, for a second at most.
void finish_log();

}  // namespace hostwarden
