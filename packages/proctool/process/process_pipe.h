// The pipes through which a child talks to the host. The host connects to each by its path before
// the child is started; from then on the two talk without this module.
#pragma once

#include "node-binding/error.h"
#include "platform/byte_pipe.h"

namespace proctool {

struct ProcessPipe {
  std::string path;
  platform::BytePipe server;

  static binding::Result<ProcessPipe> create();
  /// The child's end. Fails unless the host itself has connected.
  binding::Result<platform::Descriptor> connect() const;
};

}  // namespace proctool
