// Everything that the host has set for one calculator, as tokenizer, parser, evaluator and
// formatters read it.
#pragma once

#include <cstdint>
#include <memory>

#include "decimal/decimal.h"
#include "locale/locale_profile.h"
#include "time/clock.h"
#include "units/convert_value.h"
#include "units/money.h"

namespace calculator {

enum class InputMode : std::uint8_t { Calculator, DatePicker, DurationPicker, Color };

struct CalculatorConfig {
  LocaleProfile locale;
  CurrencyRates currency_rates;
  Decimal rem_to_px_rate = 16;
  Decimal work_hours_per_day = 8;
  InputMode input_mode = InputMode::Calculator;
  bool color_detection = false;
  bool stock_lookup = false;  // "$" tickers and the word "stock" are read
  bool slash_dates = true;    // "12/10/24" may be a date
  std::shared_ptr<const Clock> clock;

  ConversionSettings conversion_settings() const {
    return {currency_rates, rem_to_px_rate, work_hours_per_day, locale.measurement_system};
  }
  bool picks_dates() const {
    return input_mode == InputMode::DatePicker || input_mode == InputMode::DurationPicker;
  }
};

}  // namespace calculator
