// Reading a volume's table of files into a new index.
#pragma once

#include <stop_token>

#include "hostwarden/index/volume_error.h"
#include "hostwarden/index/volume_store.h"

namespace hostwarden {

/// Every file of a drive. What changes meanwhile comes with the next pass over the journal. Half an
/// index never comes back: stopped, it fails with `Cancelled`.
VolumeResult<VolumeStore> enumerate_mft(char drive, const std::stop_token& stop);

}  // namespace hostwarden
