// What money of one year is worth in another: "what was $100 worth in 1990", "$100 in 1990 today".
#include <algorithm>

#include "facts/facts.h"
#include "parser/parser.h"

namespace calculator {
namespace {

/// A year of the question. Prices are known up to a last year, which stands for "now" from then on.
struct PriceYear {
  int year = 0;
  int prices = 0;
};

PriceYear year_now(const ParserContext& context) {
  const int year = context.clock().current_year();
  return {year, std::min(year, kLastPriceYear)};
}

/// A date, of which the year counts.
Reading<PriceYear> parse_date_year(ParserContext& context) {
  const bool now = context.peek_word_is(0, "today") || context.peek_word_is(0, "now");
  Attempt attempt(context);
  const std::optional<DateValue> date = TRY(only_date(evaluate_date_expression(context)));
  if (!date) return not_mine;
  attempt.keep();
  if (now) return year_now(context);
  return PriceYear{date->date.year, date->date.year};
}

Reading<PriceYear> parse_year(ParserContext& context) {
  const auto* number = context.peek_as<token::Number>();
  if (number != nullptr && number->value.is_integer() && number->value >= 1000 &&
      number->value <= 9999) {
    ++context.position;
    const int year = static_cast<int>(number->value.to_int128());
    return PriceYear{year, year};
  }
  return parse_date_year(context);
}

/// A plain number or money. What can't be read is no amount, so that other sentences get their
/// turn.
std::optional<CalcValue> parse_amount(ParserContext& context) {
  CalcResult amount = parse_prefix_operand(context);
  if (!amount || (!std::holds_alternative<Number>(*amount) &&
                  !std::holds_alternative<TextUnitQuantity>(*amount))) {
    return std::nullopt;
  }
  return *std::move(amount);
}

/// Prices are known in dollars only.
CalcResult adjust_amount(ParserContext& context, CalcValue amount, PriceYear from, PriceYear to) {
  const auto* money = std::get_if<TextUnitQuantity>(&amount);
  if (money != nullptr && money->unit != "USD") return error_no_value();
  const Decimal adjusted =
      TRY(adjust_for_inflation(*value_magnitude(amount), from.prices, to.prices));
  ++context.operation_count;
  return value_with_magnitude(amount, adjusted);
}

/// "at 3%", "assuming 3% inflation".
CalcResult deflate_amount(ParserContext& context, CalcValue amount,
                          const std::optional<PriceYear>& to) {
  const CalcValue value = TRY(parse_expression_bp(context, kPhraseOperand));
  const auto* rate = std::get_if<Percentage>(&value);
  if (rate == nullptr || !to) return error_unrecognized("inflation");
  context.eat_word("inflation");
  const Decimal deflated = TRY(deflate_by_annual_rate(
      *value_magnitude(amount), year_now(context).year, to->year, rate->value));
  ++context.operation_count;
  return value_with_magnitude(amount, deflated);
}

/// "what was $100 worth in 1990", "value of $100 from 1990 in 2020", "what will $100 be worth in
/// 2040 at 3%", "purchasing power of ...".
Reading<CalcValue> parse_question(ParserContext& context) {
  Attempt attempt(context);
  const bool what = context.eat_word("what");
  bool future = false;
  if (what) {
    future = context.peek_word_is(0, "will");
    context.eat_any_word({"is", "was", "will"});
  } else if (!context.eat_word("value")) {
    if (!context.eat_words({"purchasing", "power"})) return not_mine;
    future = true;
  }
  if (!what) context.eat_word("of");
  std::optional<CalcValue> amount = parse_amount(context);
  if (!amount) return not_mine;

  if (future) context.eat_word("be");
  const bool worth = context.eat_word("worth");
  std::optional<PriceYear> from;
  if (context.eat_word("from") || (what && !future && !worth && context.eat_word("in"))) {
    from = TRY(parse_year(context));
    if (!from) return not_mine;
  } else if (!future && context.peek_as<token::NumericDate>() != nullptr) {
    from = TRY(parse_date_year(context));
  }
  context.eat_word("worth");
  context.eat_word("in");
  const std::optional<PriceYear> to = TRY(parse_year(context));

  if (context.eat_any_word({"with", "given", "assuming"}) || eat_at_sign(context)) {
    return attempt.keep(TRY(deflate_amount(context, *std::move(amount), to)));
  }
  if (!from && !to) return not_mine;
  const PriceYear now = year_now(context);
  return attempt.keep(
      TRY(adjust_amount(context, *std::move(amount), from.value_or(now), to.value_or(now))));
}

/// "$100 in 1990 is worth what today", "$100 is worth what in 1990", "$100 today in 1990".
Reading<CalcValue> parse_worth_of_amount(ParserContext& context) {
  Attempt attempt(context);
  std::optional<CalcValue> amount = parse_amount(context);
  if (!amount) return not_mine;
  PriceYear from = year_now(context);
  std::optional<PriceYear> to;
  const bool from_today = context.peek_words_are(0, {"from", "today"});
  if (!from_today && context.eat_any_word({"from", "in"})) {
    const std::optional<PriceYear> written = TRY(parse_year(context));
    if (!written) return not_mine;
    from = *written;
    while (context.eat_any_word({"is", "was", "what", "worth"})) continue;
    context.eat_word("in");
    to = TRY(parse_year(context));
    if (!to && context.eat_word("dollars")) {
      context.annotate_token(context.position - 1, "unit");
      to = year_now(context);
    } else if (!to && context.at_end()) {
      to = year_now(context);
    }
  } else {
    if (context.eat_any_word({"is", "was"})) {
      context.eat_word("worth");
      context.eat_word("what");
    } else {
      context.eat_word("from");
      if (!context.eat_word("today")) return not_mine;
    }
    context.eat_word("in");
    to = TRY(parse_year(context));
  }
  if (!to) return not_mine;
  return attempt.keep(TRY(adjust_amount(context, *std::move(amount), from, *to)));
}

/// "worth", "today" or a date, without which an amount alone asks for nothing of the kind.
bool worth_ahead(const ParserContext& context) {
  for (std::uint32_t offset = 1; context.peek(offset) != nullptr; ++offset) {
    const std::string_view word = context.token_source_text(offset);
    if (word == "worth" || word == "today" || context.peek_as<token::NumericDate>(offset)) {
      return true;
    }
  }
  return false;
}

}  // namespace

Reading<CalcValue> parse_inflation_phrase(ParserContext& context) {
  if (!context.token_source_text().empty()) return parse_question(context);
  return worth_ahead(context) ? parse_worth_of_amount(context) : not_mine;
}

}  // namespace calculator
