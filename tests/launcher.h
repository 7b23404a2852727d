// A stand-in for the launcher, and for any other program whose identity matters.
#pragma once

#include <filesystem>

#include "platform/child.h"
#include "platform/message_pipe.h"

namespace test {

/// The stand-in's program: install a copy of it where the launcher or a helper is to be. Started by
/// the service it just runs, for a minute at most, unless somebody ends it.
std::filesystem::path stand_in();

/// A running copy, in a session of its own. It connects, so it is the peer that a server sees; the
/// test speaks for it.
class Launcher {
 public:
  explicit Launcher(const std::filesystem::path& program,
                    const platform::Account* account = nullptr);
  ~Launcher();

  pid_t id() const { return child_.id(); }
  platform::Result<platform::MessagePipe> connect(std::string_view pipe) const;

 private:
  Launcher(const std::filesystem::path& program, const platform::Account* account,
           std::array<platform::Descriptor, 2> channel);

  platform::Descriptor channel_;
  platform::Child child_;
};

/// Whether a test can be another process that has got the id of one that is gone, and whether the
/// system tells them apart: only root can choose ids, and Linux keeps them apart from 6.5 on.
bool can_take_ids();
/// A process that does nothing, with an id that nobody has at the moment.
pid_t start_with_id(pid_t id);

/// Ends a program that the service started, and waits until it has gone.
void end(pid_t process);

}  // namespace test
