// What a value is rounded to: "nearest third", "nearest 8th", "nearest 0.25", "nearest hundred".
#include <algorithm>

#include "parser/parser.h"

namespace calculator {
namespace {

// Plain decimal steps: their targets carry no denominator, so `round_to_target` rounds by the step
// itself.
struct StepWord {
  std::string_view word;
  Decimal step;
};
constexpr StepWord kSteps[] = {
    {"tenth", 0.1_dec}, {"hundredth", 0.01_dec}, {"thousandth", 0.001_dec}, {"ten", 10},
    {"hundred", 100},   {"thousand", 1'000},     {"million", 1'000'000},
};

/// Steps that the result shows as fractions.
struct FractionWord {
  std::string_view word;
  std::int64_t denominator;
};
constexpr FractionWord kFractions[] = {
    {"half", 2}, {"third", 3}, {"quarter", 4}, {"fifth", 5}, {"eighth", 8}, {"sixteenth", 16},
};

Result<RoundingTarget> unit_fraction(const Decimal& denominator) {
  // Empty when the denominator has no 64-bit integer form, which is reported as an error. For 8
  // the target has a step of 0.125 and a denominator of 8.
  const auto whole = denominator.to_int64();
  if (!whole) return error_unrecognized("nearest");
  return RoundingTarget{TRY(checked_divide(1, *whole)), *whole};
}

/// The "th" of "8th".
bool eat_ordinal_ending(ParserContext& context) {
  // The ending must be glued to the number: "8th" is an eighth, "8 th" is not.
  return context.peek() != nullptr && context.peek()->glued &&
         context.eat_any_word({"ths", "st", "nd", "rd", "th"});
}

}  // namespace

Result<RoundingTarget> parse_rounding_target(ParserContext& context) {
  if (const auto* number = context.peek_as<token::Number>()) {
    // Looked up before `parse_unit_fraction` moves the position: in "1/16" the 16 is two tokens
    // behind the 1.
    const auto* denominator = context.peek_as<token::Number>(2);
    if (const auto fraction = TRY(parse_unit_fraction(context, 0))) {  // "1/16"
      // A whole part of one, such as 1/16, keeps its denominator. "3/4" becomes a plain step of
      // 0.75 without one.
      const bool unit = number->value == 1 && denominator->value.is_integer();
      if (!unit) return RoundingTarget{*fraction, std::nullopt};
      return unit_fraction(denominator->value);
    }
    ++context.position;
    // "nearest 5" rounds in steps of 5, "nearest 5th" in steps of 1/5.
    if (!eat_ordinal_ending(context)) return RoundingTarget{number->value, std::nullopt};
    return unit_fraction(number->value);
  }
  const std::string_view word = context.token_source_text();
  const auto* fraction = std::ranges::find(kFractions, word, &FractionWord::word);
  if (fraction != std::end(kFractions)) {
    ++context.position;
    return unit_fraction(fraction->denominator);
  }
  const auto* step = std::ranges::find(kSteps, word, &StepWord::word);
  if (step == std::end(kSteps)) return error_unrecognized("nearest");
  ++context.position;
  return RoundingTarget{step->step, std::nullopt};
}

CalcResult round_to_target(const CalcValue& value, const RoundingTarget& target,
                           RoundingMode mode) {
  if (!target.denominator) return round_value(value, target.step, mode);
  // Counted in whole parts, because three steps of 0.333… stay below 1.
  const Decimal denominator = *target.denominator;
  // 0.7 to the nearest third: 0.7 * 3 = 2.1 parts, rounded to 2, and 2 / 3 is about 0.667.
  const Decimal parts = TRY(checked_multiply(TRY(magnitude_for(value, "round")), denominator));
  const CalcValue rounded = TRY(round_value(value_with_magnitude(value, parts), 1, mode));
  const Decimal magnitude = TRY(checked_divide(*value_magnitude(rounded), denominator));
  // A plain number takes the denominator along in a `MarkedNumber`. Other values keep their kind
  // through `value_with_magnitude`, and the denominator is dropped.
  if (std::holds_alternative<Number>(value)) return MarkedNumber{magnitude, *target.denominator};
  return value_with_magnitude(value, magnitude);
}

Reading<std::uint32_t> parse_decimal_places(ParserContext& context, std::string_view purpose,
                                            bool alone) {
  const auto* number = context.peek_as<token::Number>();
  if (number == nullptr) return not_mine;
  // Passed on trial, to see whether "digits", "dp" or the like follows. A bare number counts when
  // `alone` is set; otherwise the position is put back below.
  ++context.position;
  if (context.eat_any_word({"dp", "digit", "digits", "decimal", "decimals"})) {
    if (context.eat_any_word({"point", "points"})) {
      // The position is already behind "point", so the word is one token back.
      context.annotate_token(context.position - 1, "wordComment");
    } else {
      context.eat_any_word({"place", "places"});
    }
  } else if (!alone) {
    --context.position;
    return not_mine;
  }
  const std::optional<std::int64_t> places = number->value.to_int64();
  // Negative counts and those beyond 32 bits are errors, while a large count within range is cut
  // to `kMaxScale`.
  if (!places || !std::in_range<std::uint32_t>(*places)) return error_unrecognized(purpose);
  return static_cast<std::uint32_t>(std::min<std::int64_t>(*places, Decimal::kMaxScale));
}

RoundingMode rounding_mode_of_word(RoundingMode current, std::string_view word) {
  // A mode that is already up or down stays; "next" and "last" decide just in place of `Nearest`.
  if (current != RoundingMode::Nearest) return current;
  if (word == "next") return RoundingMode::Up;
  if (word == "last") return RoundingMode::Down;
  return current;
}

}  // namespace calculator
