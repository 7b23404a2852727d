#include "hostwarden/control/server.h"

#include <gtest/gtest.h>

#include <future>
#include <thread>

#include "hostwarden/product.h"
#include "hostwarden/service/service_test.h"
#include "platform/message_pipe.h"
#include "tests/cases.h"
#include "tests/fast_clock.h"
#include "tests/machine.h"

namespace hostwarden {
namespace {

using namespace std::chrono_literals;
using platform::MessagePipe;

constexpr platform::Patience kLong = {.time = 15s};
const std::string kPing(12, '\0'), kPong(16, '\0');
constexpr std::string_view kMalformed =
    "6d616c666f726d656420726571756573740000000305000091000000e8ffffff00000000";

/// Tries again while the pipe is missing or busy, as the launcher does.
MessagePipe connect() {
  for (int tries = 0; tries < 15'000; ++tries) {
    if (auto pipe = MessagePipe::connect(kControlPipe)) return *std::move(pipe);
    std::this_thread::sleep_for(1ms);
  }
  throw std::runtime_error("nobody serves the control pipe");
}
/// In hexadecimal; nothing where the service closes the pipe instead.
std::optional<std::string> reply_to(std::string_view request) {
  MessagePipe pipe = connect();
  EXPECT_TRUE(pipe.write(request));
  const auto reply = pipe.read(65'536, kLong);
  if (reply) return test::to_hex(*reply);
  EXPECT_EQ(reply.error().code, platform::kBrokenPipe);
  return std::nullopt;
}

class ControlServer : public testing::Test {
 protected:
  ControlServer() { connect(); }  // it serves
  ~ControlServer() { stop_.set(); }

  test::Machine machine_;
  platform::Event stop_;
  std::jthread server_{[this] { run_control_server(stop_); }};
};

TEST_F(ControlServer, AnswersRequests) {
  for (const auto& row : test::read_cases("hostwarden/control_pipe.jsonl")) {
    std::optional<std::string> expected;
    if (!row["reply"].is_null()) expected = row["reply"];
    if (expected == "malformed") expected = kMalformed;
    EXPECT_EQ(reply_to(test::from_hex(row["request"].get<std::string>())), expected) << row;
  }
  EXPECT_EQ(reply_to(std::string(8192, '\0')), test::to_hex(kPong));
  EXPECT_EQ(reply_to(std::string(8196, '\0')), kMalformed);
}

TEST_F(ControlServer, ServesManyWhoComeAtOnce) {
  connect();  // leaves without a word
  std::vector<std::future<std::optional<std::string>>> replies;
  for (int client = 0; client < 8; ++client) {
    replies.push_back(std::async(std::launch::async, [] { return reply_to(kPing); }));
  }
  EXPECT_EQ(reply_to(std::string(200'000, '\0')), kMalformed);
  for (auto& reply : replies) EXPECT_EQ(reply.get(), test::to_hex(kPong));
}

TEST_F(ControlServer, StopsWhileAClientIsSilent) {
  MessagePipe silent = connect();
  EXPECT_EQ(reply_to(kPing), test::to_hex(kPong));  // nobody waits for the silent one
  const auto begin = std::chrono::steady_clock::now();
  stop_.set();
  server_.join();
  EXPECT_LT(std::chrono::steady_clock::now() - begin, 5s);
  EXPECT_EQ(silent.read(100, kLong).error().code, platform::kBrokenPipe);
  EXPECT_EQ(MessagePipe::connect(kControlPipe).error().code, platform::kFileNotFound);
}

TEST_F(ServiceTest, GivesUpASilentClient) {
  const test::FastClock clock(20);
  EXPECT_EQ(run("install"), 0);
  EXPECT_TRUE(becomes("Running"));
  MessagePipe silent = connect();
  EXPECT_EQ(reply_to(kPing), test::to_hex(kPong));
  EXPECT_EQ(silent.read(100, kLong).error().code, platform::kBrokenPipe);
  EXPECT_TRUE(logs("DEBUG hostwarden::control: Control client handling failed error="));
}

}  // namespace
}  // namespace hostwarden
