#include "platform/byte_pipe.h"

#include <poll.h>

#include "platform/child_input.h"

namespace platform {

Result<BytePipe> BytePipe::create(std::string_view name) {
  // One client waits; a second is refused.
  return BytePipe(TRY(PipeName::create_random(name, SOCK_STREAM, 0)));
}

BytePipe::~BytePipe() {
  if (name_.descriptor() < 0) return;
  if (auto client = connection()) dismiss(*std::move(client));
}

Result<Descriptor> BytePipe::connection() const {
  Descriptor connection(accept4(name_.descriptor(), nullptr, nullptr, SOCK_CLOEXEC));
  if (!connection) return errno == EAGAIN ? failure(kPipeListening) : last_failure();
  pollfd client = {connection.number(), 0, 0};
  if (poll(&client, 1, 0) != 0) return failure(kNoData);  // it reports nothing but a hang-up
  return connection;
}

}  // namespace platform
