// The finished program, spoken to as the launcher does.
#pragma once

#include <fcntl.h>
#include <gtest/gtest.h>

#include <clocale>
#include <csignal>
#include <cstring>

#include <nlohmann/json.hpp>

#include "platform/child.h"
#include "platform/files.h"
#include "tests/machine.h"

namespace docminer {

using nlohmann::json;

inline constexpr std::string_view kReady("\5\0\0\0\0\0\0\0ready", 13);

inline std::string frame(std::string_view content) {
  const std::uint64_t length = content.size();
  return std::string(reinterpret_cast<const char*>(&length), sizeof length) + std::string(content);
}

class Worker {
 public:
  /// Works in the folder, so that requests may name its files without their folder.
  explicit Worker(const std::filesystem::path& folder, std::vector<std::string> arguments = {})
      : errors_(folder / "errors") {
    int input[2], output[2];
    if (pipe2(input, O_CLOEXEC) != 0 || pipe2(output, O_CLOEXEC) != 0) std::abort();
    input_ = platform::Descriptor(input[1]);
    output_ = platform::Descriptor(output[0]);
    const platform::Descriptor its_input(input[0]), its_output(output[1]),
        its_errors(open(errors_.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600));
    child_ = platform::Child::start(
                 {.program = test::finished("docminer"),
                  .arguments = std::move(arguments),
                  .folder = folder,
                  .descriptors = {its_input.number(), its_output.number(), its_errors.number()}})
                 .value();
  }

  void send(std::string_view bytes) { EXPECT_TRUE(platform::write_all(input_, bytes)); }
  void close_input() { input_ = platform::Descriptor(); }
  /// The next bytes, fewer where the program ends.
  std::string receive(std::size_t size) {
    std::string bytes(size, '\0');
    bytes.resize(platform::read_fully(output_, bytes.data(), size).value());
    return bytes;
  }
  std::string receive_frame() {
    std::uint64_t length = 0;
    std::memcpy(&length, receive(sizeof length).data(), sizeof length);
    return receive(length);
  }
  json ask(const json& request) {
    send(frame(request.dump()));
    return json::parse(receive_frame());
  }

  std::uint32_t exit_code() { return child_->wait({.time = std::chrono::seconds(20)}).value(); }
  std::string errors() const { return test::content_of(errors_); }
  pid_t id() const { return child_->id(); }

 private:
  std::filesystem::path errors_;
  platform::Descriptor input_, output_;
  std::optional<platform::Child> child_;
};

inline json document(std::string_view file) { return {{"Document", {{"path", {{"Text", file}}}}}}; }
inline json pdf(std::string_view file, bool interactive = true) {
  return {
      {"Pdf",
       {{"path", {{"Text", file}}},
        {"options", {{"ocr_only", false}, {"ocr_max_pages", 5}, {"interactive", interactive}}}}}};
}
inline json image(std::string_view file, bool skip_undecodable = true) {
  return {{"OcrImage",
           {{"path", {{"Text", file}}}, {"options", {"Fast", false, false, skip_undecodable}}}}};
}

class WorkerTest : public testing::Test {
 protected:
  WorkerTest() { std::setlocale(LC_CTYPE, "C.UTF-8"); }  // for archives

  const std::filesystem::path& folder() const { return machine_.folder(); }
  /// Starts the program and reads its greeting.
  Worker start(std::vector<std::string> arguments = {}) {
    Worker worker(folder(), std::move(arguments));
    EXPECT_EQ(worker.receive(kReady.size()), kReady);
    return worker;
  }

  test::Machine machine_;
};

}  // namespace docminer
