#pragma once

#include <string>

#include <sys/types.h>

#include "helper/result.h"

namespace perfwatch {

/// A trace of the machine's processes and of their network traffic. It runs as long as this lives.
class KernelSession {
 public:
  /// First stops what earlier helpers left: sessions for the same launcher, and those whose
  /// launcher or helper is gone.
  static helper::Result<KernelSession> start(pid_t host);
  KernelSession(KernelSession&& other) noexcept : name_(std::exchange(other.name_, {})) {}
  ~KernelSession();

  const std::string& name() const { return name_; }

 private:
  explicit KernelSession(std::string name) : name_(std::move(name)) {}

  std::string name_;
};

}  // namespace perfwatch
