// Reading a volume's table of files into a new index.
#pragma once

#include <cstddef>
#include <stop_token>
#include <string_view>

#include "hostwarden/index/volume_error.h"
#include "hostwarden/index/volume_store.h"

namespace hostwarden {

/// Every file of a drive. What changes meanwhile comes with the next pass over the journal. Half an
/// index never comes back: stopped, it fails with `Cancelled`.
VolumeResult<VolumeStore> enumerate_mft(char drive, const std::stop_token& stop);

/// A store with room for files whose numbers are below a limit.
VolumeStore empty_store(char drive, std::size_t limit);

/// Takes in an answer of the system: where to go on, and a record for each file. False if it is
/// damaged, or the store is full.
bool add_files(VolumeStore& store, std::string_view answer);

}  // namespace hostwarden
