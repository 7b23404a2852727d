// Who speaks on a pipe, and whether it is the launcher.
#pragma once

#include <expected>
#include <string>

#include "hostwarden/trust/helper_kind.h"
#include "platform/message_pipe.h"
#include "platform/process.h"

namespace hostwarden {

/// A client, looked at once and held as long as its connection: its id can't come to mean another
/// process, and its image is the open file that it runs.
struct Caller {
  uid_t user;
  platform::Process process;
  platform::ProcessImage image;
};

platform::Result<Caller> caller_of(const platform::MessagePipe& pipe);

/// Whether the caller may have a helper of this kind: it must be one of the launcher's programs by
/// its name, by its signer and by the installed package it stands in. The error says why not; of
/// several reasons the first.
std::expected<void, std::string> check_caller(const Caller& caller, HelperKind wanted,
                                              const platform::Event* stop = nullptr);

}  // namespace hostwarden
