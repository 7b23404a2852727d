/*
 * Turns a fetched quote into money to calculate with and into JSON to show. The money fails on a
 * missing quote, a price that isn't positive or a currency without a rate, while the JSON just
 * leaves out what the quote lacks. The change of the day and the one outside trading hours go
 * through the same helper.
 */
#include "live/stock_quote.h"

#include "format/money.h"
#include "live/live.h"
#include "text/json.h"

namespace calculator {
namespace {

/// Copies what the quote has.
template <class T>
void add(Json& object, const char* name, const std::optional<T>& value) {
  if (value) object[name] = *value;
}

/// The rise or fall from one price to another, where it can be told.
void add_change(Json& object, double from, double to, const std::string& currency,
                const CalculatorConfig& config) {
  const Result<Decimal> previous = decimal_from_f64(from);
  const Result<Decimal> current = decimal_from_f64(to);
  if (!previous || !current) return;
  const Json change = stock_change_direction(*current, *previous, currency, config);
  // The keys of the change are merged into the object itself, beside its price or name, and not
  // nested under a key of their own.
  if (!change.is_null()) object.update(change);
}

/// The price outside trading hours; null where there is none to show.
Json describe_extended(const StockQuote& quote, const CalculatorConfig& config) {
  // An empty Json is null, by which describe_stock knows to leave out "extended".
  if (!quote.extended) return {};
  const Result<Decimal> price = decimal_from_f64(quote.extended->price);
  if (!price || !price->is_positive()) return {};
  Json result = {{"price", format_currency_amount(*price, quote.currency, config.locale)}};
  add(result, "session", quote.extended->session);
  add(result, "time", quote.extended->time);
  // Counted from the regular price, not from the previous close: from 100 to 102 is a rise, even
  // if the day before closed at 105.
  add_change(result, quote.price, quote.extended->price, quote.currency, config);
  return result;
}

}  // namespace

Result<TextUnitQuantity> stock_price(std::string_view symbol, const StockData& quote,
                                     const CalculatorConfig& config) {
  if (!quote) return Failure(std::in_place, ErrorKind::NoValue, std::string(symbol));
  // Comes before the currency check, so a price of 0 in an unknown currency is reported as no
  // value.
  if (quote->price <= 0) return error_no_value();
  if (!config.currency_rates.contains(quote->currency)) {
    return error_unknown_currency(quote->currency);
  }
  return TextUnitQuantity{TRY(decimal_from_f64(quote->price)), quote->currency};
}

JsonText describe_stock(std::string_view symbol, const StockQuote& quote,
                        const CalculatorConfig& config) {
  // The symbol in the quote wins over the one from the line, which only fills the gap.
  Json result = {{"type", "stockQuote"}, {"symbol", quote.symbol.value_or(std::string(symbol))}};
  add(result, "name", quote.name);
  add(result, "exchange", quote.exchange);
  add(result, "time", quote.time);
  if (quote.chart) result["chart"] = **quote.chart;
  if (quote.delayed) result["delayed"] = true;
  if (Json extended = describe_extended(quote, config); !extended.is_null()) {
    result["extended"] = std::move(extended);
  }
  if (quote.previous_close) {
    add_change(result, *quote.previous_close, quote.price, quote.currency, config);
  }
  return json_text(result);
}

}  // namespace calculator
