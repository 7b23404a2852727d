// Lists of files, made for one client after the other.
#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "hostwarden/index/kept_volumes.h"
#include "hostwarden/scan/messages.h"
#include "hostwarden/scan/recipient.h"

namespace hostwarden {

class Scanner {
 public:
  /// Answers the one request of a client. Who asks while another waits gets an empty list.
  void serve(platform::MessagePipe pipe);
  bool is_scanning();

 private:
  struct FoundVolume {
    char drive;
    std::shared_ptr<VolumeStore> store = nullptr;  // none where the volume could not be read
    std::uint64_t changes = 0;                     // that are not saved yet

    void take(VolumeStore fresh);
  };
  using FoundVolumes = std::vector<FoundVolume>;

  /// False while another client waits.
  bool is_next(const std::shared_ptr<Recipient>& client);
  FoundVolumes scan(const ScanRequest& request, Recipient& client);
  static void read(FoundVolume& volume, Recipient& client);
  void refresh(FoundVolume& volume, const std::stop_token& stop);
  void save(const FoundVolumes& volumes);

  std::mutex mutex_;
  std::weak_ptr<Recipient> client_;  // whose list is made, or comes next
  std::mutex keeping_;               // held until the volumes are saved
  KeptVolumes kept_;                 // for its owner
};

}  // namespace hostwarden
