/*
 * Holds background work to half a core on average, after a burst at full speed. charge turns
 * processor time into a moment until which the budget is taken, and the distance from now to that
 * moment is the debt, which shrinks as time passes. pause tells a caller how long to wait for the
 * debt to fall to the burst, and logs when such an episode begins, lasts long or ends.
 */
#include "docminer/isolation/cpu_budget.h"

#include <algorithm>

#include "log/event.h"

namespace docminer {
namespace {

using namespace std::chrono_literals;

constexpr double kSustainedCores = 0.5;
// In debt, not processor time: one busy core adds two seconds of debt per second while one passes,
// so it reaches this after 20 minutes.
constexpr CpuBudget::Span kBurst = 1200s;
constexpr CpuBudget::Span kLongHold = 30min;
constexpr std::string_view kTarget = "indexer_cpu_budget";

std::int64_t whole_seconds(CpuBudget::Span span) {
  return std::chrono::duration_cast<std::chrono::seconds>(span).count();
}

}  // namespace

void CpuBudget::charge(Span cpu_time, Time now) {
  // 10 s of work take up the budget for 20 s.
  charged_ += cpu_time;
  // Idle time isn't saved up.
  busy_until_ =
      std::max(now, busy_until_) + std::chrono::duration_cast<Span>(cpu_time / kSustainedCores);
}

CpuBudget::Span CpuBudget::pause(Time now) {
  const Span debt = std::max(Span(busy_until_ - now), Span::zero());
  if (!episode_) {
    if (debt <= kBurst) return Span::zero();
    logging::info(kTarget,
                  "background indexing spent its CPU burst; pacing work to the sustained rate",
                  {{"sustained_cores", kSustainedCores}});
    episode_ = {now, now, charged_};
  }
  // Work charged since the episode began.
  const std::int64_t cpu_seconds = whole_seconds(charged_ - episode_->charged_before);
  // Ends at half the burst, 600 s, not at 1200 s where it began. Otherwise a debt that wavers
  // around the limit would log a beginning and an end again and again.
  if (debt < kBurst / 2) {
    logging::info(kTarget, "background indexing is back within its CPU burst",
                  {{"paced_secs", whole_seconds(episode_->last_over - episode_->started)},
                   {"cpu_secs", cpu_seconds}});
    episode_.reset();
  } else if (debt > kBurst) {
    episode_->last_over = now;
    // Once per episode.
    if (!episode_->warned && now - episode_->started >= kLongHold) {
      episode_->warned = true;
      logging::warn(
          kTarget,
          "background indexing has been held to its CPU budget continuously; something "
          "may be generating unbounded work",
          {{"paced_mins", std::chrono::duration_cast<std::chrono::minutes>(kLongHold).count()},
           {"cpu_secs", cpu_seconds},
           {"sustained_cores", kSustainedCores}});
    }
  }
  // A debt of 1500 s gives a pause of 300 s.
  return std::max(debt - kBurst, Span::zero());
}

CpuBudget& cpu_budget() {
  static CpuBudget budget;
  return budget;
}

}  // namespace docminer
