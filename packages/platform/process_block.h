// All processes of the machine at one moment, in the system's own form.
#pragma once

#include <string>

#include "platform/error.h"

namespace platform {

/// An entry for each process, one behind the other. Offsets in an entry:
///   0     distance to the next one, u32; 0 in the last
///   4     number of threads, u32
///   0x20  when the process started, u64, in 100 ns since 1601
///   0x50  its id, u64
///   256   136 bytes for each thread
///   then  bytes read from disks, u64, and bytes written, u64
Result<std::string> read_process_block();

}  // namespace platform
