// The unit after a number: "5 km", "3 square meters", "20 USD per hour".
#include <algorithm>

#include <fmt/format.h>

#include "parser/dates/counting_unit.h"
#include "parser/parser.h"
#include "text/ascii.h"
#include "units/unit_factors.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// The word "in" after a number is the unit only where a conversion can't follow: "5in", "5 in to
/// cm", "5 in in cm", "5 in + 2 in".
bool in_means_inches(const ParserContext& context) {
  // At the end of the line spacing decides: "5in" is a length, while "5 in" may be the start of a
  // conversion.
  if (context.is_last()) return context.peek()->glued;
  return context.peek_word_is(1, "to") || context.peek_word_is(1, "in") ||
         context.peek_word_is(1, "as") || operand_ends_before(context, 1);
}

// Turns the amount into the main currency before the suffix is read: 250 cents become 2.5.
CalcResult minor_currency_amount(ParserContext& context, const Decimal& number,
                                 const MinorCurrencyUnit& unit) {
  const Decimal amount = TRY(checked_divide(number, 100));
  return parse_per_unit_suffix(context, amount, currency_of_minor_unit(context, unit));
}

/// "$" and its like after a number; "¢" is a hundredth.
Reading<CalcValue> parse_currency_sign(ParserContext& context, const Decimal& number) {
  const auto* currency = context.peek_as<token::CurrencyCode>();
  if (currency == nullptr) return not_mine;
  // Taken before the position moves on, since the token itself is needed later to settle the
  // currency.
  const Token& sign = *context.peek();
  ++context.position;
  if (const auto minor = currency_minor_unit_word(currency->code)) {
    return minor_currency_amount(context, number, *minor);
  }
  return parse_per_unit_suffix(context, number, currency_of_amount(context, sign, currency->code));
}

/// The longest unit or currency that the next words name.
Reading<CalcValue> parse_unit_phrase(ParserContext& context, const Decimal& number) {
  const std::optional<NamedUnit> name = longest_unit_or_currency_at(context);
  if (!name) return not_mine;
  const bool one_word = name->words == 1;
  if (const auto* minor = std::get_if<MinorCurrencyUnit>(&name->unit)) {
    // The annotation belongs to the unit word, so it must come before the position is moved.
    if (one_word) context.annotate_token(context.position, "unit");
    context.position += name->words;
    return minor_currency_amount(context, number, *minor);
  }
  if (const auto* code = std::get_if<std::string>(&name->unit)) {
    context.position += name->words;
    return parse_per_unit_suffix(context, number, *code);
  }
  if (one_word && context.peek_word_is(0, "in")) context.annotate_token(context.position, "unit");
  // Records that the name of the unit contained "per" itself. The words have to be checked while
  // the position is still in front of them.
  for (std::uint32_t offset = 0; offset < name->words; ++offset) {
    if (context.peek_word_is(offset, "per")) context.unit_word_seen = true;
  }
  context.position += name->words;
  return Quantity{number, {std::get<UnitRow>(name->unit)}};
}

/// "l/100 km", "liters per 100 kilometers".
std::optional<UnitName> liters_per_100_kilometers(const ParserContext& context) {
  const auto* number = context.peek_as<token::Number>(2);
  const auto* distance = context.peek_as<token::Word>(3);
  // The tokens are counted from the first unit: 0 is "l", 1 the slash or "per", 2 the number 100
  // and 3 the distance. All four are consumed together.
  if (number == nullptr || number->value != 100 || distance == nullptr ||
      (!context.peek_is(Symbol::Slash, 1) && !context.peek_word_is(1, "per")) ||
      context.unit_word_at(1) != "liters"_unit ||
      find_unit(distance->text, context.measurement_system()) != "kilometers"_unit) {
    return std::nullopt;
  }
  return UnitName{"litersPer100Kilometers"_unit, 4};
}

/// Whether the slash before the next word is set off by spaces, as in "60 km / h", and no part of a
/// name, as in "3 rev / min".
bool slash_divides(const ParserContext& context) {
  // The first token must be a word, as it is used without a null test; parse_unit_word makes sure
  // of that before calling.
  const auto* divisor = context.peek_as<token::Word>(2);
  if (!context.peek_is(Symbol::Slash, 1) || context.peek(1)->glued || divisor == nullptr) {
    return false;
  }
  const std::string name = context.peek_as<token::Word>()->text + " / " + divisor->text;
  return !find_unit(name, context.measurement_system());
}

/// "km/h", "MB/hour" from the first word on; a power after it belongs to a product of units, which
/// is read as operators.
std::optional<UnitName> unit_over_unit(const ParserContext& context) {
  const MeasurementSystem system = context.measurement_system();
  const std::string& first = context.peek_as<token::Word>()->text;
  const auto* second = context.peek_as<token::Word>(2);
  // In "m/s^2" the power applies to the second alone, so the pair must not be joined first.
  if (second == nullptr || context.peek_is(Symbol::Power, 3)) return std::nullopt;
  // The catalogue may hold a name with or without spaces around the slash, so both spellings are
  // looked up.
  for (const std::string_view slash : {"/", " / "}) {
    const auto named = find_unit(fmt::format("{}{}{}", first, slash, second->text), system);
    if (named) return UnitName{*named, 3};
  }
  const std::optional<UnitRow> unit = find_unit(first, system);
  const std::optional<UnitRow> divisor = find_unit(second->text, system);
  if (!unit || (divisor != "hours"_unit && divisor != "seconds"_unit)) return std::nullopt;
  // For a pair without a name, the identifier is put together from the first unit and the divisor:
  // "megabytes" and hours would give "megabytesPerHour". Other divisors than hours and seconds
  // have been turned away above.
  const std::string_view suffix = divisor == "hours"_unit ? "PerHour" : "PerSecond";
  const auto quotient =
      unit_index_by_identifier(fmt::format("{}{}", unit_at(*unit).identifier, suffix));
  return quotient ? std::optional(UnitName{*quotient, 3}) : std::nullopt;
}

/// "miles per gallon". Other units with "per" are phrases of the catalogue, or quotients.
std::optional<UnitName> fuel_economy_unit(const ParserContext& context) {
  const auto* second = context.peek_as<token::Word>(2);
  if (second == nullptr || !context.peek_word_is(1, "per")) return std::nullopt;
  const MeasurementSystem system = context.measurement_system();
  const auto distance = find_unit(context.peek_as<token::Word>()->text, system);
  const auto volume = find_unit(second->text, system);
  if (!distance || !volume) return std::nullopt;
  const auto quotient = find_unit_by_symbol_quotient(*distance, *volume);
  // Other quotients are refused here even if the lookup finds them, so that they are read
  // elsewhere.
  if (!quotient || unit_at(*quotient).type != UnitType::FuelEconomy) return std::nullopt;
  return UnitName{*quotient, 3};
}

/// Whether an exponent follows without spaces: "^-1", "⁻¹".
bool exponent_is_glued(const ParserContext& context) {
  const auto glued = [&](std::uint32_t offset) {
    return context.peek(offset) != nullptr && context.peek(offset)->glued;
  };
  if (context.peek_as<token::SuperscriptExponent>() != nullptr) return glued(0);
  // For "^-1" the sign, the minus and the number are at offsets 0, 1 and 2, and the third is
  // checked only if there is a minus.
  return context.peek_is(Symbol::Power) && glued(0) && glued(1) &&
         (!context.peek_is(Symbol::Minus, 1) || glued(2));
}

}  // namespace

// Tries two words before one, so that a two-word name isn't cut short by a unit that matches its
// first word. The position moves only on success.
std::optional<UnitRow> unit_at_position(ParserContext& context) {
  for (const std::uint32_t words : {2, 1}) {
    if (const auto unit = context.unit_word_at(words)) {
      context.position += words;
      return unit;
    }
  }
  return std::nullopt;
}

// Just looks ahead: true as soon as one of the leading runs of words, shortest first, names a
// unit.
bool unit_follows(const ParserContext& context, std::uint32_t most_words) {
  const WordRun words = context.unit_words_ahead(most_words);
  for (std::uint32_t count = 1; count <= words.count(); ++count) {
    if (find_unit(words.first(count), context.measurement_system())) return true;
  }
  return false;
}

// A unit without a number counts as one of it. An exponent behind it is applied here, so "m^2"
// becomes one meter raised to 2.
CalcResult quantity_of_unit(ParserContext& context, UnitRow unit) {
  const Quantity one{1, {unit}};
  if (!context.eat(Symbol::Power)) return one;
  const CalcValue exponent = TRY(parse_expression_bp(context, kExponent));
  return apply_binary_operator(BinaryOperator::Power, one, exponent, context.config());
}

// Tells whether the operand is over at the given offset, because an operator, a closing bracket, a
// comma or a comparison stands there.
bool operand_ends_before(const ParserContext& context, std::uint32_t offset) {
  static constexpr Symbol kEnds[] = {Symbol::Plus,      Symbol::Minus,        Symbol::Multiply,
                                     Symbol::Slash,     Symbol::Power,        Symbol::CloseParen,
                                     Symbol::Comma,     Symbol::Less,         Symbol::Greater,
                                     Symbol::LessEqual, Symbol::GreaterEqual, Symbol::EqualEqual,
                                     Symbol::NotEqual};
  return std::ranges::any_of(kEnds,
                             [&](Symbol symbol) { return context.peek_is(symbol, offset); }) ||
         operator_word_at(context, offset) || is_operator_word(context.token_source_text(offset));
}

// Reads the unit for a number already consumed. The order matters: workday words, the words that
// are conversions rather than units, single-letter temperatures, quotients, superscripts and
// finally the longest name in the catalogue.
Reading<CalcValue> parse_unit_word(ParserContext& context, const Decimal& number) {
  if (const int words =
          count_workday_words(context.token_source_text(), context.token_source_text(1))) {
    context.position += words;
    return Quantity{number, {"weekdays"_unit}};
  }
  const auto* word = context.peek_as<token::Word>();
  if (word == nullptr) return parse_currency_sign(context, number);
  // Before further text "as" introduces a conversion, so it can't be the unit.
  if (context.token_source_text() == "as" && !context.is_last()) return not_mine;
  if (word->text == "in" && !in_means_inches(context)) return not_mine;
  if (const auto unit = unit_from_word_token(context)) {
    ++context.position;
    return Quantity{number, {*unit}};
  }
  // In "60 km / h" the spaced slash is left to the operators, and just the first unit is read
  // here.
  if (!slash_divides(context)) {
    if (const auto unit = parse_unit_per_unit(context)) return Quantity{number, {*unit}};
  }
  if (auto value = TRY(parse_superscript_unit(context, number))) return value;
  return parse_unit_phrase(context, number);
}

std::optional<UnitFactor> superscript_unit_at(const ParserContext& context) {
  const auto* word = context.peek_as<token::Word>();
  if (word == nullptr) return std::nullopt;
  const std::string_view text = word->text;
  const std::int8_t exponent = text.ends_with("²") ? 2 : text.ends_with("³") ? 3 : 0;
  // A word that is already a unit as a whole is left to the ordinary lookup.
  if (exponent == 0 || context.unit_word_at(1)) return std::nullopt;
  // Both superscript signs take two bytes in UTF-8, so the length of one serves for either.
  const std::string_view base = text.substr(0, text.size() - std::string_view("²").size());
  const std::optional<UnitRow> unit = find_unit(base, context.measurement_system());
  return unit ? std::optional(UnitFactor{{*unit}, exponent}) : std::nullopt;
}

Reading<CalcValue> parse_superscript_unit(ParserContext& context, const Decimal& number) {
  const std::optional<UnitFactor> factor = superscript_unit_at(context);
  if (!factor) return not_mine;
  ++context.position;
  // The power is taken of one unit and the number multiplied in afterwards, so 5 km² stays five
  // square kilometers and the 5 is not squared.
  CalcValue power = TRY(apply_binary_operator(BinaryOperator::Power, Quantity{1, factor->unit},
                                              Number{factor->exponent}, context.config()));
  const std::optional<Decimal> magnitude = value_magnitude(power);
  if (!magnitude) return error_incompatible_units();
  return value_with_magnitude(power, TRY(checked_multiply(*magnitude, number)));
}

// May have consumed the power sign and a minus when it returns nothing, so the caller has to be
// able to go back, as parse_exponent_of_unit does with its Attempt.
std::optional<std::int8_t> parse_unit_exponent(ParserContext& context) {
  std::optional<std::int64_t> exponent;
  if (const auto* superscript = context.peek_as<token::SuperscriptExponent>()) {
    exponent = superscript->exponent;
  } else if (context.eat(Symbol::Power)) {
    const bool negative = context.eat(Symbol::Minus);
    const auto* number = context.peek_as<token::Number>();
    if (number == nullptr || !number->value.is_integer()) return std::nullopt;
    exponent = (negative ? -number->value : number->value).to_int64();
  }
  // The exponent has to fit eight bits, from -128 to 127; a larger one is refused rather than cut.
  if (!exponent || !std::in_range<std::int8_t>(*exponent)) return std::nullopt;
  // Skips the last token of either form: the superscript, or the number behind the power sign.
  ++context.position;
  return static_cast<std::int8_t>(*exponent);
}

Reading<CalcValue> parse_exponent_of_unit(ParserContext& context, const Quantity& quantity) {
  const std::string_view name = unit_at(quantity.unit.row).identifier;
  // The names of these units already contain a power, so a further exponent is not merged into
  // them here.
  const bool has_exponent = name.starts_with("square") || name.starts_with("cubic");
  if (has_exponent || !exponent_is_glued(context)) return not_mine;
  Attempt attempt(context);
  const std::optional<std::int8_t> exponent = parse_unit_exponent(context);
  if (!exponent) return not_mine;
  // Failure at this point means that the exponents went out of range. It is an error rather than
  // not_mine, since the text was clearly a unit with a power.
  auto factors = unit_factors_pow(single_unit_factor(quantity.unit), *exponent);
  if (!factors) return error_out_of_range();
  attempt.keep();
  ++context.operation_count;
  return TRY(simplify_unit_factors(quantity.value, *std::move(factors)));
}

// These letters are fixed before the catalogue is asked, so they can't be taken for another unit.
// Case counts for kelvin: "k" is not matched. The position is left to the caller.
std::optional<UnitRow> unit_from_word_token(const ParserContext& context) {
  const auto* word = context.peek_as<token::Word>();
  if (word == nullptr) return std::nullopt;
  if (word->text == "C" || word->text == "c") return "celsius"_unit;
  if (word->text == "F" || word->text == "f") return "fahrenheit"_unit;
  if (word->text == "K") return "kelvin"_unit;
  return std::nullopt;
}

std::optional<UnitRow> parse_unit_per_unit(ParserContext& context) {
  if (context.peek_as<token::Word>() == nullptr) return std::nullopt;
  std::optional<UnitName> name = liters_per_100_kilometers(context);
  if (!name) {
    // The token after the first word decides: a slash leads to the general quotient, anything else
    // to fuel economy, which requires "per".
    name = context.peek_is(Symbol::Slash, 1) ? unit_over_unit(context) : fuel_economy_unit(context);
  }
  if (!name) return std::nullopt;
  context.position += name->words;
  return name->unit;
}

// Keeps the magnitude and replaces whatever unit the value had, without converting. A value with
// no magnitude gives an error that names the unit.
CalcResult attach_unit_by_name(ParserContext& context, CalcValue value, UnitRow unit) {
  const std::optional<Decimal> magnitude = value_magnitude(value);
  if (!magnitude) return error_unrecognized(unit_at(unit).identifier);
  context.unit_named = true;
  return Quantity{*magnitude, {unit}};
}

}  // namespace calculator
