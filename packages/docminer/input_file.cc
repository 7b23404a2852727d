#include "docminer/input_file.h"

namespace docminer {

platform::Result<platform::Descriptor> open_input(const std::filesystem::path& path,
                                                  bool allow_download) {
  using namespace platform;
  constexpr std::uint32_t kElsewhere = kOffline | kRecallOnOpen | kUnpinned | kRecallOnDataAccess;
  // Where nothing can be learnt of a file, opening it tells why.
  if (!allow_download && file_attributes(path).value_or(0) & kElsewhere) {
    return failure(kCloudFileAccessDenied);
  }
  return open_file_patiently(path);
}

}  // namespace docminer
