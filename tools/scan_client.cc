// What ./scan runs as the launcher: asks the scanner for all files of drive C, and starts one first
// where none serves. Prints where the files lie on this machine.
#include <cstdio>
#include <thread>

#include "archive/decode.h"
#include "archive/encode.h"
#include "hostwarden/scan/messages.h"
#include "hostwarden/scan/path_text.h"
#include "hostwarden/scan/scanner_pipe.h"
#include "platform/child.h"
#include "platform/machine_folder.h"
#include "platform/volumes.h"

namespace {

using namespace hostwarden;

platform::Result<platform::MessagePipe> connect(const char* hostwarden) {
  auto pipe = platform::MessagePipe::connect(kScannerPipe);
  if (pipe) return pipe;
  const auto scanner = TRY(
      platform::Child::start({.program = hostwarden, .arguments = {"scan"}, .new_session = true}));
  // Another client may have started one at the same time; then ours ends.
  constexpr int kTries = 1000;
  for (int tries = 0; !pipe && tries < kTries; ++tries) {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    pipe = platform::MessagePipe::connect(kScannerPipe);
  }
  return pipe;
}

int fail(std::string_view text) {
  std::fprintf(stderr, "%.*s\n", static_cast<int>(text.size()), text.data());
  return 1;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) return fail("The path of hostwarden is missing.");
  auto pipe = connect(arguments[1]);
  if (!pipe) return fail("There is no scanner: " + platform::with_os_error(pipe.error()));
  const ScanRequest request = Refresh{{.search_paths = {R"(C:\)"}, .include_hidden_files = true}};
  if (!pipe->write(*archive::encode(request))) return fail("The scanner takes no request.");

  const std::string drive = platform::drive_folder('C');
  std::string folder = std::filesystem::read_symlink(drive);
  if (folder == "/") folder.clear();
  while (const auto bytes = pipe->read(kLongestScanMessage)) {
    const auto message = archive::decode<ScanMessage>(*bytes);
    if (!message) break;
    const auto* entry = std::get_if<Entry>(&*message);
    if (!entry) return std::fflush(stdout) == 0 ? 0 : 1;
    const std::string path = platform::machine_path(without_device_prefix(entry->file.path));
    std::printf("%s%s\n", folder.c_str(), path.c_str() + drive.size());
  }
  return fail("The list is not complete.");
}
