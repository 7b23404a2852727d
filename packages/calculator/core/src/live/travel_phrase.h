// Questions about the way between two places: "travel time from Leeds to York", "drive to Oxford".
#pragma once

#include <optional>
#include <string_view>

#include "context/calculator_config.h"
#include "live/external_request.h"

namespace calculator {

struct TravelPhrase {
  TravelTimeRequest request;
  HighlightList tokens;  // the text cut up for highlighting
  /// The text may as well ask for something else: "time from 3pm to 5pm".
  bool uncertain = false;
};

/// The question that a text is, nothing more and nothing less.
std::optional<TravelPhrase> match_travel_phrase(std::string_view text);
/// As above; an uncertain one must not lead from or to what is rather a value than a place.
std::optional<TravelPhrase> match_checked_travel_phrase(std::string_view text,
                                                        const CalculatorConfig& config);

}  // namespace calculator
