// Conversions at the exchange rate of a past day: "100 USD to EUR on 2020-01-02".
#pragma once

#include <optional>
#include <string_view>

#include "context/evaluation_context.h"
#include "live/external_request.h"
#include "units/money.h"

namespace calculator {

struct RatePhrase {
  HistoricalRateRequest request;
  Decimal amount;  // to be converted
  /// The answer is wanted in cents or the like.
  std::optional<MinorCurrencyUnit> minor_unit;
  HighlightList tokens;  // the line cut up for highlighting
};

std::optional<RatePhrase> read_rate_phrase(std::string_view line, const EvaluationContext& context);

}  // namespace calculator
