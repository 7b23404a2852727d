#include "docminer/isolation/separate_process.h"

#include <gtest/gtest.h>

#include <csignal>
#include <thread>

#include "docminer/isolation/cpu_budget.h"
#include "platform/cpu_time.h"

namespace docminer {
namespace {

using namespace std::chrono_literals;

SeparateProcess start(const std::function<void(Channel&)>& work, CpuBudget& budget = cpu_budget()) {
  return SeparateProcess::start(Urgency::Interactive, work, budget).value();
}

TEST(SeparateProcess, AnswersUntilItCrashesOrStops) {
  const std::string large(1 << 20, 'a');
  auto process = start([&](Channel& channel) {
    while (const auto message = channel.receive()) {
      if (message->kind == 1) std::this_thread::sleep_for(1h);
      channel.send(message->kind + 1, message->text + large);
    }
  });
  for (std::uint32_t kind : {5, 7}) {
    process.channel.send(kind, "b");
    const auto answer = process.channel.receive(kPatience);
    ASSERT_TRUE(answer);
    EXPECT_EQ(answer->kind, kind + 1);
    EXPECT_EQ(answer->text, "b" + large);
  }
  process.channel.send(1);
  EXPECT_EQ(process.channel.receive({.time = 10ms}).error(), Silence::TookTooLong);

  auto crashing = start([](Channel&) { raise(SIGKILL); });
  EXPECT_EQ(crashing.channel.receive(kPatience).error(), Silence::Ended);
}

TEST(SeparateProcess, TellsWhyAStepIsUnfinished) {
  const auto text = [](Silence silence) {
    return display_text(unfinished(silence, "OCR", "Windows OCR failed").error());
  };
  EXPECT_EQ(text(Silence::TookTooLong),
            "Media processing error: Windows OCR failed: WinRT operation did not complete within "
            "60s; cancelled (0x800705B4)");
  EXPECT_EQ(text(Silence::Ended),
            "Media processing error: OCR task failed to join: the process that did it crashed");
}

TEST(SeparateProcess, IsChargedForWhatItUses) {
  std::signal(SIGCHLD, SIG_IGN);  // as some programs leave it to those that they start
  CpuBudget budget;
  budget.charge(1h);  // so that there is a pause, which grows twice as fast
  const auto pause = [&] { return budget.pause(CpuBudget::Time()); };
  const auto before = pause();
  {
    const auto work = [](Channel& channel) {
      while (platform::thread_cpu_time() < 100ms) {
      }
      channel.send(0);
      while (platform::thread_cpu_time() < 200ms) {
      }
      channel.send(0);
      channel.receive();
    };
    auto process = start(work, budget);
    process.channel.receive(kPatience);
    process.charge();
    EXPECT_GE(pause() - before, 200ms);
    process.channel.receive(kPatience);
  }
  EXPECT_GE(pause() - before, 400ms);
  EXPECT_LT(pause() - before, 4s);
}

}  // namespace
}  // namespace docminer
