// Intervals between the timecodes of films and between lap times.
#include "parser/phrases/sentence.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// The two ends of an interval, with one of the words between them.
template <class Kind>
Result<std::pair<Kind, Kind>> parse_ends(ParserContext& context,
                                         std::initializer_list<std::string_view> separators,
                                         std::string_view sentence) {
  // Both ends must be of the same kind; any other value is an error that names the sentence.
  const Kind start =
      TRY(expect_kind<Kind>(TRY(parse_expression_bp(context, kPhraseOperand)), sentence));
  TRY(expect_word(context, separators, sentence));
  const Kind end =
      TRY(expect_kind<Kind>(TRY(parse_expression_bp(context, kPhraseOperand)), sentence));
  ++context.operation_count;
  return std::pair(start, end);
}

/// "frames between 00:00:10:00 and 00:01:00:12".
RuleOutcome count_frames(ParserContext& context) {
  const auto [start, end] = TRY(parse_ends<Frametime>(context, {"and", "to"}, "frames between"));
  return Quantity{TRY(frames_between(start, end)).frames, {"frames"_unit}};
}

/// "from 1:02:03 to 1:05:00".
RuleOutcome lap_interval(ParserContext& context) {
  const auto* time = context.peek_as<token::ClockTime>();
  // Three groups make a lap time. "from 9:00 to 17:30" has two, so it is refused here and left for
  // rule_difference_between.
  if (time == nullptr || time->groups != 3) return not_mine;
  const auto [start, end] = TRY(parse_ends<Laptime>(context, {"to"}, "laptime interval"));
  // From 1:02:03 to 1:05:00 is 3900 - 3723 = 177 seconds, and the same the other way round.
  return Laptime{TRY(checked_subtract(end.seconds, start.seconds)).abs()};
}

/// "from 00:00:10:00 to 00:01:00:00".
RuleOutcome frame_interval(ParserContext& context) {
  // Just a look, with nothing eaten, so a refusal leaves the sentence as it was.
  if (context.peek_as<token::Timecode>() == nullptr) return not_mine;
  const auto [start, end] = TRY(parse_ends<Frametime>(context, {"to"}, "frametime interval"));
  return frames_between(start, end);
}

// "from" appears twice on purpose: each of its two readers checks the first token and refuses what
// isn't its own, so the other can have it.
constexpr Sentence kSentences[] = {
    {"frames from", count_frames}, {"frames between", count_frames}, {"frames in", count_frames},
    {"from", lap_interval},        {"from", frame_interval},
};

}  // namespace

Result<Frametime> frames_between(const Frametime& start, const Frametime& end) {
  // The ends may differ in frame rate, so the end goes through seconds to the rate of the start.
  // From frame 240 at 24 to frame 750 at 25: 750 / 25 = 30 seconds, times 24 is 720, less 240 is
  // 480 frames at 24. The order of the ends doesn't matter.
  const Decimal end_seconds = TRY(checked_divide(end.frames, end.frame_rate));
  const Decimal end_frames = TRY(checked_multiply(end_seconds, start.frame_rate));
  return Frametime{TRY(checked_subtract(end_frames, start.frames)).abs(), start.frame_rate};
}

RuleOutcome rule_frames(ParserContext& context, LookAhead words) {
  return read_sentence(kSentences, context, words);
}

}  // namespace calculator
