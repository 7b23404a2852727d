#include "live/rate_phrase.h"

#include <algorithm>
#include <ranges>

#include "engine/engine.h"
#include "lexer/tokenizer.h"
#include "parser/parser.h"
#include "text/ascii.h"
#include "text/words.h"

namespace calculator {
namespace {

constexpr std::size_t kFewestTokens = 4;
/// The currencies must be named in the first tokens, and the date begins right after them.
constexpr std::size_t kMostConversionTokens = 13;

bool leads_to_currency(std::string_view word) { return is_conversion_word(to_ascii_lower(word)); }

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
  if (note == nullptr || note->operation_count != 1 || context.operation_count != 1) {
    return std::nullopt;
  }
  const auto* from = std::get_if<std::string>(&note->from);
  const auto* to = std::get_if<std::string>(&note->to);
  if (from == nullptr || to == nullptr) return std::nullopt;
  CurrencyConversion conversion{*from, *to, note->quantity, {}, context.annotations()};
  if (notes.conversion_target && notes.conversion_target->currency == *to) {
    conversion.minor_unit = notes.conversion_target->unit;
  }
  return conversion;
}

std::optional<CivilDate> read_date(const Tokens& tokens, const CalculatorConfig& config) {
  ParserContext context(tokens, config);
  const CalcResult value = parse_expression(context);
  const auto* date = value ? std::get_if<Date>(&*value) : nullptr;
  if (date == nullptr) return std::nullopt;
  return date->date.date;
}

}  // namespace

std::optional<RatePhrase> read_rate_phrase(std::string_view line,
                                           const EvaluationContext& context) {
  if (std::ranges::none_of(split_letter_runs(line), leads_to_currency)) return std::nullopt;
  const Result<Tokens> tokens = tokenize(line, context.config());
  if (!tokens || tokens->size() < kFewestTokens) return std::nullopt;

  const auto is_word = [](const Token& token, auto&& accepts) {
    const auto* word = token.as<token::Word>();
    return word != nullptr && accepts(word->text);
  };
  const auto first_tokens = *tokens | std::views::take(kMostConversionTokens);
  const bool has_conversion = std::ranges::any_of(
      first_tokens, [&](const Token& token) { return is_word(token, leads_to_currency); });
  const bool has_currency = std::ranges::any_of(first_tokens, [&](const Token& token) {
    return names_currency(token, context.config().currency_rates);
  });
  if (!has_conversion || !has_currency) return std::nullopt;

  const CalculatorConfig& config = context.provider_config();
  const std::size_t last_start = std::min(tokens->size() - 1, kMostConversionTokens);
  for (std::size_t date_start = 1; date_start <= last_start; ++date_start) {
    const auto date_begin = tokens->begin() + static_cast<std::ptrdiff_t>(date_start);
    const bool has_on = is_word(
        date_begin[-1], [](std::string_view word) { return equals_ignoring_case(word, "on"); });
    const auto conversion = read_conversion({tokens->begin(), date_begin - has_on}, config);
    if (!conversion) continue;
    const auto date = read_date({date_begin, tokens->end()}, config);
    if (!date) continue;
    return RatePhrase{
        .request = {conversion->from, conversion->to, request_date(*date)},
        .amount = conversion->amount,
        .minor_unit = conversion->minor_unit,
        .tokens = highlight_tokens(line, *tokens, context.config(), conversion->annotations)};
  }
  return std::nullopt;
}

}  // namespace calculator
