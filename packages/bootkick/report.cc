/*
 * Turns the results of launching and waiting into one line of text. Small overloads of text name
 * the single outcomes, those for optional values add "skipped" for what was not tried, and summary
 * joins the fields: the last attempt, the number of attempts, then the first attempt and the wait
 * where there are any.
 */
#include "bootkick/report.h"

#include <fmt/format.h>

namespace bootkick {
namespace {

std::string text(NotResolved) { return "not-resolved"; }
std::string text(Launched) { return "launched"; }
std::string text(Missing) { return "missing"; }
std::string text(CreateFailed failure) {
  return fmt::format("create-failed({})", code_text(failure.code));
}
std::string text(DiedEarly death) {
  return fmt::format("died-early(exit={})", code_text(death.exit_code));
}

std::string text(CompletedByEvent) { return "completed signal=event"; }
std::string text(const CompletedByStatus& found) {
  return "completed signal=status package=" + found.package;
}
std::string text(PendingRegistration) { return "pending signal=registration-pending"; }
std::string text(NotCompleted) { return "timeout"; }

// Must stand below the overloads for the single outcomes: their types belong to bootkick, and
// lookup by argument doesn't reach into the unnamed namespace, so only those declared above are
// found.
template <class... Outcomes>
std::string text(const std::optional<std::variant<Outcomes...>>& outcome) {
  if (!outcome) return "skipped";
  return std::visit([](const auto& present) { return text(present); }, *outcome);
}

std::string text(const std::optional<ActivationResult>& result) {
  if (!result) return "skipped";
  return *result ? "ok" : fmt::format("failed({})", code_text(result->error()));
}

std::string_view text(ParentOutcome outcome) {
  // In the order of ParentOutcome, whose value is the index.
  constexpr std::string_view kTexts[] = {"already-gone", "exited", "timeout"};
  return kTexts[static_cast<int>(outcome)];
}

/// The fields of an attempt; those of the first have a prefix.
std::string text(const Attempt& attempt, std::string_view prefix = "") {
  // The prefix is used three times: "first_" gives first_exe, first_activation and first_resolved.
  return fmt::format("{0}exe={1} {0}activation={2} {0}resolved={3}", prefix, text(attempt.exe),
                     text(attempt.activation), attempt.resolved.value_or("none"));
}

}  // namespace

bool Attempt::succeeded() const {
  // The second test of activation asks whether it holds a success, not what its code is, so a
  // failure with the code 0 stays a failure.
  return (exe && std::holds_alternative<Launched>(*exe)) || (activation && *activation);
}

std::string summary(const LaunchReport& launch, const std::optional<WaitReport>& wait) {
  std::string line =
      fmt::format("outcome={} {} attempts={}", launch.last.succeeded() ? "launched" : "failed",
                  text(launch.last), launch.attempts);
  if (launch.first) line += ' ' + text(*launch.first, "first_");
  if (wait) {
    line += fmt::format(" mode=wait-for-package-update parent={} deployment={}", text(wait->parent),
                        text(wait->deployment));
  }
  return line;
}

std::string code_text(std::uint32_t code) { return fmt::format("0x{:08x}", code); }

}  // namespace bootkick
