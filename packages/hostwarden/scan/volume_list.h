#pragma once

#include "hostwarden/index/volume_store.h"
#include "hostwarden/scan/messages.h"
#include "hostwarden/scan/recipient.h"

namespace hostwarden {

/// Tells a client about the files of a volume that it wants to know. Only where the volume was read
/// anew do its ignore files count, and does the log tell what was left out.
void list_volume(const VolumeStore& store, const Config& config, bool is_new, Recipient& client);

}  // namespace hostwarden
