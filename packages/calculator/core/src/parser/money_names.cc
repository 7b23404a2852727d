// Names whose currency depends on the place and on what is converted: "dollars", "cents", "kgs".
#include <algorithm>

#include "lexer/currency_symbols.h"
#include "parser/parser.h"
#include "text/ascii.h"
#include "text/words.h"

namespace calculator {
namespace {

/// How many tokens a name is from another that tells its meaning. Lines are longer only when
/// somebody pastes a text.
constexpr std::size_t kFarthest = 32;

/// Pounds, rupees and yen.
constexpr std::string_view kWithoutCents = "EGP FKP GBP GIP INR JPY LBP NPR PKR SDG SHP SSP SYP";

bool is_converter(const Token& token) {
  const auto* word = token.as<token::Word>();
  return word != nullptr && is_one_of(word->text, {"in", "into", "to", "as"});
}

/// A word that is also a unit is no currency, unless it is written in capitals.
std::optional<std::string> currency_of(const ParserContext& context, const Token& token) {
  if (const auto* currency = token.as<token::CurrencyCode>()) return currency->code;
  const auto* word = token.as<token::Word>();
  if (word == nullptr) return std::nullopt;
  if (has_ascii_small_letter(word->text) && find_unit(word->text, context.measurement_system())) {
    return std::nullopt;
  }
  return currency_code_from_text(word->text, context.config().currency_rates);
}

/// The currency on the other side of a conversion from this token: for the cents in "$5 in cents"
/// and "50 cents in usd" the dollar. The word between may be missing: "100 usd kgs".
std::optional<std::string> opposite_currency(const ParserContext& context, std::size_t token) {
  const Tokens& tokens = context.tokens();
  if (token > 0 && (is_converter(tokens[token - 1]) || currency_of(context, tokens[token - 1]))) {
    const std::size_t first = token - std::min(token, kFarthest);
    while (token-- > first) {
      if (auto code = currency_of(context, tokens[token])) return code;
    }
    return std::nullopt;
  }
  const std::size_t end = std::min(token + kFarthest, tokens.size());
  for (std::size_t next = token + 1; next < end; ++next) {
    if (next > token + 1 && !is_converter(tokens[next - 1])) continue;
    if (auto code = currency_of(context, tokens[next])) return code;
  }
  return std::nullopt;
}

/// Whether the money of the place is converted to or from what shares its name: "100 aud in
/// dollars".
bool is_converted_to_namesake(const ParserContext& context, std::string_view currency) {
  const Tokens& tokens = context.tokens();
  const std::size_t here = context.position;
  const std::size_t end = std::min(here + kFarthest, tokens.size());
  for (std::size_t token = here - std::min(here, kFarthest); token < end; ++token) {
    const auto* word = tokens[token].as<token::Word>();
    if (word != nullptr && is_shared_name(to_ascii_lower(word->text), currency) &&
        opposite_currency(context, token) == currency) {
      return true;
    }
  }
  return false;
}

}  // namespace

std::optional<std::string> currency_named(const ParserContext& context, std::string_view name) {
  const std::string& own = context.config().locale.currency_code;
  auto code = currency_code_from_text(name, context.config().currency_rates);
  const bool shared = code && *code != own && is_shared_name(to_ascii_lower(name), own);
  return shared && !is_converted_to_namesake(context, own) ? own : code;
}

std::string currency_of_amount(ParserContext& context, const Token& sign, std::string_view code) {
  std::string named = to_ascii_upper(context.token_source_text());
  const bool mere_sign = sign.end - sign.start == 1;  // "$", neither "US$" nor "dollars"
  if (!mere_sign || !is_shared_name("$", code) || !is_shared_name("$", named)) {
    return std::string(code);
  }
  ++context.position;
  return named;
}

std::string currency_of_minor_unit(const ParserContext& context, const MinorCurrencyUnit& unit) {
  const std::string& own = context.config().locale.currency_code;
  if (!unit.code.empty()) return std::string(unit.code);
  if (!lists_word(kWithoutCents, own)) return own;
  const auto other = opposite_currency(context, context.position - 1);
  return other && !lists_word(kWithoutCents, *other) ? *other : "USD";
}

bool is_converted_som(const ParserContext& context, std::string_view name) {
  return equal_ignoring_case(name, "kgs") && opposite_currency(context, context.position);
}

}  // namespace calculator
