// Formulas and foods: "molar mass of H2O", "density of honey", "1 cup of flour in grams".
#include <algorithm>

#include <absl/container/inlined_vector.h>

#include "facts/facts.h"
#include "parser/parser.h"
#include "text/ascii.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

// The spelling as written wins; capitals are restored only if it is no formula and the caller
// allows it.
std::optional<Decimal> molar_mass(std::string_view formula, bool restore_capitals) {
  if (auto mass = parse_chemical_formula(formula)) return mass;
  if (!restore_capitals) return std::nullopt;
  const std::optional<std::string> restored = restore_formula_case(formula);
  return restored ? parse_chemical_formula(*restored) : std::nullopt;
}

/// A token as a piece of a formula; empty when it can't be one.
std::string formula_piece(const Token& token) {
  if (const auto* word = token.as<token::Word>()) return word->text;
  if (token.is(Symbol::Multiply)) return "·";  // before the water of a hydrate
  if (token.is(Symbol::OpenParen)) return "(";
  if (token.is(Symbol::CloseParen)) return ")";
  const auto* number = token.as<token::Number>();
  // Whole numbers can be counts in a formula; one with decimals gives the empty piece, which ends
  // the scan.
  return number != nullptr && number->value.scale() == 0 ? number->value.to_string() : "";
}

/// "2h2o": grams per mole of the formula at the position.
std::optional<Decimal> scan_formula_text(ParserContext& context, bool restore_capitals) {
  std::string text;
  std::size_t dot = std::string::npos;  // where the first "·" stands
  std::uint32_t tokens_before_dot = 0;
  std::uint32_t count = 0;
  for (; const Token* token = context.peek(count); ++count) {
    const std::string piece = formula_piece(*token);
    // The first token may stand apart from what precedes it, but the rest must be glued on, so
    // "H2O to moles" ends before "to".
    if (piece.empty() || (count > 0 && !token->glued)) break;
    if (dot == std::string::npos && token->is(Symbol::Multiply)) {
      dot = text.size();
      tokens_before_dot = count;
    }
    text += piece;
  }
  if (const auto mass = molar_mass(text, restore_capitals)) {
    context.position += count;
    return mass;
  }
  // The sign may have been a multiplication after all. The part before the first one is tried
  // alone, and the sign and what follows stay unread for the operators. The text is cut by bytes,
  // the position moved by tokens, hence the two separate marks.
  if (dot == std::string::npos) return std::nullopt;
  const auto mass = molar_mass(std::string_view(text).substr(0, dot), restore_capitals);
  if (mass) context.position += tokens_before_dot;
  return mass;
}

/// Grams per milliliter of the substance at the position. "All-purpose flour" is found without its
/// hyphen, and "half & half" with its sign.
std::optional<Decimal> take_substance(ParserContext& context) {
  const auto is_hyphen = [&context](std::uint32_t token) {
    return context.peek_is(Symbol::Minus, token) && context.peek(token)->glued;
  };
  std::uint32_t token = 0;
  while (is_hyphen(token)) ++token;
  // The first word limits how many words are worth collecting; zero means that no known name
  // starts with it.
  const std::uint32_t most_words = substance_name_max_words(context.token_source_text(token));
  if (most_words == 0) return std::nullopt;
  WordRun words;
  // Tokens used up to the end of each word, skipped hyphens included. For "all-purpose flour",
  // read as four tokens, this holds 1, 3 and 4.
  absl::InlinedVector<std::uint32_t, 4> ends;  // in tokens
  for (; words.count() < most_words; ++token) {
    if (is_hyphen(token)) continue;
    const std::string_view word =
        context.peek_is(Symbol::Ampersand, token) ? "&" : context.token_source_text(token);
    if (word.empty()) break;
    words.append(word);
    ends.push_back(token + 1);
  }
  // Longest name first, so that a short name doesn't win over a longer one that starts with the
  // same words.
  for (std::uint32_t count = words.count(); count > 0; --count) {
    if (const auto density = substance_density(words.first(count))) {
      context.position += ends[count - 1];
      return density;
    }
  }
  return std::nullopt;
}

// The word must not be empty, as its first character is read at once. The capital keeps ordinary
// lower-case words from passing as formulas, and the cheap character test spares most of them the
// full parse.
bool is_written_formula(std::string_view word) {
  return word.front() >= 'A' && word.front() <= 'Z' &&
         std::ranges::all_of(word,
                             [](char c) {
                               return is_ascii_letter(c) || is_ascii_digit(c) || c == '(' ||
                                      c == ')';
                             }) &&
         parse_chemical_formula(word).has_value();
}

/// Whether it is worth while to look for one of the phrases.
bool substance_ahead(const ParserContext& context) {
  if (context.peek_word_is(0, "molar") || context.peek_word_is(0, "density")) return true;
  // Stops at the bracket that closes around the position, so a substance behind it doesn't count.
  const std::uint32_t end = count_tokens_ahead(context);
  for (std::uint32_t offset = 0; offset < end; ++offset) {
    const auto* word = context.peek_as<token::Word>(offset);
    if (word == nullptr) continue;
    const std::string_view lower = context.token_source_text(offset);
    if (substance_name_max_words(lower) > 0 || is_written_formula(word->text)) return true;
  }
  return false;
}

CalcValue per(const Decimal& grams, UnitRow unit) {
  return UnitRate{grams, {"grams"_unit}, {unit}};
}

/// "molar mass of H2O", "H2O molar mass".
Reading<CalcValue> parse_molar_mass(ParserContext& context) {
  Attempt attempt(context);
  // The phrase works in both directions. With "molar mass" in front a formula is certain to
  // follow, so lost capitals may be restored; in the other order the formula has to be written
  // properly.
  const bool leading = context.eat_word("molar");
  if (leading && !context.eat_word("mass")) return not_mine;
  if (leading) context.eat_word("of");
  const auto mass = scan_formula_text(context, leading);
  if (!mass || (!leading && !(context.eat_word("molar") && context.eat_word("mass"))))
    return not_mine;
  ++context.operation_count;
  return attempt.keep(per(*mass, "moles"_unit));
}

/// "density of honey", "honey density".
Reading<CalcValue> parse_density(ParserContext& context) {
  Attempt attempt(context);
  const bool leading = context.eat_word("density");
  if (leading) context.eat_word("of");
  const auto density = take_substance(context);
  if (!density || (!leading && !context.eat_word("density"))) return not_mine;
  ++context.operation_count;
  // The density is in grams per milliliter, and a milliliter is a cubic centimeter, so no factor
  // is needed.
  return attempt.keep(per(*density, "cubicCentimeters"_unit));
}

/// "1 cup of flour in grams", "18 g H2O to moles".
Reading<CalcValue> parse_substance_conversion(ParserContext& context) {
  Attempt attempt(context);
  const CalcResult amount = parse_primary(context);
  // An error in the amount is dropped here, so that the line can still be read in another way.
  if (!amount || !std::holds_alternative<Quantity>(*amount)) return not_mine;
  context.eat_word("of");
  // The formula is tried before the food names, and as written, since no words such as "molar
  // mass" announce it.
  const auto mass = scan_formula_text(context, false);
  const auto density = mass ? std::nullopt : take_substance(context);
  // Without a conversion word, "1 cup of flour" is not taken by this rule.
  if ((!mass && !density) || !is_conversion_word(context.token_source_text())) return not_mine;
  ++context.position;
  const std::optional<UnitRow> unit = unit_at_position(context);
  if (!unit) return not_mine;
  // From here on the phrase is recognised, so a failed conversion is reported as an error instead
  // of not_mine.
  attempt.keep();
  ++context.operation_count;
  if (mass) return convert_with_molar_mass(*amount, *unit, *mass);
  return convert_with_density(*amount, *unit, *density, context.config().conversion_settings());
}

}  // namespace

Reading<CalcValue> parse_substance_phrase(ParserContext& context) {
  if (!substance_ahead(context)) return not_mine;
  if (auto value = TRY(parse_molar_mass(context))) return value;
  if (auto value = TRY(parse_density(context))) return value;
  return parse_substance_conversion(context);
}

}  // namespace calculator
