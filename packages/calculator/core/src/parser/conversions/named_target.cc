// Targets with a name: "miles", "EUR", "euro cents", and what may be said with one: "EUR at 0.9
// EUR/USD", "px at 300 dpi", "feet and inches".
#include <algorithm>

#include "parser/conversions/target.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

// An hour of 3600 seconds spread over 15 degrees, so a time in seconds divided by this gives
// degrees: 1 h 30 min is 5400 s, and 5400 / 240 = 22.5.
constexpr Decimal kSecondsPerDegree = 240;  // the earth turns 15 degrees an hour

// Currencies
// ----------

std::optional<std::string> currency_word_at(const ParserContext& context, std::uint32_t offset) {
  const auto* word = context.peek_as<token::Word>(offset);
  if (word == nullptr) return std::nullopt;
  return currency_named(context, word->text);
}

/// "100 USD to EUR at 0.9 EUR/USD", from behind the target: with the rate that the line gives.
Reading<CalcValue> at_given_rate(ParserContext& context, const CalcValue& value,
                                 std::string_view code) {
  // Offsets count from the at sign at 0: the rate at 1, the currency it counts at 2, a slash at 3
  // and the second currency at 4. They are peeked, so `not_mine` leaves the position where it was.
  const auto* rate = context.peek_as<token::Number>(1);
  const std::optional<std::string> counted = currency_word_at(context, 2);
  if (!context.peek_at_sign() || rate == nullptr || !counted) return not_mine;
  std::optional<std::string> per;
  // The second currency is optional, as in "at 0.9 EUR", but a slash demands one.
  if (context.peek_is(Symbol::Slash, 3)) {
    per = currency_word_at(context, 4);
    if (!per) return error_unrecognized("rate");
  }
  context.position += per ? 5 : 3;
  const std::optional<Decimal> amount = value_magnitude(value);
  if (!amount) return error_unrecognized("at");
  const auto* money = std::get_if<TextUnitQuantity>(&value);
  // False for a plain number, which has no currency. Such a value can therefore use "at 0.9 EUR"
  // but no rate that names two currencies.
  const auto is_source = [&](const std::string& currency) {
    return money != nullptr && money->unit == currency;
  };
  // The rate counts the target currency, so it multiplies: 100 USD at 0.9 EUR/USD is 90 EUR.
  // Without a second currency the value's own is not compared.
  if (code == *counted && (!per || is_source(*per))) {
    return TextUnitQuantity{TRY(checked_multiply(*amount, rate->value)), std::string(code)};
  }
  // The rate counts the currency of the value, so it divides: 100 USD to EUR at 1.25 USD/EUR is 80
  // EUR.
  if (per && code == *per && is_source(*counted)) {
    return TextUnitQuantity{TRY(checked_divide(*amount, rate->value)), std::string(code)};
  }
  // The rate's tokens are consumed by now. `not_mine` would send `to_currency` on to the
  // configured rates and ignore what the line says.
  return error_unrecognized("rate");
}

CalcResult to_currency(ParserContext& context, const Target& target, std::string_view code) {
  // A rate in the line goes before the configured ones. An error in it ends the conversion, and
  // `not_mine` goes on below.
  if (auto converted = TRY(at_given_rate(context, target.value, code)))
    return *std::move(converted);
  return convert_value_to_currency(context, target.value, code);
}

// Units: what the words after the name say
// ----------------------------------------

/// The hour angle of a time that was typed in parts: "1 h 30 min to degrees".
Reading<CalcValue> to_hour_angle(ParserContext& context, const Target& target, UnitRow unit) {
  if (unit != "degrees"_unit || !context.unit_word_seen) return not_mine;
  const std::optional<Decimal> seconds = TRY(value_to_decimal(target.value));
  if (!seconds) return not_mine;
  return Quantity{TRY(checked_divide(*seconds, kSecondsPerDegree)), {unit}};
}

/// "15 degrees to hours".
Reading<CalcValue> to_hours_of_angle(ParserContext& context, const Target& target, UnitRow unit) {
  const auto* angle = std::get_if<Quantity>(&target.value);
  if (unit != "hours"_unit || angle == nullptr ||
      unit_at(angle->unit.row).type != UnitType::Angle) {
    return not_mine;
  }
  // The zero amount just carries the unit into the note; the result comes from `to_hms`.
  note_conversion(context, target.value, Quantity{0, {unit}});
  return to_hms(context, target.value);
}

/// "5 cm to px at 300 dpi".
Reading<CalcValue> to_screen_length(ParserContext& context, const Target& target, UnitRow unit) {
  // Seen from the token behind the unit name: "at" or "with" at 0, the number at 1, "ppi" or "dpi"
  // at 2. The position moves when all three fit.
  const auto* density = context.peek_as<token::Number>(1);
  if ((!context.peek_at_sign() && !context.peek_word_is(0, "with")) || density == nullptr ||
      (!context.peek_word_is(2, "ppi") && !context.peek_word_is(2, "dpi"))) {
    return not_mine;
  }
  context.position += 3;
  return convert_with_pixel_density(target.value, unit, density->value);
}

/// "$100 in pounds": of money, they are British.
Reading<CalcValue> to_pounds_sterling(ParserContext& context, const Target& target, UnitRow unit) {
  if (unit != "pounds"_unit || !std::holds_alternative<TextUnitQuantity>(target.value)) {
    return not_mine;
  }
  // Taking the currency path lets a rate follow here too: "$100 in pounds at 0.8 GBP/USD" is 80
  // GBP.
  return to_currency(context, target, "GBP");
}

/// Units of which the smaller one holds what is left of the larger.
constexpr std::pair<UnitRow, UnitRow> kUnitsWithRest[] = {{"feet"_unit, "inches"_unit},
                                                          {"pounds"_unit, "ounces"_unit}};

/// "100 minutes to hours and minutes", "1.8 m to feet and inches", in either order.
Reading<CalcValue> to_two_units(ParserContext& context, const Target& target, UnitRow unit) {
  if (target.word.empty() || context.at_end()) return not_mine;
  Attempt attempt(context);
  // The token right behind the first unit's name, so `joiner - 1` below is the last token of that
  // name.
  const std::uint32_t joiner = context.position;
  // "in feet in inches" and "in hours as a fraction" convert twice.
  if (is_conversion_word(context.token_source_text()) && !context.is_last() &&
      !operand_ends_before(context, 1)) {
    return not_mine;
  }
  // The joiner may be absent: "feet inches" is read like "feet and inches".
  const bool ampersand = context.eat(Symbol::Ampersand);
  if (!ampersand) context.eat_word("and");
  const std::optional<UnitName> second = longest_unit_name_at(context, 1, max_unit_name_words());
  if (!second) return not_mine;
  // Sorted by size, so that the written order does not matter below: "inches and feet" also gives
  // `large` feet and `small` inches.
  const auto [small, large] = std::minmax(unit, second->unit, [](UnitRow a, UnitRow b) {
    return unit_at(a).base_value < unit_at(b).base_value;
  });
  const bool durations =
      unit_at(small).type == UnitType::Duration && unit_at(large).type == UnitType::Duration;
  // Two durations may be paired freely; other units must stand in the table, which lists the
  // larger one first.
  if (!durations &&
      std::ranges::find(kUnitsWithRest, std::pair(large, small)) == std::end(kUnitsWithRest)) {
    return not_mine;
  }
  attempt.keep();
  context.position += second->words;
  if (ampersand) context.annotate_token(joiner, "wordComment");
  if (!durations) {
    // The result is one amount in the larger unit, and the note names the smaller for the rest:
    // 1.8 m becomes about 5.9 feet, with inches noted.
    context.edit_notes().output_unit = UnitRef{small};
    return target.convert(context, large);
  }
  const auto* first_word = context.tokens()[joiner - 1].as<token::Word>();
  if (first_word->text == "yrs") context.annotate_token(joiner - 1, "wordComment");
  // A `Timespan` holds seconds, so 100 minutes become 6000 and the two units travel in the notes.
  const CalcValue seconds = TRY(target.convert(context, "seconds"_unit));
  // "hours and hours" names one unit twice and leaves no pair to note.
  if (small != large) context.edit_notes().output_unit_pair = UnitPair{{large}, {small}};
  return Timespan{*value_magnitude(seconds)};
}

// Tried in order, and the first answer wins. Money in "pounds" thus becomes sterling before
// `to_two_units` can look for ounces behind it.
constexpr Reading<CalcValue> (*kUnitReadings[])(ParserContext&, const Target&, UnitRow) = {
    to_hour_angle, to_hours_of_angle, to_screen_length, to_pounds_sterling, to_two_units};

CalcResult to_unit(ParserContext& context, const Target& target, UnitRow unit) {
  for (const auto reading : kUnitReadings) {
    if (auto converted = TRY(reading(context, target, unit))) return *std::move(converted);
  }
  // Without a word such as "in" the conversion is made but not noted.
  return target.word.empty() ? target.convert(context, unit)
                             : target.convert_and_note(context, unit);
}

}  // namespace

Reading<CalcValue> to_named_target(ParserContext& context, const Target& target) {
  const std::optional<NamedUnit> name = longest_unit_or_currency_at(context);
  if (!name) return not_mine;
  // Must come before the position moves, since it marks the token that the position is on.
  if (name->words == 1 && std::holds_alternative<MinorCurrencyUnit>(name->unit)) {
    context.annotate_token(context.position, "unit");
  }
  // The readings behind `to_unit` and `to_currency` peek from offset 0, so the name has to be
  // passed first.
  context.position += name->words;
  return std::visit(Overloaded{
                        [&](UnitRow unit) { return to_unit(context, target, unit); },
                        [&](const std::string& code) { return to_currency(context, target, code); },
                        [&](const MinorCurrencyUnit& unit) {
                          return convert_to_minor_currency(context, target.value, unit);
                        },
                    },
                    name->unit);
}

CalcResult convert_value_to_currency(ParserContext& context, const CalcValue& value,
                                     std::string_view code) {
  const CalcValue money = pounds_to_currency(value);
  CalcValue converted = TRY(convert_to_currency(money, code, context.config().currency_rates));
  // A rate of money may be followed by a unit of its own to be counted per. That path returns
  // without a noted conversion.
  if (std::holds_alternative<TextUnitRate>(converted)) {
    if (const auto per = per_unit_suffix(context)) return expand_rate_unit(converted, *per);
  }
  note_conversion(context, money, converted);
  return converted;
}

}  // namespace calculator
