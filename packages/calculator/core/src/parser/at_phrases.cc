// A rate that is applied to a value: "$1000 at 5% for 10 years", "10 s at 24 fps", "60 km at 80
// km/h", and growth: "1000 after 10 years at 5%".
#include <cmath>

#include "parser/phrases/finance.h"
#include "parser/phrases/sentence.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

UnitType type_of(const Quantity& quantity) { return unit_at(quantity.unit.row).type; }

/// The seconds of a duration that is written as a value.
Result<Decimal> growth_seconds(const CalcValue& duration) {
  const auto seconds = TRY(value_to_decimal(duration));
  if (!seconds) return error_unrecognized("growth");
  return *seconds;
}

/// What a rate does to the value before "at".
struct RatedValue {
  // References only: the values belong to apply_at_phrase and outlive each reading that it calls.
  const CalcValue& value;
  const CalcValue& rate;
  std::uint32_t at;  // the token
};

/// "at 5% for 10 years": the balance.
Reading<CalcValue> earn_interest(ParserContext& context, const RatedValue& rated) {
  const auto* rate = std::get_if<Percentage>(&rated.rate);
  // The rate is tested first, so the word is eaten only after a percentage. Without such a word a
  // later reading gets the value.
  if (rate == nullptr || !context.eat_any_word({"after", "over", "for"})) return not_mine;
  const double years = TRY(parse_years(context));
  // The compounding is parsed after the years, in the order of the text.
  return compute_interest(pounds_to_currency(rated.value), {years, rate->value},
                          TRY(parse_compounding(context)), InterestAnswer::Balance);
}

/// "24 fps", "24 frames per second".
std::optional<Decimal> frame_rate(const CalcValue& rate) {
  if (const auto* fps = std::get_if<Quantity>(&rate)) {
    return type_of(*fps) == UnitType::FrameRate ? std::optional(fps->value) : std::nullopt;
  }
  const auto* quotient = std::get_if<UnitRate>(&rate);
  const bool frames = quotient != nullptr && quotient->numerator.row == "frames"_unit &&
                      quotient->denominator.row == "seconds"_unit;
  return frames ? quotient->value : std::nullopt;
}

/// "10 s at 24 fps", "90 frames at 30 fps".
Reading<CalcValue> count_frames(ParserContext& context, const RatedValue& rated) {
  const std::optional<Decimal> rate = frame_rate(rated.rate);
  // A rate of zero or below is turned down, so the rate kept in a Frametime is always positive.
  if (!rate || !rate->is_positive()) return not_mine;
  if (const auto* frames = std::get_if<Quantity>(&rated.value);
      frames != nullptr && type_of(*frames) == UnitType::Frames) {
    context.annotate_token(rated.at, "operator", "divisionOperator");
    // Frames keep their number and take on the rate: 90 frames at 30 fps stand for 3 seconds.
    return Frametime{frames->value, *rate};
  }
  Decimal amount, unit = 1;
  if (const auto* time = std::get_if<Frametime>(&rated.value)) {
    // A Frametime lasts its frames divided by its own rate, so that rate becomes the divisor. 90
    // frames at 30 fps, played at 24 fps, are 90 * 24 / 30 = 72 frames.
    amount = time->frames;
    unit = time->frame_rate;
  } else if (const auto seconds = TRY(value_to_decimal(rated.value))) {
    // Plain seconds keep the divisor 1: 10 s at 24 fps are 240 frames.
    amount = *seconds;
  } else {
    return not_mine;
  }
  const Decimal frames = TRY(checked_divide(TRY(checked_multiply(amount, *rate)), unit));
  context.annotate_token(rated.at, "operator", "multiplicationOperator");
  return Frametime{frames, *rate};
}

/// "8 hours at 25 per hour": a price without a currency.
Reading<CalcValue> apply_plain_price(ParserContext& context, const RatedValue& rated) {
  const auto* price = std::get_if<Number>(&rated.rate);
  // The suffix is looked for only after a plain number.
  const std::optional<UnitRow> unit = price ? per_unit_suffix(context) : std::nullopt;
  if (!unit) return not_mine;
  // The currency is left empty, and only the magnitude of the result is returned: 8 hours at 25
  // per hour are 200.
  const TextUnitRate rate{price->value, {}, {*unit}};
  return Number{*value_magnitude(TRY(evaluate_at_rate(rated.value, rate, context.config())))};
}

/// "2 h at 1.5x".
Reading<CalcValue> speed_up(ParserContext& context, const RatedValue& rated) {
  const auto seconds = TRY(value_to_decimal(rated.value));
  if (!seconds) return not_mine;
  return divide_duration(context, *seconds, rated.rate);
}

Reading<CalcValue> transfer_data(ParserContext& context, const RatedValue& rated) {
  return transfer_time_from_size_and_rate(context, rated.value, rated.rate, rated.at);
}

/// "1 kW at 3000 rpm" is a torque.
Reading<CalcValue> turn_with_power(ParserContext& context, const RatedValue& rated) {
  const auto* power = std::get_if<Quantity>(&rated.value);
  const auto* velocity = std::get_if<Quantity>(&rated.rate);
  if (power == nullptr || velocity == nullptr || type_of(*power) != UnitType::Power ||
      type_of(*velocity) != UnitType::AngularVelocity) {
    return not_mine;
  }
  // Torque is power divided by angular velocity, so both are brought to base units first. 1 kW is
  // 1000 W, 3000 rpm are about 314.16 rad/s, and the quotient is about 3.18 newton metres.
  const Decimal watts = TRY(unit_value_to_base(unit_at(power->unit.row), power->value));
  const Decimal radians = TRY(unit_value_to_base(unit_at(velocity->unit.row), velocity->value));
  const Decimal torque = TRY(checked_divide(watts, radians));
  context.annotate_token(rated.at, "operator", "multiplicationOperator");
  return Quantity{torque, {"newtonMeters"_unit}};
}

/// "60 km at 80 km/h", "3 h at $20/h".
Reading<CalcValue> apply_rate(ParserContext& context, const RatedValue& rated) {
  return evaluate_at_rate(rated.value, rated.rate, context.config());
}

/// The first reading that fits the two values decides; the last one always does.
constexpr Reading<CalcValue> (*kReadings[])(ParserContext&, const RatedValue&) = {
    earn_interest, count_frames,    apply_plain_price, speed_up,
    transfer_data, turn_with_power, apply_rate,
};

}  // namespace

// Starts on the "at" token and remembers it, so that the reading that fits can annotate it as the
// operator it stands for.
CalcResult apply_at_phrase(ParserContext& context, CalcValue left) {
  const std::uint32_t at = context.position++;
  ++context.operation_count;
  context.rate_applied = true;
  const CalcValue rate =
      TRY(with_following_unit(context, left, TRY(parse_expression_bp(context, kRateOperand))));
  for (const auto reading : kReadings) {
    // An error in a reading ends the search. Only not_mine moves on to the next one.
    if (auto value = TRY(reading(context, {left, rate, at}))) return *std::move(value);
  }
  // apply_rate has returned a value or an error by now, so the loop cannot run out.
  std::unreachable();
}

// Starts at the duration, after the amount has been read. Compounds once a period: 1000 after 10
// years at 5% is 1000 * 1.05^10, about 1628.89.
CalcResult parse_growth_phrase(ParserContext& context, CalcValue amount) {
  constexpr std::string_view kPurpose = "growth";
  const CalcValue duration = TRY(parse_expression_bp(context, kPhraseOperand));
  const std::uint32_t at = context.position;
  if (!eat_at_sign(context)) return error_unrecognized(kPurpose);
  const CalcValue rate = TRY(parse_expression_bp(context, kRateOperand));
  const auto* percentage = std::get_if<Percentage>(&rate);
  if (percentage == nullptr) return error_unrecognized(kPurpose);
  context.eat_word("growth");
  // Decay turns the rate negative, so 5% decay multiplies by 0.95 in each period.
  const bool decay = context.eat_word("decay");
  const double change = (decay ? -percentage->value : percentage->value).to_double();

  // Noted before the word is eaten, because only "per" and not "every" changes the annotation of
  // the sign.
  const bool per = context.peek_word_is(0, "per");
  // Without "every" or "per" the rate is for one year.
  CalcValue period = Quantity{1, {"years"_unit}};
  if (context.eat_any_word({"every", "per"})) period = TRY(parse_period(context));
  // Both are in seconds, so 10 years with the default period make 10. The count may be a fraction,
  // which std::pow accepts.
  const Decimal periods =
      TRY(checked_divide(TRY(growth_seconds(duration)), TRY(growth_seconds(period))));
  const double start = TRY(magnitude_for(amount, kPurpose)).to_double();
  const double grown = start * std::pow(1 + change, periods.to_double());
  if (per) context.annotate_token(at, "operator", "multiplicationOperator");
  const Result<Decimal> magnitude = decimal_from_f64(grown);
  // The result takes the kind of the amount, so money stays money.
  if (magnitude) return value_with_magnitude(amount, *magnitude);
  // A finite result that Decimal cannot hold is still given as a Float, but only for a plain
  // number, since a Float has no unit. Other amounts report the error.
  if (std::isfinite(grown) && std::holds_alternative<Number>(amount)) return Float{grown};
  return std::unexpected(magnitude.error());
}

}  // namespace calculator
