/*
 * Starts real processes and checks what the waiting side sees: answers, errors, a crash, a limit
 * that is passed, and the charge to the budget. Work runs in the copy and can't change variables
 * here, so its results come back through the channel, the log or the budget.
 */
#include "docminer/isolation/separate_process.h"

#include <gtest/gtest.h>

#include <csignal>
#include <thread>

#include "docminer/isolation/cpu_budget.h"
#include "docminer/log_line.h"
#include "platform/cpu_time.h"
#include "platform/files.h"
#include "platform/standard_streams.h"
#include "tests/eventually.h"

namespace docminer {
namespace {

using namespace std::chrono_literals;

SeparateProcess start(const std::function<void(Channel&)>& work, CpuBudget& budget = cpu_budget()) {
  platform::outlive_readers();
  return SeparateProcess::start(Urgency::Interactive, work, budget).value();
}

TEST(SeparateProcess, AnswersUntilItCrashes) {
  // A mebibyte is more than a socket usually takes at once, so this also checks that long texts
  // arrive whole.
  const std::string large(1 << 20, 'a');
  auto process = start([&](Channel& channel) {
    while (const auto message = channel.receive()) {
      // SIGKILL can't be caught, so the process ends in the middle of a request, without an
      // answer.
      if (**message == "die") raise(SIGKILL);
      channel.send(**message == "fail" ? Message(failed(ExtractError::Kind::InvalidInput, "why"))
                                       : **message + large);
    }
  });
  for (const std::string text : {"a", "b"}) {
    process.send(text);
    EXPECT_EQ(process.receive("").value(), text + large);
  }
  process.send("fail");
  EXPECT_EQ(display_text(process.receive("")->error()), "Invalid input: why");
  process.send("die");
  EXPECT_EQ(process.receive("").error(), Silence::Ended);
  EXPECT_FALSE(process.send("a"));
}

TEST(SeparateProcess, HasNothingThatIsOpenHere) {
  const platform::Event ours;
  auto process = start([](Channel& channel) {
    std::string numbers;
    const platform::Paths files = platform::entries_of("/proc/self/fd").value();
    for (const auto& file : files) numbers += file.filename().native() + ' ';
    channel.send(numbers);
  });
  // As 3 is the folder, the socket must have one of the first three numbers; `ours` would show as
  // another.
  EXPECT_EQ(process.receive("").value(), "0 1 2 3 ");  // the last is the folder itself
}

TEST(SeparateProcess, IsGivenUpWhenItGetsNowhereOrNeverEnds) {
  std::string log;
  logging::set_sink([&](const logging::Event& event) { log += log_line(event); });
  const auto result = [](const std::function<void()>& work) {
    auto process = start([&](Channel& channel) {
      work();
      channel.send("done");
    });
    const auto message = process.receive("a.pdf", 1s);
    return message ? **message : message.error() == Silence::TookTooLong ? "given up" : "ended";
  };
  const std::string line =
      "WARN gave up reading a file that took too long path=\"a.pdf\" cpu_secs=";
  // Sleep uses next to no processor time, so the idle count reaches the limit and the log tells 0
  // seconds.
  EXPECT_EQ(result([] { std::this_thread::sleep_for(1h); }), "given up");
  EXPECT_EQ(log, line + "0\n");
  log.clear();
  EXPECT_EQ(result([] {
              while (platform::process_cpu_time() < 1h) {
              }
            }),
            "given up");
  EXPECT_TRUE(log.starts_with(line) && log != line + "0\n") << log;
  // A drive that is slow, or a processor that others use.
  EXPECT_EQ(result([] {
              // 30 naps of 100ms take 3 seconds, three times the limit, but each waking uses a
              // little processor time, which sets the idle count back.
              for (int piece = 0; piece < 30; ++piece) std::this_thread::sleep_for(100ms);
            }),
            "done");
  logging::set_sink({});
}

TEST(SeparateProcess, TellsWhyAStepIsUnfinished) {
  const auto text = [](Silence silence) {
    return display_text(finished(std::unexpected(silence), "OCR", "Windows OCR failed").error());
  };
  EXPECT_EQ(text(Silence::TookTooLong),
            "Media processing error: Windows OCR failed: WinRT operation did not complete within "
            "60s; cancelled (0x800705B4)");
  EXPECT_EQ(text(Silence::Ended),
            "Media processing error: OCR task failed to join: the process that did it crashed");
}

TEST(SeparateProcess, IsChargedForWhatItUses) {
  // With it ignored, Linux discards an ended child at once, and waiting for it yields no times;
  // the charge must come out right even so.
  std::signal(SIGCHLD, SIG_IGN);  // as some programs leave it to those that they start
  CpuBudget budget;
  budget.charge(1h);  // so that there is a pause, which grows twice as fast
  // A fixed moment, so that the pause doesn't shrink while the test runs and grows only by
  // charges.
  const auto pause = [&] { return budget.pause(CpuBudget::Time()); };
  const auto before = pause();
  {
    const auto work = [](Channel& channel) {
      while (platform::process_cpu_time() < 100ms) {
      }
      channel.send("");
      while (platform::process_cpu_time() < 200ms) {
      }
    };
    auto process = start(work, budget);
    process.receive("");
    EXPECT_GE(process.used(), 100ms);
    EXPECT_GE(pause() - before, 200ms);
    // By now the process has ended by itself. What it used after its message is charged when
    // `process` goes out of scope.
    EXPECT_TRUE(test::eventually([&] { return !process.send(""); }));
  }
  // At least 200ms used in all give 400ms of pause.
  EXPECT_GE(pause() - before, 400ms);
  EXPECT_LT(pause() - before, 4s);
}

}  // namespace
}  // namespace docminer
