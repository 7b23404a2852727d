// What follows "in", "to" or "as": the shapes that are no format and no unit, in their order.
#include <algorithm>

#include "parser/parser.h"

namespace calculator {
namespace {

// Refers to the value without owning it, so a clause must not outlive the call that made it.
struct Clause {
  const CalcValue& value;
  std::string_view word;  // as parse_conversion_clause gets it
  /// What an earlier clause asked for: "$5.6789 to cents to 1 dp".
  std::optional<ConversionTargetNote> minor_currency;
};

/// "5 GBP in €".
Reading<CalcValue> to_currency_sign(ParserContext& context, const Clause& clause) {
  const auto* currency = context.peek_as<token::CurrencyCode>();
  if (currency == nullptr) return not_mine;
  ++context.position;
  // A minor unit is asked about first, because its amount is converted to the main currency and
  // only noted as minor.
  if (const auto minor = currency_minor_unit_word(currency->code)) {
    return convert_to_minor_currency(context, clause.value, *minor);
  }
  return convert_value_to_currency(context, clause.value, currency->code);
}

/// "%", "percent", "a percentage": the tokens that it takes, or 0.
std::uint32_t percentage_tokens(const ParserContext& context) {
  if (peek_percent_word(context, 0)) return 1;
  // An "a" counts only together with the percent word. Otherwise it is left for "a multiple of".
  return context.peek_word_is(0, "a") && peek_percent_word(context, 1) ? 2 : 0;
}

/// "0.25 as %", "20 as % of 80", "20 as % 80".
Reading<CalcValue> to_percentage(ParserContext& context, const Clause& clause) {
  const std::uint32_t tokens = percentage_tokens(context);
  if (tokens == 0) return not_mine;
  context.position += tokens;
  const std::string_view word = context.token_source_text();
  // The relation is handed on with the rest of the input, since "20 as % of 80" and "20 as % off
  // 80" ask for different things.
  for (const std::string_view relation : {"of", "on", "off", "with", "after"}) {
    if (word != relation) continue;
    ++context.position;
    return apply_chained_percentages(context, clause.value, relation);
  }
  // An operand without a relation word is read as if "of" stood before it, so "20 as % 80" equals
  // "20 as % of 80".
  if (context.peek_as<token::Number>() != nullptr || context.peek_as<BasedInteger>() != nullptr ||
      context.peek_as<token::CurrencyCode>() != nullptr || context.peek_is(Symbol::OpenParen)) {
    return apply_chained_percentages(context, clause.value, "of");
  }
  return to_percentage_value(clause.value);
}

/// "5000 m in ?m": the prefix that reads best.
Reading<CalcValue> to_best_prefix(ParserContext& context, const Clause& clause) {
  if (!context.eat(Symbol::Question)) return not_mine;
  const std::optional<UnitName> name = longest_unit_name_at(context, 1, 3);
  // Nothing else begins with a question mark, so a missing unit is an error here and not left to
  // the other shapes.
  if (!name) return error_unrecognized("prefix");
  context.position += name->words;
  // The value is first converted to the unit that was named. The prefix is chosen from that
  // result.
  return convert_to_optimal_prefix(
      TRY(convert_to_unit(clause.value, {name->unit}, context.config().conversion_settings())));
}

// Empty for anything that isn't money. The view points into the value, which has to outlive it.
std::string_view currency_of(const CalcValue& value) {
  if (const auto* money = std::get_if<TextUnitQuantity>(&value)) return money->unit;
  if (const auto* price = std::get_if<TextUnitRate>(&value)) return price->currency;
  return {};
}

/// "3.14159 to 2 dp", and "3.14159 to 2" where the value has decimals, but not "1.99 to 2.49" and
/// "weeks until christmas in 2030". Money that is shown in cents is rounded in cents.
Reading<CalcValue> to_decimal_places(ParserContext& context, const Clause& clause) {
  const auto* number = context.peek_as<token::Number>();
  if (number == nullptr) return not_mine;
  const bool may_count = number->value.is_integer() && number->value <= Decimal::kMaxScale;
  const std::optional<Decimal> magnitude = value_magnitude(clause.value);
  // A bare number counts as places only at the very end, and only for a value that has decimals to
  // round: "3.14159 to 2", but not "5 to 2".
  const bool alone = context.is_last() && may_count && magnitude && !magnitude->is_integer();
  std::optional<std::uint32_t> places = TRY(parse_decimal_places(context, "dp", alone));
  // Once a number was seen this shape decides. A number that gives no places, as in "1.99 to
  // 2.49", ends in an error and the later shapes aren't tried.
  if (!places) return error_unrecognized("conversion");
  // parse_conversion_clause has cleared the note, so it is put back to keep the money shown in
  // cents. The amount itself is in the main currency, hence 2 more places: $5.6789 to 1 dp of a
  // cent is rounded to 3 places, $5.679, which is 567.9 cents.
  if (clause.minor_currency && clause.minor_currency->currency == currency_of(clause.value)) {
    context.edit_notes().conversion_target = clause.minor_currency;
    *places += 2;
  }
  return round_to_decimal_places(clause.value, *places, RoundingMode::Nearest);
}

/// "150 as a multiple of 50".
Reading<CalcValue> to_multiple(ParserContext& context, const Clause& clause) {
  // Both words are checked before either is stepped over, so that a refusal leaves the position
  // alone.
  if (!context.peek_word_is(0, "a") ||
      (!context.peek_word_is(1, "multiplier") && !context.peek_word_is(1, "multiple"))) {
    return not_mine;
  }
  context.position += 2;
  return parse_multiple(context, clause.value);
}

/// "yyyy-MM-dd", "d MMM yyyy": spaces are kept as one, but for those beside a symbol. In quotes
/// anything may stand between the letters: "yyyy-MM-ddTHH:mm".
std::optional<std::string> take_date_pattern(ParserContext& context) {
  const auto* quoted = context.peek_as<token::StringLiteral>();
  if (quoted != nullptr) {
    ++context.position;
    return quoted->text;
  }
  constexpr std::pair<Symbol, char> kSymbols[] = {
      {Symbol::Minus, '-'}, {Symbol::Slash, '/'}, {Symbol::Comma, ','}};
  std::string pattern;
  // Collects tokens up to the first that is neither one of the symbols nor a word of pattern
  // letters. That token stays unread.
  while (const Token* token = context.peek()) {
    const auto* symbol =
        std::ranges::find_if(kSymbols, [&](const auto& row) { return token->is(row.first); });
    const auto* word = token->as<token::Word>();
    if (symbol != std::end(kSymbols)) {
      pattern += symbol->second;
    } else if (word != nullptr && word->text.find_first_not_of("EHMadhmsy") == std::string::npos) {
      // No space is put after "-" or "/", nor before a symbol, so "yyyy - MM - dd" becomes
      // "yyyy-MM-dd". After a comma a written space is kept.
      const bool joined = pattern.empty() || pattern.back() == '-' || pattern.back() == '/';
      if (!joined && !token->glued) pattern += ' ';
      pattern += word->text;
    } else {
      break;
    }
    ++context.position;
  }
  return pattern.empty() ? std::nullopt : std::optional(std::move(pattern));
}

/// "today as yyyy-MM-dd".
Reading<CalcValue> to_date_pattern(ParserContext& context, const Clause& clause) {
  const auto* date = std::get_if<Date>(&clause.value);
  // Only "as" introduces a pattern. After "in" or "to" the letters are left to be read as units or
  // formats.
  if (date == nullptr || clause.word != "as") return not_mine;
  const std::optional<std::string> pattern = take_date_pattern(context);
  if (!pattern) return not_mine;
  return NamedDate{date->date, format_date_pattern(date->date, *pattern, context.config().locale)};
}

/// The first shape that is recognised decides, even if it can't be applied.
constexpr Reading<CalcValue> (*kShapes[])(ParserContext&, const Clause&) = {
    to_currency_sign,  to_percentage, to_best_prefix,
    to_decimal_places, to_multiple,   to_date_pattern,
};

// Covers quantities and money only. Without a unit here note_conversion writes no note.
std::optional<ConversionUnit> unit_of(const CalcValue& value) {
  if (const auto* quantity = std::get_if<Quantity>(&value)) return quantity->unit;
  if (const auto* money = std::get_if<TextUnitQuantity>(&value)) return money->unit;
  return std::nullopt;
}

bool measures_fuel(UnitRef unit) {
  const UnitType type = unit_at(unit.row).type;
  return type == UnitType::FuelConsumption || type == UnitType::FuelEconomy;
}

}  // namespace

CalcResult parse_conversion_clause(ParserContext& context, const CalcValue& value,
                                   std::string_view word) {
  // The earlier target is copied before the notes lose it, as to_decimal_places may have to
  // restore it. All other shapes start without it, so an old target can't cling to a new value.
  Clause clause{value, word, context.notes().conversion_target};
  if (clause.minor_currency) context.edit_notes().conversion_target.reset();
  // No Attempt guards this loop. Each shape must leave the position untouched when it returns
  // not_mine, or the next one would start in the wrong place.
  for (const auto shape : kShapes) {
    if (auto converted = TRY(shape(context, clause))) return *std::move(converted);
  }
  // Nothing follows the conversion word, so the error names that word, or "unit" if there was
  // none.
  if (context.token_source_text().empty()) return error_unrecognized(word.empty() ? "unit" : word);
  return apply_output_format(context, value, word);
}

CalcResult parse_requested_conversion(ParserContext& context, const CalcValue& value,
                                      std::string_view word) {
  // Both flags are set before the clause is read, so that marks left by an earlier conversion
  // don't count for this one.
  context.conversion_requested = true;
  context.conversion_annotated = false;
  return parse_conversion_clause(context, value, word);
}

CalcResult convert_to_minor_currency(ParserContext& context, const CalcValue& value,
                                     const MinorCurrencyUnit& unit) {
  std::string code = currency_of_minor_unit(context, unit);
  CalcValue converted = TRY(convert_value_to_currency(context, value, code));
  // The value stays in the main currency and the note alone tells that it is meant in the minor
  // unit. It is written last, so a failed conversion leaves no note.
  context.edit_notes().conversion_target = {unit, std::move(code)};
  return converted;
}

void note_conversion(ParserContext& context, const CalcValue& source, const CalcValue& converted) {
  // parse_compound_unit sets unit_word_seen, so a source like "5 ft 3 in" gets no note: one number
  // and one unit couldn't describe how it was written.
  if (context.unit_word_seen || context.expression_noted()) return;
  std::optional<ConversionUnit> from = unit_of(source);
  const std::optional<ConversionUnit> to = unit_of(converted);
  if (!from || !to) return;
  const auto* unit = std::get_if<UnitRef>(&*from);
  const auto* target = std::get_if<UnitRef>(&*to);
  if (unit != nullptr && target != nullptr) {
    const UnitRef used = prefer_fluid_ounces(*unit, *target, context.measurement_system()).first;
    // Between fuel consumption and fuel economy the types differ, and the conversion is no plain
    // scaling of one unit to the other. It goes without a note.
    if (unit_at(used.row).type != unit_at(target->row).type &&
        (measures_fuel(used) || measures_fuel(*target))) {
      return;
    }
    from = used;
  }
  // The magnitude is read without a check. The source is known to be a quantity or money by now,
  // as unit_of found a unit for it.
  context.note_expression(
      note::Conversion{*std::move(from), *to, *value_magnitude(source), context.operation_count});
}

}  // namespace calculator
