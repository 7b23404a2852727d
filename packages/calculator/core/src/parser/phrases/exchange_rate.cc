// "exchange rate from USD to EUR", "whole weeks until christmas", "hours in 2024-03-10", "year %".
#include <algorithm>

#include "calendar/date_difference.h"
#include "calendar/period_progress.h"
#include "parser/phrases/sentence.h"

namespace calculator {
namespace {

constexpr std::string_view kExchangeRate = "exchange rate";

Result<TextUnitQuantity> parse_money(ParserContext& context) {
  return expect_kind<TextUnitQuantity>(TRY(parse_primary(context)), kExchangeRate);
}

/// "EUR", "€", "japanese yen".
std::optional<NamedUnit> currency_at(const ParserContext& context) {
  if (const auto* sign = context.peek_as<token::CurrencyCode>()) return NamedUnit{sign->code, 1};
  return longest_unit_or_currency_at(context);
}

/// Without an amount the currency stands for what the other side is worth.
Result<TextUnitQuantity> parse_worth(ParserContext& context, const TextUnitQuantity& other) {
  const std::optional<NamedUnit> name = currency_at(context);
  const auto* code = name ? std::get_if<std::string>(&name->unit) : nullptr;
  if (code == nullptr || context.peek_as<token::Number>(name->words) != nullptr ||
      context.peek_is(Symbol::Minus, name->words)) {
    return parse_money(context);
  }
  context.position += name->words;
  const CurrencyRates& rates = context.config().currency_rates;
  return TextUnitQuantity{TRY(convert_currency(other.value, other.unit, *code, rates)), *code};
}

/// "USD to EUR", "2 USD to 3 EUR".
RuleOutcome exchange_rate(ParserContext& context) {
  const TextUnitQuantity from = TRY(parse_money(context));
  TRY(expect_word(context, {"to"}, kExchangeRate));
  const TextUnitQuantity to = TRY(parse_worth(context, from));
  ++context.operation_count;
  return CurrencyPairRate{TRY(checked_divide(to.value, from.value)), to.unit, from.unit};
}

/// Whatever the other sentences answer, without the started unit.
RuleOutcome whole_interval(ParserContext& context) {
  const std::string_view words[] = {context.token_source_text(), context.token_source_text(1)};
  if (!counting_unit(words)) return not_mine;
  const std::optional<CalcValue> interval = TRY(try_phrase_rules(context));
  const auto* quantity = interval ? std::get_if<Quantity>(&*interval) : nullptr;
  if (quantity == nullptr) return error_unrecognized("whole interval");
  return Quantity{quantity->value.truncated(), quantity->unit};
}

constexpr Sentence kSentences[] = {
    {"rate for", exchange_rate},
    {"exchange rate from", exchange_rate},
    {"exchange rate for", exchange_rate},
    {"whole", whole_interval},
};

/// "hours in 2024-03-10": every day has 24, also when the clocks change.
Reading<CalcValue> units_in_date(ParserContext& context) {
  if (!context.peek_word_is(1, "in") || !context.peek_as<token::NumericDate>(2)) return not_mine;
  const std::optional<UnitRow> unit = context.unit_word_at(1);
  if (!unit || unit_at(*unit).type != UnitType::Duration) return not_mine;
  Attempt attempt(context);
  context.position += 2;
  const std::optional<CalcValue> date = TRY(evaluate_date_expression(context));
  if (!date || !std::holds_alternative<Date>(*date) || lookahead_date_range(context)) {
    return not_mine;
  }
  attempt.keep();
  ++context.operation_count;
  return convert_to_unit(Quantity{1, {"days"_unit}}, {*unit},
                         context.config().conversion_settings());
}

/// "year %": how much of it is over.
Reading<CalcValue> period_progress(ParserContext& context) {
  constexpr std::pair<UnitRow, std::string_view> kPeriods[] = {
      {"days"_unit, "day"},
      {"weeks"_unit, "week"},
      {"months"_unit, "month"},
      {"years"_unit, "year"},
  };
  if (!context.peek_is(Symbol::Percent, 1) || !context.is_last(1)) return not_mine;
  const std::optional<UnitRow> unit = context.unit_word_at(1);
  const auto* period =
      std::ranges::find_if(kPeriods, [&](const auto& row) { return row.first == unit; });
  if (period == std::end(kPeriods)) return not_mine;
  context.position += 2;
  ++context.operation_count;
  const LocaleProfile& locale = context.config().locale;
  const double elapsed = TRY(period_elapsed_fraction(period->second, locale.first_weekday,
                                                     locale.calendar, context.clock()));
  return Percentage{TRY(decimal_from_f64(elapsed))};
}

}  // namespace

RuleOutcome rule_exchange_rate(ParserContext& context, LookAhead words) {
  if (auto outcome = TRY(read_sentence(kSentences, context, words))) return outcome;
  if (auto value = TRY(units_in_date(context))) return *std::move(value);
  return period_progress(context);
}

}  // namespace calculator
