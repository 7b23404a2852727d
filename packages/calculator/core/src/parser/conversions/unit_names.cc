// Units as targets name them: "hours", "km / h", "per mile".
#include <algorithm>

#include <fmt/format.h>

#include "parser/parser.h"
#include "text/ascii.h"

namespace calculator {
namespace {

/// The unit that the first words name. A power behind them is part of the name ("meters per
/// second^2", "m s^-2") or belongs to the last unit alone ("miles per hour^2").
std::optional<UnitName> unit_named_by(const ParserContext& context, const WordRun& words,
                                      std::uint32_t count) {
  const std::string_view name = words.first(count);
  // The power is looked for only behind names of several words. A single word before a power falls
  // through to the plain look-up, which leaves the power unread.
  if (count > 1 && context.peek_is(Symbol::Power, count)) {
    const bool negative = context.peek_is(Symbol::Minus, count + 1);
    // Counts the caret, a minus if there is one, and the exponent: "meters per second^2" has 3
    // words and 5 tokens, so its exponent sits at offset 4; "m s^-2" has 2 words and also 5
    // tokens.
    const std::uint32_t tokens = count + (negative ? 3 : 2);
    if (const auto* exponent = context.peek_as<token::Number>(tokens - 1)) {
      const std::string power =
          fmt::format("{}^{}{}", name, negative ? "-" : "", exponent->value.to_string());
      const auto unit = find_unit(power, context.measurement_system());
      if (unit) return UnitName{*unit, tokens};
    }
    // "miles per hour^2" must not match as a speed with a square left over. Giving up here sends
    // the callers' loops on to fewer words, down to "miles".
    if (name.find(" per ") != std::string_view::npos) return std::nullopt;
  }
  const auto unit = find_unit(name, context.measurement_system());
  return unit ? std::optional(UnitName{*unit, count}) : std::nullopt;
}

bool eat_division(ParserContext& context) {
  return context.eat(Symbol::Slash) || context.eat_word("per");
}

/// The rate for one of the unit `to`, where it was for one of `from`.
Result<Decimal> rate_per(const Decimal& rate, UnitRow from, UnitRow to) {
  if (unit_at(from).type != unit_at(to).type) return error_incompatible_units();
  // The new unit's base value goes first, since a rate per longer unit is larger: counted in
  // seconds, 60 per hour becomes 60 * 60 / 3600 = 1 per minute.
  return scale_above_zero(rate, unit_at(to).base_value, unit_at(from).base_value);
}

}  // namespace

// Leaves the position alone; the caller steps over `words` of the result, which includes the
// tokens of a power.
std::optional<UnitName> longest_unit_name_at(const ParserContext& context, std::uint32_t fewest,
                                             std::uint32_t most) {
  const WordRun words = context.unit_words_ahead(most);
  // The count is unsigned, so `count > 0` is what ends the loop when `fewest` is 0; without it the
  // count would wrap round.
  for (std::uint32_t count = words.count(); count >= fewest && count > 0; --count) {
    if (const auto unit = unit_named_by(context, words, count)) return unit;
  }
  return std::nullopt;
}

std::optional<NamedUnit> longest_unit_or_currency_at(const ParserContext& context) {
  const std::string_view first = context.token_source_text();
  const std::uint32_t currency_words = max_currency_name_words(first);
  const bool several_words = context.peek_as<token::Word>(1) != nullptr;
  const WordRun words = context.words_ahead(
      several_words ? std::max({1U, max_unit_name_words(first), currency_words}) : 1);
  for (std::uint32_t count = words.count(); count > 0; --count) {
    const std::string_view text = words.first(count);
    if (count <= currency_words) {
      if (const auto minor = currency_minor_unit_word(text)) return NamedUnit{*minor, count};
    }
    const std::optional<UnitName> unit = unit_named_by(context, words, count);
    // A single word with a small letter that names a unit stays a unit, unless is_converted_som
    // holds. Otherwise a currency of that name wins and the unit is the fallback.
    if (!unit || count > 1 || !has_ascii_small_letter(text) || is_converted_som(context, text)) {
      if (auto code = currency_named(context, text)) {
        return NamedUnit{*std::move(code), count};
      }
    }
    if (unit) return NamedUnit{unit->unit, unit->words};
  }
  return std::nullopt;
}

std::optional<UnitQuotient> parse_unit_pair(ParserContext& context) {
  if (!context.peek_is(Symbol::Slash, 1) && !context.peek_word_is(1, "per")) return std::nullopt;
  Attempt attempt(context);
  // Both halves are read at the current position, one token each: for "km / h" the step of 2
  // passes "km" and the slash, the last step "h". Any return before keep() undoes the steps.
  const std::optional<UnitRow> numerator = context.unit_word_at(1);
  if (!numerator) return std::nullopt;
  context.position += 2;
  const std::optional<UnitRow> denominator = context.unit_word_at(1);
  if (!denominator) return std::nullopt;
  ++context.position;
  attempt.keep();
  return UnitQuotient{*numerator, *denominator};
}

std::optional<UnitRow> per_unit_suffix(ParserContext& context) {
  Attempt attempt(context);
  if (eat_division(context)) {
    const auto name = longest_unit_name_at(context, 1, max_unit_name_words());
    if (!name) return std::nullopt;
    context.position += name->words;
    return attempt.keep(name->unit);
  }
  const std::string_view word = context.token_source_text();
  // Run together, as in "perhour": without its first 3 letters it leaves "hour" to look up. A
  // "per" that stands alone was taken by eat_division.
  if (!word.starts_with("per")) return std::nullopt;
  const std::optional<UnitRow> unit = find_unit(word.substr(3), context.measurement_system());
  if (!unit) return std::nullopt;
  ++context.position;
  return attempt.keep(*unit);
}

CalcResult expand_rate_unit(const CalcValue& value, UnitRow per) {
  return std::visit(
      Overloaded{
          [&](const Quantity& quantity) -> CalcResult {
            const auto parts = split_per_unit(quantity.unit.row);
            if (!parts) return error_unrecognized("rate");
            return UnitRate{
                TRY(rate_per(quantity.value, parts->denominator, per)), {parts->numerator}, {per}};
          },
          [&](const UnitRate& rate) -> CalcResult {
            // A rate without an amount has nothing to scale, so it takes the new denominator with
            // no check of the unit types.
            if (!rate.value) return UnitRate{std::nullopt, rate.numerator, {per}};
            return UnitRate{
                TRY(rate_per(*rate.value, rate.denominator.row, per)), rate.numerator, {per}};
          },
          [&](const TextUnitRate& rate) -> CalcResult {
            const Decimal value = TRY(rate_per(rate.value, rate.per.row, per));
            return TextUnitRate{value, rate.currency, {per}};
          },
          [](const auto&) -> CalcResult { return error_unrecognized("rate"); },
      },
      value);
}

}  // namespace calculator
