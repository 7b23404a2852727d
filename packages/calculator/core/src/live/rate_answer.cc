/*
 * Answers a conversion at the rate of a past day once that rate has been fetched. The line is read
 * again with read_rate_phrase, the same reader that works out the request, and amount, target unit
 * and highlighting come from that second reading. The rate is used only if the line still leads to
 * the same request.
 */
#include "engine/descriptions.h"
#include "format/money.h"
#include "live/answers.h"
#include "live/rate_phrase.h"

namespace calculator {

Result<EvaluationOutcome> answer_past_rate(std::string_view line,
                                           const HistoricalRateRequest& request,
                                           const HistoricalRateData& data,
                                           const EvaluationContext& context) {
  std::optional<RatePhrase> phrase = read_rate_phrase(line, context);
  if (!phrase) return error_unrecognized("historical currency");
  const Result<Decimal> rate = exact_decimal_from_f64(data.rate);
  // The date in the line can depend on the current day, as in "monday", so a later reading may ask
  // for another day. Then the fetched rate doesn't belong to the line, and there is no value.
  if (phrase->request != request || !rate || data.rate <= 0) return error_no_value();

  const LocaleProfile& locale = context.config().locale;
  const CurrencyRates& rates = context.config().currency_rates;
  Decimal value = TRY(checked_multiply(phrase->amount, *rate));
  std::string text;
  JsonText unit;
  if (phrase->minor_unit) {
    // The rate is for the main unit, so an answer in cents needs a hundred times as much: 100 at a
    // rate of 0.9 is 90, or 9000 cents. An overflow is returned as an error by TRY.
    value = TRY(checked_multiply(value, 100));
    text = format_amount(value, phrase->minor_unit->word, locale);
    unit = describe_minor_currency(*phrase->minor_unit, request.to, rates);
  } else {
    text = format_currency_amount(value, request.to, locale);
    unit = describe_currency(request.to, rates);
  }
  return EvaluationOutcome{.description = std::move(text),
                           .result = {{"unit", unit}, {"value", describe_number(value)}},
                           .metadata = {{"fromUnit", describe_currency(request.from, rates)},
                                        {"quantity", describe_number(phrase->amount)},
                                        {"toUnit", unit},
                                        {"type", "conversion"}},
                           .tokens = std::move(phrase->tokens),
                           .type = "unitExpression"};
}

}  // namespace calculator
