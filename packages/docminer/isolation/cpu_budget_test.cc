/*
 * Plays steps against a fresh CpuBudget and compares pause and log after each. The moments are
 * made up, so hours pass at once. The cases put the burst at 600 seconds of processor time, 1200
 * of the clock.
 */
#include "docminer/isolation/cpu_budget.h"

#include <gtest/gtest.h>

#include "docminer/log_line.h"

namespace docminer {
namespace {

using std::chrono::seconds;

struct Step {
  int charge = 0;  // seconds of processor time
  int wait = 0;    // then seconds of the clock
  double pause = 0;
  std::string log = "";
};

void run(const std::vector<Step>& steps) {
  std::string log;
  logging::set_sink([&](const logging::Event& event) { log += log_line(event); });
  CpuBudget budget;
  CpuBudget::Time now = CpuBudget::Clock::now();
  for (std::size_t i = 0; i < steps.size(); ++i) {
    SCOPED_TRACE(i);
    if (steps[i].charge > 0) budget.charge(seconds(steps[i].charge), now);
    now += seconds(steps[i].wait);
    EXPECT_EQ(std::chrono::duration<double>(budget.pause(now)).count(), steps[i].pause);
    EXPECT_EQ(log, steps[i].log);
    log.clear();
  }
  // The sink refers to a local string, so it must be taken out before the return.
  logging::set_sink({});
}

const std::string kSpent =
    "INFO background indexing spent its CPU burst; pacing work to the sustained rate "
    "sustained_cores=0.5\n";
std::string back(int paced, int cpu) {
  return fmt::format(
      "INFO background indexing is back within its CPU burst paced_secs={} cpu_secs={}\n", paced,
      cpu);
}

TEST(CpuBudget, AsksForPausesOnceTheBurstIsSpent) {
  run({{.charge = 600}, {.charge = 1, .pause = 2, .log = kSpent}, {.pause = 2}});
}

TEST(CpuBudget, DoesNotSaveUpIdleTime) {
  run({{.charge = 100, .wait = 5000}, {.charge = 601, .pause = 2, .log = kSpent}});
}

// 1202 less 502 and 100 leaves 600, exactly half, which isn't enough; one second more is.
TEST(CpuBudget, IsBackOnlyWhenHalfFree) {
  run({{.charge = 601, .pause = 2, .log = kSpent},
       {.wait = 502},
       {.wait = 100},
       {.wait = 1, .log = back(0, 0)},
       {}});
}

// 6000 + 20 - 1799 - 1200 = 3021. The warning comes after 1800 seconds; the end tells 1810, the
// last look that found the burst spent, and only the 10 charged since pausing began.
TEST(CpuBudget, WarnsOnceOfWorkWithoutEnd) {
  const std::string warning =
      "WARN background indexing has been held to its CPU budget continuously; something may be "
      "generating unbounded work paced_mins=30 cpu_secs=10 sustained_cores=0.5\n";
  run({{.charge = 3000, .pause = 4800, .log = kSpent},
       {.charge = 10, .wait = 1799, .pause = 3021},
       {.wait = 1, .pause = 3020, .log = warning},
       {.wait = 10, .pause = 3010},
       {.wait = 3612, .log = back(1810, 10)}});
}

}  // namespace
}  // namespace docminer
