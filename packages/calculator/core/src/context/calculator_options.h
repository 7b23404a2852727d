// The host's options as they were given, and the configuration that they make.
#pragma once

#include <cstdint>
#include <expected>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "context/calculator_config.h"
#include "text/json.h"

namespace calculator {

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

/// By currency code.
using HostRates = std::map<std::string, double, std::less<>>;

/// The host's options that concern calculation, as they were given.
struct CalculatorOptions {
  std::string locale = {};
  InputMode input_mode = InputMode::Calculator;
  HostRates rates = {};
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
CurrencyRates rates_from_host(const HostRates& rates);

}  // namespace calculator
