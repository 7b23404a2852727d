// Terminals in which programs run and people type.
#pragma once

#include <cstdint>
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
  Terminal(Terminal&&) noexcept = default;
  ~Terminal();

  /// The other side, which a program has as all three descriptors. As long as we have it open, too,
  /// the program may send its own elsewhere and come back.
  int other_side() const { return other_side_.number(); }
  /// From now on the terminal ends as soon as no program has it open.
  void leave_to_programs() { other_side_ = Descriptor(); }

  Result<void> resize(TerminalSize size) const;

  /// What programs have written. Fails with `kHandleEof` when the terminal has ended, and with
  /// `kNoData` when there is nothing yet.
  Result<std::size_t> read(std::span<char> room) const;
  /// Types as much as there is room for, and returns how much that was.
  Result<std::size_t> write(std::string_view text) const;
  int descriptor() const { return master_.number(); }

 private:
  Terminal(Descriptor master, Descriptor other_side)
      : master_(std::move(master)), other_side_(std::move(other_side)) {}

  Descriptor master_;
  Descriptor other_side_;
};

}  // namespace platform
