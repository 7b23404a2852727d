// The export of the System Resource Usage Monitor: a table with a row for each program, user and
// stretch of time, and the energy used in it.
#pragma once

#include "helper/result.h"
#include "sysknob/messages.h"

namespace sysknob {

struct ParsedExport {
  /// Every hour's largest reading comes first, then every hour's second largest, and so on: so a
  /// list that is cut off lacks the smallest.
  ProgramEnergy energy;
  std::size_t skipped_rows = 0;  // not understood
};

/// What a user's programs and those of the system's own accounts used, from the first moment until
/// before the second, in seconds since 1970.
helper::Result<ParsedExport> parse_srum_export(std::string_view text, std::string_view user,
                                               std::uint64_t from, std::uint64_t to);

}  // namespace sysknob
