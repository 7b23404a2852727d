// Units as targets of a conversion: work days, rates, products of units. The last of them is a
// name.
#include "parser/conversions/target.h"
#include "parser/dates/counting_unit.h"
#include "units/unit_factors.h"
#include "units/unit_literal.h"
#include "units/unit_products.h"

namespace calculator {
namespace {

/// "40 hours to workdays". Of a time below a day, only the hours that are worked count.
Reading<CalcValue> to_work_days(ParserContext& context, const Target& target) {
  const int words = count_workday_words(context.token_source_text(), context.token_source_text(1));
  if (words == 0) return not_mine;
  context.position += static_cast<std::uint32_t>(words);
  const std::optional<Decimal> seconds = TRY(value_to_decimal(target.value));
  if (!seconds) return error_unrecognized("work days");
  const auto* quantity = std::get_if<Quantity>(&target.value);
  // For a quantity the size of its unit decides, not the amount: 48 hours are measured by one hour
  // and count as worked hours, 2 days are measured by a day. Values of other kinds are measured by
  // their whole length.
  const Decimal& measure = quantity != nullptr ? unit_at(quantity->unit.row).base_value : *seconds;
  // With 8 working hours a day, 40 hours are 144000 / 28800 = 5 work days. From a day upwards the
  // divisor is the length of the "weekdays" unit.
  const Decimal day = measure < unit_at("days"_unit).base_value
                          ? TRY(checked_multiply(context.config().work_hours_per_day, 3600))
                          : unit_at("weekdays"_unit).base_value;
  const Quantity days{TRY(checked_divide(*seconds, day)), {"weekdays"_unit}};
  note_conversion(context, target.value, days);
  return days;
}

/// "100 F in C".
Reading<CalcValue> to_temperature(ParserContext& context, const Target& target) {
  const std::optional<UnitRow> unit = unit_from_word_token(context);
  if (!unit) return not_mine;
  ++context.position;
  // An error from the conversion ends the search in `convert_to_target`; `not_mine` is what lets
  // the next reading try.
  return target.convert_and_note(context, *unit);
}

/// "20 km/L to l/100 km", "8 Mbps in MB/s".
Reading<CalcValue> to_rate_unit(ParserContext& context, const Target& target) {
  const std::optional<UnitRow> unit = parse_unit_per_unit(context);
  if (!unit) return not_mine;
  const auto parts = split_per_unit(*unit);
  // Just data transfer units that can be split become a `UnitRate` of their two parts. Other units
  // stay whole and have the conversion noted.
  if (unit_at(*unit).type != UnitType::DataTransfer || !parts) {
    return target.convert_and_note(context, *unit);
  }
  const CalcValue converted = TRY(target.convert(context, *unit));
  return UnitRate{value_magnitude(converted), {parts->numerator}, {parts->denominator}};
}

/// "10 km/h to min per km", and back from a pace.
Reading<CalcValue> to_pace(const CalcValue& value, UnitQuotient wanted) {
  if (const auto* pace = std::get_if<Pace>(&value)) {
    // A `Pace` holds seconds per length, so it is converted from that quotient to the wanted one.
    const UnitQuotient seconds_per_length{"seconds"_unit, pace->per.row};
    return UnitRate{TRY(convert_rate_units(pace->seconds, seconds_per_length, wanted)),
                    {wanted.numerator},
                    {wanted.denominator}};
  }
  const Result<BaseAmount> speed = base_amount(value);
  // What is no speed is left to the later readings, which parse the same pair again.
  if (!speed || speed->dimension != unit_type_dimension(UnitType::Speed)) return not_mine;
  const Decimal& length = unit_at(wanted.denominator).base_value;
  // Length over speed gives seconds: with a base of metres, 10 km/h is about 2.78 m/s, and 1000 m
  // take 360 s. The numerator of `wanted` is not used, as a `Pace` counts in seconds.
  return Pace{TRY(checked_divide(length, speed->value)), {wanted.denominator}};
}

/// "300 ppi to pixels per cm".
Reading<CalcValue> to_pixels_per_length(const CalcValue& value, UnitQuotient wanted) {
  const auto* density = std::get_if<Quantity>(&value);
  if (density == nullptr || unit_at(density->unit.row).type != UnitType::ScreenDensity ||
      !is_screen_density(wanted)) {
    return not_mine;
  }
  return expand_rate_unit(value, wanted.denominator);
}

/// Pairs that mean something else than a quotient of the value's dimension.
Reading<CalcValue> to_pace_or_density(ParserContext& context, const Target& target) {
  Attempt attempt(context);
  const std::optional<UnitQuotient> pair = parse_unit_pair(context);
  // Both meanings need a length below the line: "min per km" for a pace, "pixels per cm" for a
  // density.
  if (!pair || unit_at(pair->denominator).type != UnitType::Length) return not_mine;
  const bool pace = unit_at(pair->numerator).type == UnitType::Duration;
  auto converted =
      TRY(pace ? to_pace(target.value, *pair) : to_pixels_per_length(target.value, *pair));
  // Kept just on success, because `to_product` and `to_unit_pair` have to find the same words
  // unread.
  if (converted) attempt.keep();
  return converted;
}

// Products of units
// -----------------

/// "miles per hour" is a name, and no product.
bool name_with_per_follows(const ParserContext& context) {
  // A name with "per" inside has a word on either side of it, so shorter names need no look.
  constexpr std::uint32_t kFewestWords = 3;
  const auto name = longest_unit_name_at(context, kFewestWords, max_unit_name_words());
  if (!name) return false;
  for (std::uint32_t offset = 0; offset < name->words; ++offset) {
    if (context.peek_word_is(offset, "per")) return true;
  }
  return false;
}

/// "m", "m²", "s^-1".
std::optional<UnitFactor> parse_unit_factor(ParserContext& context) {
  if (const auto factor = superscript_unit_at(context)) {
    ++context.position;
    return factor;
  }
  // Names of up to three words can be factors, and the longest one is taken.
  const std::optional<UnitName> name = longest_unit_name_at(context, 1, 3);
  if (!name) return std::nullopt;
  context.position += name->words;
  if (!context.peek_is(Symbol::Power)) return UnitFactor{{name->unit}, 1};
  const std::optional<std::int8_t> exponent = parse_unit_exponent(context);
  // A power sign without a readable exponent voids the whole factor instead of counting as
  // exponent 1.
  return exponent ? std::optional(UnitFactor{{name->unit}, *exponent}) : std::nullopt;
}

/// Factors joined by "*", "/" and "per". Nothing when an exponent grows too large.
std::optional<UnitFactors> parse_unit_factors(ParserContext& context) {
  // Starts out empty rather than absent: if no unit stands here, the caller gets an empty list,
  // which it has to check for.
  std::optional<UnitFactors> factors = UnitFactors();
  std::optional<UnitFactor> factor = parse_unit_factor(context);
  int sign = 1;
  while (factor) {
    factors = unit_factors_pow_merge(*std::move(factors), {*factor}, sign);
    if (!factors) return std::nullopt;
    // Covers the joiner and the factor behind it. If no unit follows, the joiner is given back and
    // the factors so far stand.
    Attempt attempt(context);
    const bool product = context.eat(Symbol::Multiply);
    if (!product && !context.eat(Symbol::Slash) && !context.eat_word("per")) break;
    // The sign holds for the next factor alone: in "m/s*kg" the s is divided by and the kg
    // multiplied again.
    sign = product ? 1 : -1;
    factor = parse_unit_factor(context);
    if (factor) attempt.keep();
  }
  return factors;
}

/// "5 acres to m^2". In "5 km to m^2" the power is of what the conversion gives.
Reading<CalcValue> to_power(ParserContext& context, const Target& target,
                            const UnitFactor& factor) {
  // A bare unit is no power and is left for `to_named_target`.
  if (factor.exponent == 1) return not_mine;
  // Raising one of the unit shows whether the power has a unit of its own. If it has, the value
  // converts to that and the conversion is noted; otherwise the target is the compound unit.
  const CalcResult power = apply_binary_operator(BinaryOperator::Power, Quantity{1, factor.unit},
                                                 Number{factor.exponent}, context.config());
  const auto* named = power ? std::get_if<Quantity>(&*power) : nullptr;
  CalcResult converted = named != nullptr ? target.convert_and_note(context, named->unit.row)
                                          : convert_to_compound_unit(target.value, {factor});
  // The error is dropped on purpose: for "5 km to m^2" a later reading can then take "m" as the
  // target and leave the "^2" to be applied to the result.
  if (!converted) return not_mine;
  return *std::move(converted);
}

/// "1 J to N*m", "5 m/s to km per h".
Reading<CalcValue> to_product(ParserContext& context, const Target& target) {
  // A single last token can't hold a product, unless it is a unit with a superscript such as "m²".
  if (context.is_last() && !superscript_unit_at(context)) return not_mine;
  if (name_with_per_follows(context)) return not_mine;
  Attempt attempt(context);
  const std::optional<UnitFactors> factors = parse_unit_factors(context);
  if (!factors || factors->empty()) return not_mine;
  if (factors->size() > 1) {
    // Several factors settle the meaning, so a conversion that fails from here on is an error and
    // not `not_mine`.
    attempt.keep();
    return convert_to_compound_unit(target.value, *factors);
  }
  auto converted = TRY(to_power(context, target, factors->front()));
  if (converted) attempt.keep();
  return converted;
}

/// "60 mph to m per s", "100 km/h to miles per hour".
Reading<CalcValue> to_unit_pair(ParserContext& context, const Target& target) {
  Attempt attempt(context);
  const std::optional<UnitQuotient> pair = parse_unit_pair(context);
  if (!pair) return not_mine;
  const auto& [numerator, denominator] = *pair;
  // A starting value that the branches below replace, unless they return first.
  Result<Decimal> value = error_incompatible_units();
  if (const auto* quantity = std::get_if<Quantity>(&target.value)) {
    value =
        convert_by_dimension_quotient(quantity->value, quantity->unit.row, numerator, denominator);
    // A quantity of another dimension leaves the words to `to_named_target`.
    if (!value) return not_mine;
  } else if (const auto* rate = std::get_if<UnitRate>(&target.value); rate && rate->value) {
    // Unlike for a quantity, a failure here is kept in `value` and comes out as an error at the
    // end.
    value = convert_rate_units(*rate->value, {rate->numerator.row, rate->denominator.row},
                               {numerator, denominator});
  } else {
    return not_mine;
  }
  attempt.keep();
  return UnitRate{TRY(std::move(value)), {numerator}, {denominator}};
}

/// The first that knows the words decides.
constexpr Reading<CalcValue> (*kTargets[])(ParserContext&, const Target&) = {
    to_work_days, to_temperature, to_rate_unit,    to_pace_or_density,
    to_product,   to_unit_pair,   to_named_target,
};

}  // namespace

CalcResult convert_to_target(ParserContext& context, const CalcValue& value,
                             std::string_view word) {
  const Target target{value, word};
  // Cleared before the readings run, as `to_two_units` writes these notes anew and an old pair
  // would otherwise stay with the new result.
  if (context.notes().output_unit || context.notes().output_unit_pair) {  // of an earlier target
    context.edit_notes().output_unit.reset();
    context.edit_notes().output_unit_pair.reset();
  }
  // `to_named_target` has to come last: it would be content with the "m" of "m/s" and leave the
  // rest unread.
  for (const auto reading : kTargets) {
    if (auto converted = TRY(reading(context, target))) return *std::move(converted);
  }
  return error_unrecognized(word.empty() ? "unit" : word);
}

CalcResult Target::convert(const ParserContext& context, UnitRow unit) const {
  const ConversionSettings settings = context.config().conversion_settings();
  const auto& written = context.notes().compound_unit;
  const Timespan* span = plain_timespan(value);
  // The note on work days applies just while its seconds equal those of the value. After further
  // arithmetic they differ, and the plain conversion is used.
  if (!span || !written || written->seconds != span->seconds || written->work_days.is_zero()) {
    return convert_to_unit(value, {unit}, settings);
  }
  // "3 workdays 2 hours in hours": there a working day has only the hours that are worked.
  const Quantity days{written->work_days, {"weekdays"_unit}};
  // The work days at their length as a unit, taken off the span to leave the other part. With 8
  // working hours a day, "3 workdays 2 hours" splits into 3 days, which become 24 hours, and a
  // rest of 2: 26 in all.
  const Decimal elapsed = TRY(convert_between_units(days.value, days.unit.row, "seconds"_unit));
  const Timespan others{TRY(checked_subtract(span->seconds, elapsed))};
  return apply_binary_operator(BinaryOperator::Add, TRY(convert_to_unit(days, {unit}, settings)),
                               TRY(convert_to_unit(others, {unit}, settings)), context.config());
}

CalcResult Target::convert_and_note(ParserContext& context, UnitRow unit) const {
  // A failed conversion returns here and leaves no note behind.
  CalcValue converted = TRY(convert(context, unit));
  note_conversion(context, value, converted);
  return converted;
}

}  // namespace calculator
