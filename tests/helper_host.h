// The launcher, as the helper programs know it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include <nlohmann/json.hpp>

#include "platform/child.h"
#include "platform/message_pipe.h"

namespace test {

/// Makes the pipes of a helper, "Sysknob", starts the finished program, and speaks to it.
class HelperHost {
 public:
  explicit HelperHost(std::string_view component);

  void send(std::string_view request);
  /// The next answer; none when the helper has ended.
  std::optional<std::string> receive();
  std::string ask(std::string_view request);
  /// Asks row by row, `{"send": HEX, "receive": HEX}`, and compares the answers. Where `receive` is
  /// null the helper must give none; without it any will do.
  void exchange(const nlohmann::json& rows);

  /// Closes the pipe for requests, as the launcher does to end a helper, and returns the exit code.
  std::uint32_t close();

  /// What the helper has logged since the last call: "warn: Something is wrong".
  std::vector<std::string> take_log();
  /// The same, compared with lines in which `*` stands for any text.
  void expect_log(const nlohmann::json& lines);

  pid_t helper() const { return helper_->id(); }

 private:
  std::optional<platform::MessagePipe> requests_;
  std::optional<platform::MessagePipe> log_;
  std::optional<platform::Child> helper_;
};

}  // namespace test
