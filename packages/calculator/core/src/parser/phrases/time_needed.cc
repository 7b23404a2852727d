// How long something takes: "upload 4 GB at 20 Mbps", "time from $1000 to $2000 at 7% per year",
// "time saved for 2 hours at 3x".
#include <cmath>

#include "parser/phrases/finance.h"
#include "parser/phrases/sentence.h"

namespace calculator {
namespace {

// Times at a rate

/// The "per minute" of a rate.
struct RatePeriod {
  // The time in which the rate is applied once, 2 weeks for "every 2 weeks".
  Quantity length;
  bool per = false;  // written with "per"
};

/// The unit of time that is part of the rate's own unit.
std::optional<UnitRef> time_unit_of_rate(const CalcValue& rate) {
  std::optional<UnitRef> unit;
  if (const auto* units = std::get_if<UnitRate>(&rate)) unit = units->denominator;
  if (const auto* money = std::get_if<TextUnitRate>(&rate)) unit = money->per;
  if (const auto* product = std::get_if<CompoundQuantity>(&rate)) {
    for (const UnitFactor& factor : product->factors) {
      const bool time = unit_at(factor.unit.row).type == UnitType::Duration;
      // Only a plain "per time" counts. The second in metres per second squared has the exponent
      // -2 and is passed over.
      if (time && factor.exponent == -1) return factor.unit;
    }
  }
  // A rate per something else, such as a price per kilogram, has no period.
  if (!unit || unit_at(unit->row).type != UnitType::Duration) return std::nullopt;
  return unit;
}

/// "per month", "every 2 weeks", or nothing where the rate has its period: "$50 / month".
Result<RatePeriod> parse_rate_period(ParserContext& context, const CalcValue& rate) {
  // When no period can be read, the attempt gives "per" or "every" back on return.
  Attempt attempt(context);
  const bool per = context.eat_word("per");
  if (!per) context.eat_word("every");
  // The error of parse_period is dropped on purpose, as the unit of the rate can still supply the
  // period.
  if (const Result<Quantity> period = parse_period(context)) {
    return attempt.keep(RatePeriod{*period, per});
  }
  const std::optional<UnitRef> unit = time_unit_of_rate(rate);
  if (!unit) return error_unrecognized("period");
  // A rate such as "$50 / month" has a period of one of its own units.
  return RatePeriod{{1, *unit}, per};
}

/// From one amount to another: both, and the rate, may be in different units.
struct Growth {
  // These are references, so a Growth is built in the argument list of the call, where even a
  // temporary Number{0} lives until the call returns.
  const CalcValue& start;
  const CalcValue& target;
  const CalcValue& rate;
  const Quantity& period;
};

CalcResult time_at_linear_rate(const Growth& growth, const CalculatorConfig& config) {
  constexpr std::string_view kTime = "time";
  // The results of these two calls aren't used. They make a start or rate without a magnitude fail
  // with an error that names the time.
  TRY(magnitude_for(growth.start, kTime));
  TRY(magnitude_for(growth.rate, kTime));
  const Decimal target = TRY(magnitude_for(growth.target, kTime));
  // Start and rate are both measured in the unit of the target, so that they can be subtracted and
  // divided.
  const Decimal start = TRY(comparable_magnitude(growth.target, growth.start, config));
  const Decimal step = TRY(comparable_magnitude(growth.target, growth.rate, config));
  // From 0 to 100 at 5 per minute takes 20 steps. Times a period of 1 minute that is 20 minutes,
  // returned as 1200 seconds.
  const Decimal steps = TRY(checked_divide(TRY(checked_subtract(target, start)), step));
  const Quantity time{TRY(checked_multiply(steps, growth.period.value)), growth.period.unit};
  const std::optional<Decimal> seconds = TRY(value_to_decimal(time));
  if (!seconds) return error_unrecognized(kTime);
  return Timespan{*seconds};
}

/// With compound interest. Whether the amount grows or shrinks is told by the amounts, not by the
/// sign of the rate.
CalcResult time_at_percentage_rate(const Growth& growth, const CalculatorConfig& config) {
  constexpr std::string_view kGrowth = "growth";
  TRY(magnitude_for(growth.target, kGrowth));
  const Decimal start = TRY(magnitude_for(growth.start, kGrowth));
  // Here the start sets the unit, and the target is brought to it.
  const Decimal target = TRY(comparable_magnitude(growth.start, growth.target, config));
  const Decimal written = TRY(expect_kind<Percentage>(growth.rate, kGrowth)).value;
  // The logarithm of the ratio needs two positive amounts. A percentage is stored as a fraction,
  // so -1 is -100%, after which nothing would be left to shrink.
  if (!start.is_positive() || !target.is_positive() || written <= -1) {
    return error_unrecognized(kGrowth);
  }
  const double size = std::abs(written.to_double());
  // From $2000 to $1000 at 7% is read as a loss of 7% per period, even though no minus was typed.
  const double rate = target >= start ? size : -size;
  // A rate of 0 would divide by log(1), which is 0. One of -1 or below has no logarithm; it arises
  // when the amount shrinks and 100% or more was written.
  if (rate == 0 || rate <= -1) return error_unrecognized(kGrowth);
  const double ratio = TRY(checked_divide(target, start)).to_double();
  // From $1000 to $2000 at 7% this is ln 2 / ln 1.07, about 10.24 periods.
  const Decimal periods = TRY(decimal_from_f64(std::log(ratio) / std::log(1 + rate)));
  // Stays in the unit of the period, 10.24 years, while the linear case returns seconds.
  return Quantity{TRY(checked_multiply(periods, growth.period.value)), growth.period.unit};
}

/// "@" and "at" show what they stand for.
void annotate_at(ParserContext& context, std::uint32_t token, std::string_view operation) {
  context.annotate_token(token, "operator", operation);
}

/// "$1000 to $2000 at 7% growth per year".
CalcResult parse_time_between(ParserContext& context) {
  constexpr std::string_view kTimeFrom = "time from";
  ++context.operation_count;
  const CalcValue start = TRY(parse_expression_bp(context, kPhraseOperand));
  TRY(expect_word(context, {"to"}, kTimeFrom));
  const CalcValue target = TRY(parse_expression_bp(context, kPhraseOperand));
  // The place of the "@" is kept, as only the period read further on tells whether it stands for a
  // multiplication.
  const std::uint32_t at_token = context.position;
  TRY(expect_at_sign(context, kTimeFrom));
  CalcValue rate = TRY(parse_expression_bp(context, kRateOperand));
  if (context.eat_word("decay")) {
    if (std::holds_alternative<Number>(rate) || std::holds_alternative<Percentage>(rate)) {
      // Turns the rate negative whichever sign was typed. From 100 to 50 at 5 decay per minute the
      // linear case then has -50 / -5, which is 10 minutes. Rates of other kinds stay as they are.
      rate = value_with_magnitude(rate, -value_magnitude(rate)->abs());
    }
  } else {
    // "growth" may be written but changes nothing.
    context.eat_word("growth");
  }
  const RatePeriod period = TRY(parse_rate_period(context, rate));
  if (period.per) annotate_at(context, at_token, "multiplicationOperator");
  // A percentage compounds; any other rate is added once per period.
  const auto time =
      std::holds_alternative<Percentage>(rate) ? time_at_percentage_rate : time_at_linear_rate;
  // The period is passed as a quantity, so "every 2 weeks" makes the result count in steps of two
  // weeks.
  return time({start, target, rate, period.length}, context.config());
}

RuleOutcome time_from(ParserContext& context) { return parse_time_between(context); }

/// "time to 100 at 5 per minute".
RuleOutcome time_to_target(ParserContext& context) {
  ++context.operation_count;
  const CalcValue target = TRY(parse_expression_bp(context, kPhraseOperand));
  TRY(expect_at_sign(context, "time to"));
  const CalcValue rate = TRY(parse_expression_bp(context, kRateOperand));
  const RatePeriod period = TRY(parse_rate_period(context, rate));
  // Counts up from zero, and the result is in seconds.
  return time_at_linear_rate({Number{0}, target, rate, period.length}, context.config());
}

// Transfers

bool is_transfer(const Quantity& size, const Quantity& rate) {
  // The order matters: the size comes first and the rate second.
  return unit_at(size.unit.row).type == UnitType::DataStorage &&
         unit_at(rate.unit.row).type == UnitType::DataTransfer;
}

Result<Decimal> in_base_units(const Quantity& quantity) {
  // Puts amounts of different prefixes on one scale, so that GB can be divided by MBps.
  return checked_multiply(quantity.value, unit_at(quantity.unit.row).base_value);
}

/// "time to upload 1 GB at 3 MBps", in whole seconds.
RuleOutcome time_to_transfer(ParserContext& context) {
  constexpr std::string_view kTimeTo = "time to";
  ++context.operation_count;
  const Quantity size =
      TRY(expect_kind<Quantity>(TRY(parse_expression_bp(context, kPhraseOperand)), kTimeTo));
  TRY(expect_at_sign(context, kTimeTo));
  const Quantity rate =
      TRY(expect_kind<Quantity>(TRY(parse_expression_bp(context, kPhraseOperand)), kTimeTo));
  if (!is_transfer(size, rate)) return error_unrecognized(kTimeTo);
  // The base units of the two kinds have to match, the one being the other per second, for the
  // quotient to be seconds. 1 GB at 3 MBps gives 333.33, rounded to 333 below.
  const Decimal seconds = TRY(checked_divide(TRY(in_base_units(size)), TRY(in_base_units(rate))));
  return Timespan{.seconds = seconds.round(0, Rounding::HalfAwayFromZero), .clock = true};
}

/// "upload 4 GB at 20 Mbps", "download 1 GB at 10 MB per second".
RuleOutcome transfer(ParserContext& context) {
  ++context.operation_count;
  const CalcValue size = TRY(parse_expression_bp(context, kPhraseOperand));
  const std::uint32_t at_token = context.position;
  TRY(expect_at_sign(context, "transfer time"));
  const CalcValue rate = TRY(parse_expression_bp(context, kRateOperand));
  // Tried first for a rate with a unit of data transfer, such as Mbps. "10 MB per second" comes
  // back as not_mine, because 10 MB is a size and the period still has to be read.
  if (auto time = TRY(transfer_time_from_size_and_rate(context, size, rate, at_token))) {
    return *std::move(time);
  }
  const RatePeriod period = TRY(parse_rate_period(context, rate));
  if (period.per) annotate_at(context, at_token, "multiplicationOperator");
  // For 1 GB at 10 MB per second this is 1000 / 10 steps of one second, so 100 seconds.
  return time_at_linear_rate({Number{0}, size, rate, period.length}, context.config());
}

// Time saved

/// "2 hours at 3x": what remains of them.
RuleOutcome time_saved(ParserContext& context) {
  constexpr std::string_view kTimeSaved = "time saved";
  // "for", "at" and "@" are all optional before the duration.
  if (!context.eat_word("for")) eat_at_sign(context);
  ++context.operation_count;
  const CalcValue duration = TRY(parse_expression_bp(context, kRateOperand));
  // The sign is tried before "to", and one of the two is enough.
  const bool at = eat_at_sign(context);
  if (!context.eat_word("to") && !at) return error_unrecognized(kTimeSaved);
  const CalcValue factor = TRY(parse_expression_bp(context, kPhraseOperand));
  if (!std::holds_alternative<Number>(factor) && !std::holds_alternative<Multiplier>(factor)) {
    return error_unrecognized(kTimeSaved);
  }
  // Can be dereferenced because the check above lets only numbers and multipliers through.
  const Decimal speed = *value_magnitude(factor);
  if (speed.is_zero()) return error_division_by_zero();
  const std::optional<Decimal> seconds = TRY(value_to_decimal(duration));
  if (!seconds) return error_unrecognized(kTimeSaved);
  const Decimal left = TRY(checked_divide(*seconds, speed));
  // 2 hours are 7200 seconds. At 3x they take 2400, so the result is the 4800 that are saved, 1
  // hour and 20 minutes.
  return Timespan{TRY(checked_subtract(*seconds, left))};
}

// The longer openings have to stand before "time to". Otherwise that row would match first, read
// "upload" as the start of its target, and an error there would end the search. Words are compared
// whole, so "send" and "sending" need a row each.
constexpr Sentence kSentences[] = {
    {"time saved", time_saved},
    {"time from", time_from},
    {"time to copy", time_to_transfer},
    {"time to download", time_to_transfer},
    {"time to send", time_to_transfer},
    {"time to transfer", time_to_transfer},
    {"time to upload", time_to_transfer},
    {"time to", time_to_target},
    {"send", transfer},
    {"sending", transfer},
    {"upload", transfer},
    {"uploading", transfer},
    {"download", transfer},
    {"downloading", transfer},
    {"transfer", transfer},
    {"transfering", transfer},
};

/// "years from 100 to 200 at 7% per year".
Reading<CalcValue> units_from(ParserContext& context) {
  if (!context.peek_word_is(1, "from")) return not_mine;
  const std::optional<UnitRow> unit = context.unit_word_at(1);
  if (!unit || unit_at(*unit).type != UnitType::Duration) return not_mine;
  // Steps over the unit and "from", which is where parse_time_between starts for "time from" too.
  context.position += 2;
  return convert_to_unit(TRY(parse_time_between(context)), {*unit},
                         context.config().conversion_settings());
}

}  // namespace

// Reads no tokens; the caller has parsed both values and tells where the "@" stood. With not_mine
// nothing has been annotated, so the caller can go on with another reading.
Reading<CalcValue> transfer_time_from_size_and_rate(ParserContext& context, const CalcValue& size,
                                                    const CalcValue& rate, std::uint32_t at_token) {
  const auto* data = std::get_if<Quantity>(&size);
  const auto* speed = std::get_if<Quantity>(&rate);
  if (data == nullptr || speed == nullptr || !is_transfer(*data, *speed)) return not_mine;
  const CalcValue time =
      TRY(apply_binary_operator(BinaryOperator::Divide, size, rate, context.config()));
  // The quotient may come in any unit of time, so it is brought to seconds. They aren't rounded
  // here, unlike in time_to_transfer.
  const std::optional<Decimal> seconds = TRY(value_to_decimal(time));
  if (!seconds) return error_unrecognized("transfer time");
  annotate_at(context, at_token, "divisionOperator");
  return Timespan{.seconds = *seconds, .clock = true};
}

// The openings go first. "years from ..." begins with a unit instead of a fixed word, so it can't
// be a row of the table.
RuleOutcome rule_time_needed(ParserContext& context, LookAhead words) {
  if (auto outcome = TRY(read_sentence(kSentences, context, words))) return outcome;
  return units_from(context);
}

}  // namespace calculator
