// The class `Pty` as JavaScript sees it: a terminal that a person types into.
#pragma once

#include "node-binding/buffer.h"
#include "node-binding/class.h"
#include "proctool/launch/launch.h"
#include "proctool/terminal/pump.h"

namespace proctool {

struct PtyOptions {
  Command command;
  platform::TerminalSize size;
};

class Pty {
 public:
  static constexpr const char* kClassName = "Pty";
  static constexpr napi_type_tag kTypeTag = {0x2f86a1d94be7430c, 0xb1590ed27c6af843};

  /// `on_event` is called with output and `null`, and once with `null` and the exit code.
  static binding::Result<std::unique_ptr<Pty>> open(PtyOptions options,
                                                    binding::ThreadSafeFunction on_event);
  ~Pty();

  binding::Result<std::uint32_t> pid(napi_env env);
  /// The host has done with so many bytes of output.
  binding::Result<void> ack(napi_env env, std::uint32_t bytes);
  binding::Result<void> write(napi_env env, binding::Bytes input);
  binding::Result<void> resize(napi_env env, std::uint16_t columns, std::uint16_t rows);
  /// Hangs up on all programs in the terminal. The command is killed if that doesn't end it soon.
  binding::Result<void> close(napi_env env);

 private:
  Pty(std::uint32_t pid, const std::shared_ptr<Session>& session,
      const std::shared_ptr<platform::Terminal>& terminal)
      : pid_(pid), session_(session), terminal_(terminal) {}
  binding::Result<void> check_open() const;

  std::uint32_t pid_;
  bool is_closed_ = false;
  // The terminal's thread owns both: when it is done nothing is kept, however long the host keeps
  // this object.
  std::weak_ptr<Session> session_;
  std::weak_ptr<platform::Terminal> terminal_;
};

}  // namespace proctool

template <>
struct binding::Js<proctool::PtyOptions> {
  static Result<proctool::PtyOptions> read(napi_env env, napi_value value);
};
