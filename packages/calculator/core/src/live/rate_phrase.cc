/*
 * Recognises a conversion between two currencies that is followed by a date, and turns it into a
 * request for the rate of that day. Cheap checks on words and tokens come first, since most of the
 * cost lies in parsing. Then each possible border between conversion and date is tried from the
 * left, with the parser run on both sides separately. The first border at which both sides can be
 * read gives the phrase; with none, the line isn't one of these.
 */
#include "live/rate_phrase.h"

#include <algorithm>
#include <ranges>

#include "calendar/calendar_system.h"
#include "engine/engine.h"
#include "lexer/tokenizer.h"
#include "parser/parser.h"
#include "text/ascii.h"
#include "text/words.h"

namespace calculator {
namespace {

// Two currencies, the word between them and a date already make four.
constexpr std::size_t kFewestTokens = 4;
/// The currencies must be named in the first tokens, and the date begins right after them.
constexpr std::size_t kMostConversionTokens = 13;

bool is_to(std::string_view word) { return is_one_of(word, {"to", "in", "as"}); }
bool leads_to_currency(const Token& token) {
  const auto* word = token.as<token::Word>();
  return word != nullptr && is_to(word->text);
}

// A quick filter, not a proof: a code, a known alias, or a word of three or four characters that
// has a rate when put in capitals, so "usdt" is looked up as "USDT". Whether the tokens really
// convert is left to read_conversion.
bool names_currency(const Token& token, const CurrencyRates& rates) {
  if (token.as<token::CurrencyCode>() != nullptr) return true;
  const auto* word = token.as<token::Word>();
  if (word == nullptr) return false;
  const std::size_t length = word->text.size();
  return currency_alias_lookup(word->text) ||
         ((length == 3 || length == 4) && rates.contains(to_ascii_upper(word->text)));
}

struct CurrencyConversion {
  std::string from;
  std::string to;
  Decimal amount;
  std::optional<MinorCurrencyUnit> minor_unit;
  std::vector<Annotation> annotations;
};

/// The one conversion between currencies that the tokens are.
std::optional<CurrencyConversion> read_conversion(const Tokens& tokens,
                                                  const CalculatorConfig& config) {
  ParserContext context(tokens, config);
  const CalcResult value = parse_expression(context);
  if (!value || !std::holds_alternative<TextUnitQuantity>(*value)) return std::nullopt;
  const ParserNotes& notes = context.notes();
  const auto* note = notes.expression ? std::get_if<note::Conversion>(&*notes.expression) : nullptr;
  // Both the count in the note and the final count of the parser must be one, so that a sum or a
  // second conversion around it rules the phrase out: its result would be more than an amount
  // times a rate.
  if (note == nullptr || note->operation_count != 1 || context.operation_count != 1) {
    return std::nullopt;
  }
  const auto* from = std::get_if<std::string>(&note->from);
  const auto* to = std::get_if<std::string>(&note->to);
  // Both sides have to be given as text; a note with another kind of source or target is turned
  // down.
  if (from == nullptr || to == nullptr) return std::nullopt;
  CurrencyConversion conversion{*from, *to, note->quantity, {}, context.annotations()};
  // The noted target is used only if it belongs to the currency converted to; otherwise the answer
  // stays in the main unit.
  if (notes.conversion_target && notes.conversion_target->currency == *to) {
    conversion.minor_unit = notes.conversion_target->unit;
  }
  return conversion;
}

/// Only past days have a rate: "monday" is the last one.
std::optional<CivilDate> read_past_date(const Tokens& tokens, const CalculatorConfig& config) {
  ParserContext context(tokens, config);
  // Has to be set before parsing, because it changes which day the parser settles on.
  context.prefer_past = true;
  const CalcResult value = parse_expression(context);
  // A result that is a value but not a plain Date counts as no date, and so does a failed parse.
  const auto* date = value ? std::get_if<Date>(&*value) : nullptr;
  if (date == nullptr) return std::nullopt;
  const auto past = roll_inferred_year_back(date->date, context.clock().today());
  return past ? std::optional(past->date) : std::nullopt;
}

}  // namespace

std::optional<RatePhrase> read_rate_phrase(std::string_view line,
                                           const EvaluationContext& context) {
  // Works on the raw text, so that lines without such a word are dropped before they are
  // tokenized.
  if (std::ranges::none_of(split_letter_runs(line), is_to)) return std::nullopt;
  const Result<Tokens> tokens = tokenize(line, context.config());
  if (!tokens || tokens->size() < kFewestTokens) return std::nullopt;

  const auto conversion_tokens = *tokens | std::views::take(kMostConversionTokens);
  const auto names_rated_currency = [&rates = context.config().currency_rates](const Token& token) {
    return names_currency(token, rates);
  };
  if (std::ranges::none_of(conversion_tokens, leads_to_currency) ||
      std::ranges::none_of(conversion_tokens, names_rated_currency)) {
    return std::nullopt;
  }

  const CalculatorConfig& config = context.provider_config();
  // Leaves at least one token for the date: 6 tokens give a last start of 5, and 20 give 13. The
  // check for four tokens above keeps the subtraction from wrapping round.
  const std::size_t last_start = std::min(tokens->size() - 1, kMostConversionTokens);
  for (std::size_t start = 1; start <= last_start; ++start) {
    const auto date_start = tokens->begin() + static_cast<std::ptrdiff_t>(start);
    // Starts begin at 1, so there is a token in front of the date. If it is "on", it is left out
    // of both parts but still counts towards the limit.
    const auto* before = date_start[-1].as<token::Word>();
    const bool has_on = before != nullptr && equal_ignoring_case(before->text, "on");
    const Tokens conversion_part(tokens->begin(), has_on ? date_start - 1 : date_start);
    const auto conversion = read_conversion(conversion_part, config);
    if (!conversion) continue;
    // Runs only once the left part is a conversion. If the rest is no date, the border moves on,
    // as the conversion may go further.
    const auto date = read_past_date({date_start, tokens->end()}, config);
    if (!date) continue;
    // Highlighting covers all tokens of the line, but the annotations are those of the conversion
    // alone.
    return RatePhrase{
        .request = {conversion->from, conversion->to, request_date(*date)},
        .amount = conversion->amount,
        .minor_unit = conversion->minor_unit,
        .tokens = highlight_tokens(line, *tokens, context.config(), conversion->annotations)};
  }
  return std::nullopt;
}

}  // namespace calculator
