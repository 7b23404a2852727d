// What may follow a number: a magnitude ("5k", "3 million"), a fraction, a unit, a price's "per
// day".
#include <algorithm>

#include "parser/parser.h"
#include "units/convert_value.h"

namespace calculator {
namespace {

// A word counts as a currency only if currency_code_from_text finds it with the configured rates,
// so the same letters can end in another reading under another configuration. An offset without a
// word gives false.
bool names_currency(const ParserContext& context, std::uint32_t offset) {
  const auto* word = context.peek_as<token::Word>(offset);
  return word != nullptr &&
         currency_code_from_text(word->text, context.config().currency_rates).has_value();
}

/// "5mUSD": elsewhere a lone "m" is metres or minutes.
bool currency_is_glued(const ParserContext& context) {
  // The order matters: only a true names_currency proves that there is a token at offset 1 to ask
  // for its glue.
  return names_currency(context, 1) && context.peek(1)->glued;
}

/// "$5mn", "5mn USD".
bool currency_is_near(const ParserContext& context) {
  const std::uint32_t word = context.position;
  const Tokens& tokens = context.tokens();
  // In "$5mn" the position is on "mn", the number is one token back and the sign two back; the
  // number must touch the sign. The test for at least 2 comes first because the position is
  // unsigned, and the subtraction would wrap near the start of the line.
  return names_currency(context, 1) ||
         (word >= 2 && tokens[word - 1].glued && tokens[word - 2].as<token::CurrencyCode>());
}

/// Written directly after the number, and in this case only.
struct Abbreviation {
  std::string_view text;
  Decimal factor;
  // Null means that the row holds without a condition. A condition is asked while the position is
  // still on the abbreviation itself.
  bool (*applies)(const ParserContext&) = nullptr;
};
// Rows are compared with letter case: "M" is a million at once, while "m" needs a currency glued
// behind it. A new row whose text is also a unit needs a condition, or it would take that unit's
// place after a number.
constexpr Abbreviation kAbbreviations[] = {
    {"K", 1'000},
    {"k", 1'000},
    {"M", 1'000'000},
    {"m", 1'000'000, currency_is_glued},
    {"mn", 1'000'000, currency_is_near},
    {"Mn", 1'000'000, currency_is_near},
    {"B", 1'000'000'000},
    {"bn", 1'000'000'000},
    {"Bn", 1'000'000'000},
    {"BN", 1'000'000'000},
    {"T", 1'000'000'000'000},
};

struct MagnitudeWord {
  std::string_view word;
  Decimal factor;
};
constexpr MagnitudeWord kMagnitudeWords[] = {
    {"thousand", 1'000},
    {"million", 1'000'000},
    {"billion", 1'000'000'000},
    {"trillion", 1'000'000'000'000},
    {"quadrillion", 1'000'000'000'000'000},
};

// Only looks and consumes nothing; magnitude_word moves the position. Full words are tried first
// and may stand apart from the number, as in "3 million".
std::optional<Decimal> magnitude_at_position(const ParserContext& context) {
  const auto* word = context.peek_as<token::Word>();
  if (word == nullptr) return std::nullopt;
  const auto* row =
      std::ranges::find(kMagnitudeWords, context.token_source_text(), &MagnitudeWord::word);
  if (row != std::end(kMagnitudeWords)) return row->factor;
  // From here on only glued text counts: "5k" is 5000, but the "k" of "5 k" is left to other
  // readers.
  if (!context.peek()->glued) return std::nullopt;
  const auto* short_row = std::ranges::find(kAbbreviations, word->text, &Abbreviation::text);
  if (short_row == std::end(kAbbreviations)) return std::nullopt;
  // A failed condition is no error. The "m" of "5m" stays unread, and parse_unit_after_number can
  // then take it as a unit.
  if (short_row->applies != nullptr && !short_row->applies(context)) return std::nullopt;
  return short_row->factor;
}

/// The "/8" of "5/8″". The mark stays for the reader of units.
Reading<Decimal> parse_fraction_before_mark(ParserContext& context, const Decimal& numerator) {
  const auto* denominator = context.peek_as<token::Number>(1);
  const bool mark_follows =
      context.peek_is(Symbol::Prime, 2) || context.peek_is(Symbol::DoublePrime, 2);
  // The numerator must be whole. A zero denominator is declined here and not reported, so the
  // slash stays for the ordinary division.
  if (!numerator.is_integer() || !context.peek_is(Symbol::Slash) || denominator == nullptr ||
      denominator->value.is_zero() || !mark_follows) {
    return not_mine;
  }
  // Slash, denominator and mark must all be glued, so "5 / 8″" stays a division by a length. The
  // tests above have shown that these three tokens exist.
  if (!context.peek(0)->glued || !context.peek(1)->glued || !context.peek(2)->glued) {
    return not_mine;
  }
  context.position += 2;
  ++context.operation_count;
  context.unit_word_seen = true;
  return TRY(checked_divide(numerator, denominator->value));
}

/// The number after "/", with its sign.
Reading<Decimal> parse_denominator(ParserContext& context) {
  // Slash and sign may already be eaten when this declines, so the caller has to hold an Attempt
  // that takes the position back.
  if (!context.eat(Symbol::Slash)) return not_mine;
  // After a plus no minus is looked for, so "/+-2" finds no number and is declined.
  const bool negative = !context.eat(Symbol::Plus) && context.eat(Symbol::Minus);
  const auto* number = context.peek_as<token::Number>();
  if (number == nullptr) return not_mine;
  ++context.position;
  // The denominator takes a magnitude of its own: "6/3k" divides by 3000.
  const Decimal denominator = TRY(parse_number_suffix(context, number->value));
  return negative ? -denominator : denominator;
}

/// "in hours", "+ 1 hour", "+ 20 as hours". Beside longer units, "m" may as well be months.
bool goes_on_with_time(const ParserContext& context) {
  // The position is behind the "m" here. For a sum, the operator and its number are two tokens, so
  // the word of interest is at offset 2: in "+ 20 as hours" that is "as", and the unit follows at
  // 3.
  const bool sum = (context.peek_is(Symbol::Plus) || context.peek_is(Symbol::Minus)) &&
                   context.peek_as<token::Number>(1) != nullptr;
  std::uint32_t next = sum ? 2 : 0;
  const bool converted = is_conversion_word(context.token_source_text(next));
  if (!sum && !converted) return false;
  if (converted) ++next;  // "as" is no attosecond
  const auto* word = context.peek_as<token::Word>(next);
  const auto unit = word ? find_unit(word->text, context.measurement_system()) : std::nullopt;
  // The limit includes the day itself: "5m + 1 day" passes, "5m + 1 week" does not.
  return unit && unit_at(*unit).type == UnitType::Duration &&
         unit_at(*unit).base_value <= kSecondsPerDay;
}

}  // namespace

// Without a magnitude the number comes back unchanged and the position stays. A product too large
// for Decimal is an error, not a rounded value.
Result<Decimal> magnitude_word(ParserContext& context, const Decimal& number) {
  const std::optional<Decimal> factor = magnitude_at_position(context);
  if (!factor) return number;
  ++context.position;
  return checked_multiply(number, *factor);
}

// Expects the position just behind a number. The end of the input, or a symbol other than a slash
// or a mark of feet or inches, means that nothing is attached to it.
bool number_stands_alone(const ParserContext& context) {
  const bool fraction = context.peek_is(Symbol::Slash) && context.peek_as<token::Number>(1);
  // A simple fraction is stepped over as a whole: "1/2 + 3" is judged by the plus and stands
  // alone, "1/2 km" is judged by the word and does not.
  const Token* next = context.peek(fraction ? 2 : 0);
  if (next == nullptr) return true;
  const Symbol* symbol = next->as<Symbol>();
  return symbol != nullptr && *symbol != Symbol::Slash && *symbol != Symbol::Prime &&
         *symbol != Symbol::DoublePrime;
}

// The magnitude comes first, so both fraction readers work on the scaled number. parse_denominator
// calls this again for the number below the slash.
Result<Decimal> parse_number_suffix(ParserContext& context, const Decimal& number) {
  const Decimal scaled = TRY(magnitude_word(context, number));
  if (const auto mixed = TRY(parse_unit_fraction(context, scaled))) return *mixed;
  if (const auto fraction = TRY(parse_fraction_before_mark(context, scaled))) return *fraction;
  return scaled;
}

CalcResult parse_unit_after_number(ParserContext& context, const Decimal& number) {
  const auto* word = context.peek_as<token::Word>();
  // Has to be noted before the unit is read, for afterwards the position is on what follows the
  // "m".
  const bool bare_m = word != nullptr && word->text == "m";
  std::optional<CalcValue> value = TRY(parse_unit_word(context, number));
  // A plain Number tells the caller that no unit followed; parse_fraction_with_unit relies on this
  // to decline.
  if (!value) return Number{number};
  auto* quantity = std::get_if<Quantity>(&*value);
  if (quantity != nullptr) {
    // A unit with an exponent returns at once, so an "m" with a power is never turned into minutes
    // and takes no further parts.
    if (auto power = TRY(parse_exponent_of_unit(context, *quantity))) return *std::move(power);
  }
  // The unit has been read by now, so goes_on_with_time sees the text behind it: "90m in hours"
  // means minutes.
  if (bare_m && quantity != nullptr &&
      (context.config().input_mode == InputMode::DurationPicker || goes_on_with_time(context))) {
    *quantity = metres_as_minutes(*quantity);
  }
  context.unit_named = quantity != nullptr;
  return parse_compound_unit(context, *std::move(value), bare_m);
}

// Lets the unit belong to the whole fraction: "6/2 km" is first 6/2 = 3 and then 3 km, not 6
// divided by 2 km. Each return before keep gives the tokens back, and apply_infix goes on with an
// ordinary division.
Reading<CalcValue> parse_fraction_with_unit(ParserContext& context, const Decimal& numerator) {
  if (!context.peek_is(Symbol::Slash) || number_stands_alone(context)) return not_mine;
  Attempt attempt(context);
  const std::optional<Decimal> denominator = TRY(parse_denominator(context));
  if (!denominator) return not_mine;
  const Result<Decimal> quotient = checked_divide(numerator, *denominator);
  // A quotient that fails, as with a zero denominator, is only declined here, so the ordinary
  // division decides what to report.
  if (!quotient) return not_mine;
  CalcValue value = TRY(parse_unit_after_number(context, *quotient));
  if (std::holds_alternative<Number>(value)) return not_mine;
  ++context.operation_count;
  return attempt.keep(std::move(value));
}

CalcValue parse_per_unit_suffix(ParserContext& context, const Decimal& amount,
                                std::string_view currency) {
  // If no unit follows the "/", "per" or "a", the attempt lapses, the word is unread again, and
  // the amount is returned without a rate.
  Attempt attempt(context);
  if (context.eat(Symbol::Slash) || context.eat_any_word({"per", "a"})) {
    if (const auto unit = unit_at_position(context)) {
      return attempt.keep(CalcValue(TextUnitRate{amount, std::string(currency), {*unit}}));
    }
  }
  return TextUnitQuantity{amount, std::string(currency)};
}

}  // namespace calculator
