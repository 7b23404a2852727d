// Terminals in which programs run and people type.
#pragma once

#include <cstdint>
#include <filesystem>
#include <span>

#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

struct TerminalSize {
  std::uint16_t columns;
  std::uint16_t rows;
};

/// Our side of a terminal. When it goes, the programs in the terminal are told to hang up.
class Terminal {
 public:
  static Result<Terminal> open(TerminalSize size);

  /// The other side, where a program is started.
  const std::filesystem::path& path() const { return path_; }
  Result<void> resize(TerminalSize size) const;

  /// What programs have written. Fails with `kHandleEof` when the last has gone, and with `kNoData`
  /// when there is nothing yet.
  Result<std::size_t> read(std::span<char> room) const;
  /// Types as much as there is room for, and returns how much that was.
  Result<std::size_t> write(std::string_view text) const;
  int descriptor() const { return master_.number(); }

 private:
  Terminal(Descriptor master, std::filesystem::path path)
      : master_(std::move(master)), path_(std::move(path)) {}

  Descriptor master_;
  std::filesystem::path path_;
};

}  // namespace platform
