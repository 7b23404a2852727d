// "time in Tokyo", "what time is it in Paris", "time in London when it is 9am in New York", "time
// after 90 minutes", "current timestamp".
#include <algorithm>

#include "parser/phrases/sentence.h"
#include "time/zoned_dates.h"

namespace calculator {
namespace {

CalcResult move_now(ParserContext& context, const ZoneSpec& zone, const CalcValue& duration,
                    bool subtract) {
  // "time in tokyo in 3" goes on with a unit, and "time in e" may become Edinburgh.
  if (std::holds_alternative<Number>(duration)) return error_unrecognized("date arithmetic");
  ++context.operation_count;
  const DateValue now = TRY(now_in_zone(zone, context.clock()));
  return apply_date_arithmetic(context, now, duration, subtract);
}

/// After "when": "it is 9am in New York". Without a zone that of the system is meant.
CalcResult convert_moment(ParserContext& context, const ZoneSpec& zone) {
  constexpr std::string_view kPhrase = "time conversion";
  if (!context.eat_words({"it", "is"})) context.eat_any_word({"it's", "it’s"});
  const std::optional<DateValue> date = TRY(only_date(evaluate_date_expression(context)));
  const bool needs_time = !date || eat_at_sign(context);
  const std::optional<std::int64_t> seconds = parse_time_of_day(context);
  if (needs_time && !seconds) return error_unrecognized(kPhrase);

  std::optional<ZoneSpec> source = ZoneSpec::system();
  if (context.eat_word("in")) source = parse_time_zone_spec(context, true);
  if (!source) return error_unrecognized(kPhrase);
  DateValue moment = date ? *date : TRY(now_in_zone(*source, context.clock()));
  if (seconds) moment = time_of_day_on_date(false, *seconds, moment);
  ++context.operation_count;
  context.note_expression(note::Plain{});
  return Date{TRY(date_in_zone(moment.date, moment.time_of_day.value_or(TimeOfDay{}), *source, zone,
                               context.clock()))};
}

/// "2 hours ago", "3 days from friday".
RuleOutcome parse_distant_moment(ParserContext& context, const ZoneSpec& zone) {
  const CalcResult duration = parse_primary(context);
  if (!duration) return not_mine;
  if (context.eat_word("ago")) return move_now(context, zone, *duration, true);
  if (!context.eat_word("from")) return not_mine;
  DateValue date = TRY(expect_date(evaluate_date_expression(context), "from"));
  date.zone = zone;
  ++context.operation_count;
  return apply_date_arithmetic(context, date, *duration, false);
}

RuleOutcome parse_moment(ParserContext& context, const ZoneSpec& zone) {
  if (context.eat_word("when")) return convert_moment(context, zone);
  if (context.eat_any_word({"after", "in"})) {
    return move_now(context, zone, TRY(parse_expression_bp(context, kPhraseOperand)), false);
  }
  const bool now = context.eat_word("now");
  if (now || context.at_end()) {
    ++context.operation_count;
    if (const auto& place = context.notes().place) {
      context.note_expression(note::TimeAtPlace{*place});
    }
    return Date{TRY(now_in_zone(zone, context.clock()))};
  }
  if (peek_arithmetic_continuation(context)) return Stop{};
  return parse_distant_moment(context, zone);
}

/// "in Paris" after a zone: the time is converted, which the operator "in" does.
bool another_zone_follows(ParserContext& context) {
  const Attempt attempt(context);
  return context.peek_word_is(0, "in") && parse_in_time_zone(context).has_value();
}

/// After "time in": a zone and the moment that is meant, now when there is none.
RuleOutcome parse_time_in_zone(ParserContext& context) {
  Attempt attempt(context);
  const std::optional<ZoneSpec> zone = parse_time_zone_spec(context, true);
  if (!zone) return not_mine;
  if (another_zone_follows(context)) return Stop{};
  RuleOutcome outcome = parse_moment(context, *zone);
  if (!outcome || *outcome) attempt.keep();
  return outcome;
}

/// "90 minutes in Tokyo".
CalcResult parse_time_after_duration(ParserContext& context) {
  const CalcValue duration = TRY(parse_expression_bp(context, kPhraseOperand));
  std::optional<ZoneSpec> zone = ZoneSpec::system();
  if (context.eat_word("in")) zone = parse_time_zone_spec(context, true);
  if (!zone) return error_unrecognized("timezone");
  return move_now(context, *zone, duration, false);
}

RuleOutcome current_timestamp(ParserContext& context) {
  ++context.operation_count;
  return Timestamp{absl::ToUnixSeconds(context.clock().now())};
}

constexpr Sentence kSentences[] = {
    {"new timestamp", current_timestamp},
    {"current timestamp", current_timestamp},
};

}  // namespace

RuleOutcome rule_relative_time(ParserContext& context, LookAhead words) {
  if (auto outcome = TRY(read_sentence(kSentences, context, words))) return outcome;
  constexpr std::string_view kQuestion[] = {"what", "time", "is", "it"};
  const bool question = std::ranges::equal(words, kQuestion) && context.peek_word_is(4, "in");
  const bool phrase =
      words.size() >= 2 && words[0] == "time" && (words[1] == "in" || words[1] == "after");
  if (!question && !phrase) return not_mine;

  const ParserState start = context.checkpoint();
  context.position += question ? 4 : 1;
  const bool in = context.peek_word_is(0, "in");
  ++context.position;
  if (in) {
    auto outcome = TRY(parse_time_in_zone(context));
    if (outcome && std::holds_alternative<Stop>(*outcome)) context.restore(start);
    if (outcome) return outcome;
  }
  return parse_time_after_duration(context);
}

}  // namespace calculator
