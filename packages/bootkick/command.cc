/*
 * Tells the two forms of the command line apart by the first word and drops what stands before the
 * application's id, so that both end alike: the application first, its arguments behind it.
 */
#include "bootkick/command.h"

#include "base/parse_unsigned.h"
#include "platform/packages.h"

namespace bootkick {

std::optional<Command> read_command(std::span<const std::string> words) {
  if (words.empty()) return std::nullopt;
  Command command;
  if (words[0] == "--wait-for-package-update") {
    // Flag, package, parent and application make four.
    if (words.size() < 4) return std::nullopt;
    const auto parent = parse_unsigned<std::uint32_t>(words[2]);
    if (!parent) return std::nullopt;
    command.update = {words[1], *parent};
    words = words.subspan(3);
  } else if (!platform::ApplicationId::parse(words[0])) {
    // The word of an older command line; what follows counts as it stands.
    words = words.subspan(1);
    if (words.empty()) return std::nullopt;
  }
  command.application = words[0];
  command.arguments.assign(words.begin() + 1, words.end());
  return command;
}

}  // namespace bootkick
