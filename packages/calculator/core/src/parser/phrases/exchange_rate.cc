// "exchange rate from USD to EUR", "rate for 2 USD to 3 EUR".
#include "parser/phrases/sentence.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

constexpr std::string_view kExchangeRate = "exchange rate";

Result<TextUnitQuantity> parse_money(ParserContext& context) {
  // "2 pounds" may have been read as a weight, which expect_kind would refuse; the conversion to
  // currency has to come first.
  return expect_kind<TextUnitQuantity>(pounds_to_currency(TRY(parse_primary(context))),
                                       kExchangeRate);
}

/// "EUR", "€", "japanese yen", "pounds".
std::optional<NamedUnit> currency_at(const ParserContext& context) {
  if (const auto* sign = context.peek_as<token::CurrencyCode>()) return NamedUnit{sign->code, 1};
  std::optional<NamedUnit> name = longest_unit_or_currency_at(context);
  const auto* unit = name ? std::get_if<UnitRow>(&name->unit) : nullptr;
  // The name lookup can find the unit of weight, but in a sentence about exchange rates pounds are
  // money.
  if (unit != nullptr && *unit == "pounds"_unit) name->unit = std::string("GBP");
  return name;
}

/// Without an amount the currency stands for what the other side is worth.
Result<TextUnitQuantity> parse_worth(ParserContext& context, const TextUnitQuantity& other) {
  const std::optional<NamedUnit> name = currency_at(context);
  const auto* code = name ? std::get_if<std::string>(&name->unit) : nullptr;
  // A number or a minus after the currency means that the amount is written behind it, as in "EUR
  // 3", so the whole is parsed as money. So is anything that names no currency.
  if (code == nullptr || context.peek_as<token::Number>(name->words) != nullptr ||
      context.peek_is(Symbol::Minus, name->words)) {
    return parse_money(context);
  }
  context.position += name->words;
  const CurrencyRates& rates = context.config().currency_rates;
  // The first amount converted at the configured rates. For "2 USD to EUR" that is the worth of 2
  // USD, and the division in exchange_rate brings it back to one.
  return TextUnitQuantity{TRY(convert_currency(other.value, other.unit, *code, rates)), *code};
}

/// "USD to EUR", "2 USD to 3 EUR".
RuleOutcome exchange_rate(ParserContext& context) {
  const TextUnitQuantity from = TRY(parse_money(context));
  TRY(expect_word(context, {"to"}, kExchangeRate));
  const TextUnitQuantity to = TRY(parse_worth(context, from));
  ++context.operation_count;
  // "2 USD to 3 EUR" gives 3 / 2 = 1.5 EUR for one USD. A zero first amount is left to
  // checked_divide.
  return CurrencyPairRate{TRY(checked_divide(to.value, from.value)), to.unit, from.unit};
}

constexpr Sentence kSentences[] = {
    {"rate for", exchange_rate},
    {"exchange rate from", exchange_rate},
    {"exchange rate for", exchange_rate},
};

}  // namespace

RuleOutcome rule_exchange_rate(ParserContext& context, LookAhead words) {
  return read_sentence(kSentences, context, words);
}

}  // namespace calculator
