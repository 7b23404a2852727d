// Everything that the host has set for one calculator, as tokenizer, parser, evaluator and
// formatters read it.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "decimal/decimal.h"
#include "locale/locale_profile.h"
#include "text/json.h"
#include "time/clock.h"
#include "units/conversion.h"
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

/// The host's own number and date conventions, before they are checked.
struct LocaleProfileOptions {
  std::string decimal_separator;
  std::string grouping_separator;
  std::vector<std::string> input_grouping_separators;
  std::uint32_t primary_grouping_size = 3;
  std::uint32_t secondary_grouping_size = 3;
  std::uint32_t minimum_grouping_digits = 1;
  std::string date_style;
  std::string hour_cycle;
  std::vector<std::string> month_names;
  std::vector<std::string> weekday_names;
  std::optional<Json> presentation;
};

/// The host's options that concern calculation, as they were given.
struct CalculatorOptions {
  std::string locale = {};
  InputMode input_mode = InputMode::Calculator;
  StringMap<double> rates = {};
  std::optional<double> rem_to_px_rate = {};
  std::optional<double> work_hours_per_day = {};
  std::optional<std::string> decimal_separator = {};
  std::optional<std::string> grouping_separator = {};
  std::optional<LocaleProfileOptions> locale_profile = {};
  bool color_detection = false;
  bool has_stock_fetcher = false;
};

/// Fails with the text for the host when the locale profile is invalid.
std::expected<CalculatorConfig, std::string> make_config(const CalculatorOptions& options,
                                                         std::shared_ptr<const Clock> clock);

/// The host's rates as decimals; numbers that no decimal can hold are left out.
CurrencyRates rates_from_host(const StringMap<double>& rates);

}  // namespace calculator
