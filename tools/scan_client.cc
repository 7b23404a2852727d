// What ./scan runs as the launcher: asks the scanner for all files of drive C, and starts one first
// where none serves. Prints where the files lie on this machine, once it knows them all: the
// scanner doesn't wait for somebody who reads.
#include <cstdio>
#include <span>
#include <thread>
#include <vector>

#include "archive/decode.h"
#include "archive/encode.h"
#include "hostwarden/index/volume_store.h"
#include "hostwarden/product.h"
#include "hostwarden/scan/messages.h"
#include "platform/child.h"
#include "platform/files.h"
#include "platform/machine_folder.h"
#include "platform/message_pipe.h"
#include "platform/volumes/names.h"

namespace {

using namespace hostwarden;

constexpr std::size_t kPiece = 1 << 20;

platform::Result<platform::MessagePipe> connect(const char* hostwarden) {
  constexpr int kTries = 1000;
  for (int tries = 1;; ++tries) {
    auto pipe = platform::MessagePipe::connect(kScannerPipe);
    if (pipe || tries == kTries) return pipe;
    if (tries == 1) {
      TRY(platform::Child::start(
          {.program = hostwarden, .arguments = {"scan"}, .new_session = true}));
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
}

/// `\\.\C:\notes\a.txt` is `/notes/a.txt` below the drive's folder.
/// `machine_path` would look for the drive anew with each file, and the list take twice as long.
std::string place_on_drive(std::string_view path) {
  std::string place;
  path.remove_prefix(device_path('C').size());
  while (!path.empty()) {
    path.remove_prefix(1);
    const std::string_view name = path.substr(0, path.find('\\'));
    place += '/' + platform::machine_name(name);
    path.remove_prefix(name.size());
  }
  return place;
}

int fail(std::string_view text) {
  std::fprintf(stderr, "%.*s\n", static_cast<int>(text.size()), text.data());
  return 1;
}

int print(std::span<const std::string> list) {
  const platform::Descriptor output(STDOUT_FILENO);
  for (const std::string& piece : list) {
    if (const auto written = platform::write_all(output, piece); !written) {
      return fail("The list can't be written: " + platform::with_os_error(written.error()));
    }
  }
  return 0;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) return fail("The path of hostwarden is missing.");
  auto pipe = connect(arguments[1]);
  if (!pipe) return fail("There is no scanner: " + platform::with_os_error(pipe.error()));
  const ScanRequest request = Refresh{{.search_paths = {R"(C:\)"}, .include_hidden_files = true}};
  if (!pipe->write(*archive::encode(request))) return fail("The scanner takes no request.");

  std::string folder = std::filesystem::read_symlink(platform::drive_folder('C'));
  if (folder == "/") folder.clear();
  std::vector<std::string> list(1);  // in pieces, since it can be long
  while (const auto bytes = pipe->read(kLongestScanMessage)) {
    const auto message = archive::decode<ScanMessage>(*bytes);
    if (!message) break;
    const auto* entry = std::get_if<Entry>(&*message);
    if (!entry) return print(list);
    if (list.back().size() > kPiece) list.emplace_back();
    list.back() += folder + place_on_drive(entry->file.path) + '\n';
  }
  return fail("The list is not complete.");
}
