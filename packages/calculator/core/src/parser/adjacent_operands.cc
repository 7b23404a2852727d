// Values that take up what follows without an operator: "10 USD 5 EUR", "tomorrow 9:30".
#include "parser/parser.h"
#include "units/unit_literal.h"
#include "value/kind_set.h"

namespace calculator {
namespace {

/// "red at 50%".
WordOutcome set_color_opacity(ParserContext& context, const CalcValue& left, BindingPower) {
  const auto result = TRY(parse_color_alpha_suffix(context, std::get<Color>(left)));
  if (!result) return WordStep::Pass;
  // Counted only once the suffix has been read. The other steps do likewise, so a step that passes
  // adds no operation.
  ++context.operation_count;
  return *result;
}

/// Two amounts of money side by side are added: "10 USD 5 EUR".
WordOutcome add_adjacent_money(ParserContext& context, const CalcValue& left,
                               BindingPower min_power) {
  const bool starts_amount = context.peek_as<token::Number>() != nullptr ||
                             context.peek_as<token::CurrencyCode>() != nullptr;
  // Inside an operand that binds as tightly as a sum, the amount is left for the outer level to
  // add.
  if (min_power >= kTerm || !starts_amount || context.peek()->glued) return WordStep::Pass;
  Attempt attempt(context);
  CalcResult amount = parse_prefix_operand(context);
  // A failed reading is no error here, only a sign that no second amount follows. The amount must
  // also name its own currency: one that raised the count of implied units is refused.
  if (!amount || !std::holds_alternative<TextUnitQuantity>(*amount) ||
      context.implicit_unit_count != attempt.start().implicit_unit_count) {
    return WordStep::Pass;
  }
  attempt.keep();
  ++context.operation_count;
  // Errors from here on are reported, since the attempt has been kept. At kTerm this step itself
  // passes, so the right side does not start another such sum.
  const CalcValue right = TRY(continue_expression(context, *std::move(amount), kTerm));
  return apply_arithmetic_operator(context, BinaryOperator::Add, left, right);
}

/// The currency that the token at the position names.
std::optional<std::string> currency_at_position(const ParserContext& context) {
  if (const auto* currency = context.peek_as<token::CurrencyCode>()) return currency->code;
  const std::optional<NamedUnit> name = longest_unit_or_currency_at(context);
  // One word only, because the caller moves on by exactly one token.
  const auto* code = name && name->words == 1 ? std::get_if<std::string>(&name->unit) : nullptr;
  return code != nullptr ? std::optional(*code) : std::nullopt;
}

/// "10 USD EUR" converts. Pounds count as money, but not before a metal, which is weighed.
WordOutcome convert_to_adjacent_currency(ParserContext& context, const CalcValue& left,
                                         BindingPower min_power) {
  const auto* weight = std::get_if<Quantity>(&left);
  // Conversion applies to the whole expression so far, so it waits for the lowest binding levels.
  if (min_power > 1 || (weight != nullptr && weight->unit.row != "pounds"_unit)) {
    return WordStep::Pass;
  }
  const std::optional<std::string> code = currency_at_position(context);
  if (!code) return WordStep::Pass;
  const bool metal = *code == "XAU" || *code == "XAG" || *code == "XPT" || *code == "XPD";
  if (weight != nullptr && metal) return WordStep::Pass;
  ++context.position;
  ++context.operation_count;
  return convert_to_currency(pounds_to_currency(left), *code, context.config().currency_rates);
}

/// A date and time with its offset: "2024-05-17 at 9:30 +05:30".
WordOutcome place_in_utc_offset(ParserContext& context, const CalcValue& left, BindingPower) {
  constexpr int kMaxOffset = 14 * 3600;
  const DateValue& date = std::get<Date>(left).date;
  if (!date.has_time() || date.time_if_today) return WordStep::Pass;
  const bool east = context.peek_is(Symbol::Plus);
  // The number must touch its sign: "9:30 +05:30" gives an offset, while "9:30 + 5:30" is left to
  // ordinary addition.
  if ((!east && !context.peek_is(Symbol::Minus)) || context.is_last() || !context.peek(1)->glued) {
    return WordStep::Pass;
  }
  // "now +1000" adds to a moment, which has a zone already.
  if (date.instant_ms && context.peek_as<token::Number>(1) != nullptr) return WordStep::Pass;
  const std::optional<std::int64_t> offset = hours_and_minutes_at(context, 1);
  if (!offset || *offset > kMaxOffset) return WordStep::Pass;
  // Skips the sign and the offset. For +05:30 the offset is 19800 seconds, negated after a minus.
  context.position += 2;
  ++context.operation_count;
  const auto seconds = static_cast<std::int32_t>(*offset);
  const ZoneSpec zone = ZoneSpec::fixed(east ? seconds : -seconds);
  return Date{TRY(rezone_date_value(date, zone, std::nullopt, context.clock()))};
}

/// "tomorrow 9:30", "friday noon".
WordOutcome put_time_on_date(ParserContext& context, const CalcValue& left, BindingPower) {
  const std::optional<std::int64_t> seconds = parse_time_of_day(context);
  if (!seconds) return WordStep::Pass;
  ++context.operation_count;
  const DateValue& date = std::get<Date>(left).date;
  return Date{time_of_day_on_date(context.time_with_seconds, *seconds, date)};
}

/// "17:00 friday", "noon tomorrow".
WordOutcome put_time_on_following_day(ParserContext& context, const CalcValue& left, BindingPower) {
  const std::optional<DateValue> time = date_or_clock_time(context, left);
  // Only a bare clock time qualifies: one that already has a date of its own or a zone is left
  // alone.
  if (!time || !time->time_if_today || !time->has_time() || time->zone) return WordStep::Pass;
  Attempt attempt(context);
  const Reading<DateValue> day = only_date(evaluate_date_expression(context));
  // What follows must be a plain day. On any other reading the attempt is not kept, and the step
  // passes.
  if (!day || !*day || (*day)->has_time() || (*day)->time_if_today) return WordStep::Pass;
  attempt.keep();
  ++context.operation_count;
  // For "17:00 friday" this puts second 61200 of the day on Friday's date.
  return Date{time_of_day_on_date(false, time->time_of_day->seconds_after_midnight(), **day)};
}

/// In this order; the first step that does not pass decides.
constexpr struct {
  // Guards the std::get calls in the steps, which would throw on a value of another kind.
  KindSet kinds;
  WordOutcome (*apply)(ParserContext&, const CalcValue& left, BindingPower min_power);
} kSteps[] = {
    {KindSet::of<Color>(), set_color_opacity},
    {KindSet::of<TextUnitQuantity>(), add_adjacent_money},
    {KindSet::of<Quantity, TextUnitQuantity>(), convert_to_adjacent_currency},
    {KindSet::of<Date>(), place_in_utc_offset},
    {KindSet::of<Date>(), put_time_on_date},
    {KindSet::of<Date, Timespan>(), put_time_on_following_day},
};

}  // namespace

// "10 USD EUR" shows the path: the colour step is skipped by kind, the adding step finds no second
// amount and passes, and the conversion step decides. A step that passes must leave the position
// where it was, since the next one reads from the same token.
WordOutcome apply_adjacent_operand(ParserContext& context, const CalcValue& left,
                                   BindingPower min_power) {
  for (const auto& step : kSteps) {
    if (!step.kinds.contains(left)) continue;
    WordOutcome outcome = step.apply(context, left, min_power);
    if (!passes(outcome)) return outcome;
  }
  return WordStep::Pass;
}

}  // namespace calculator
