// How much energy programs used, as the system's resource monitor knows it.
#pragma once

#include "helper/result.h"
#include "sysknob/messages.h"

namespace sysknob {

/// What the user's programs and the system's used in each hour of a time, in seconds since 1970, or
/// as much of it as one message can hold.
helper::Result<ProgramEnergy> read_program_energy(const std::string& user, std::uint64_t from,
                                                  std::uint64_t to);

/// The first readings, as many as fit into one message, with the programs that they name.
ProgramEnergy fit_into_message(const ProgramEnergy& energy);

}  // namespace sysknob
