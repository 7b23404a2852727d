/*
 * Turns the options object that the host passes into a typed HostOptions, and answers which of the
 * host's fetchers can bring the data that a calculation asks for. Js<HostOptions>::read() takes
 * the properties one after another and leaves the locale profile and the input mode to their own
 * Js specializations; the first failure ends the whole read through TRY. It fills the Fetchers, on
 * which serving(), any() and can_serve() rest. An absent fetcher is an empty optional, not an
 * error.
 */
#include "options.h"

#include <algorithm>

#include "live/fetching.h"
#include "node-binding/json.h"
#include "node-binding/record.h"
#include "value/calc_value.h"

namespace numbrain {
namespace {

using binding::Choice;

// A row's position is the number of its enumerator, since Js<InputMode>::read() casts the one to
// the other. A row moved or inserted here alone would silently select another mode.
constexpr Choice kInputModeChoices[] = {
    {"Calculator", "calculator"},
    {"DatePicker", "datePicker"},
    {"DurationPicker", "durationPicker"},
    {"Color", "color"},
};

}  // namespace

const binding::Enumeration kInputModes = {"InputMode", kInputModeChoices};

// The answer refers to a member, so it lives no longer than this object. Each lambda names its
// return type, as it would otherwise return by value and leave the reference dangling. A new kind
// of request doesn't compile until it has a lambda here.
const std::optional<binding::Reference>& Fetchers::serving(
    const calculator::ExternalRequest& request) const {
  using Fetcher = const std::optional<binding::Reference>&;
  return std::visit(
      calculator::Overloaded{
          [&](const calculator::TravelTimeRequest&) -> Fetcher { return travel_time; },
          [&](const calculator::FlightRequest&) -> Fetcher { return flight; },
          [&](const calculator::WeatherRequest&) -> Fetcher { return weather; },
          [&](const calculator::PlaceRequest&) -> Fetcher { return place; },
          [&](const calculator::HistoricalRateRequest&) -> Fetcher { return historical_rate; },
          [&](const calculator::StockRequest&) -> Fetcher { return stock; },
      },
      request);
}

bool Fetchers::any() const {
  // A fetcher added to the struct must be added here by hand: the compiler doesn't notice one that
  // is left out.
  return travel_time || flight || place || weather || historical_rate || stock;
}

// No requests at all count as served, as all_of() is true of an empty span.
bool Fetchers::can_serve(std::span<const calculator::ExternalRequest> requests) const {
  return std::ranges::all_of(requests, [&](const calculator::ExternalRequest& request) {
    const auto* about_weather = std::get_if<calculator::WeatherRequest>(&request);
    // Weather for which needs_place() holds takes two functions: with a weather fetcher but no
    // place fetcher the answer is false.
    return serving(request) && (!about_weather || !needs_place(*about_weather) || place);
  });
}

}  // namespace numbrain

namespace binding {

using calculator::InputMode;
using calculator::LocaleProfileOptions;
using numbrain::HostOptions;
using numbrain::HostRates;

template <>
struct Js<InputMode> {
  static Result<InputMode> read(napi_env env, napi_value value) {
    // The second row has position 1 and so becomes the enumerator with the value 1.
    return static_cast<InputMode>(TRY(numbrain::kInputModes.position_of(env, value)));
  }
};

template <>
struct Js<LocaleProfileOptions> {
  static Result<LocaleProfileOptions> read(napi_env env, napi_value value) {
    using Texts = std::vector<std::string>;
    const Record record(env, value, "LocaleProfileOptions");
    LocaleProfileOptions profile;
    profile.decimal_separator = TRY(record.required<std::string>("decimalSeparator"));
    profile.grouping_separator = TRY(record.required<std::string>("groupingSeparator"));
    profile.input_grouping_separators = TRY(record.required<Texts>("inputGroupingSeparators"));
    profile.primary_grouping_size = TRY(record.required<std::uint32_t>("primaryGroupingSize"));
    profile.secondary_grouping_size = TRY(record.required<std::uint32_t>("secondaryGroupingSize"));
    profile.minimum_grouping_digits = TRY(record.required<std::uint32_t>("minimumGroupingDigits"));
    profile.date_style = TRY(record.required<std::string>("dateStyle"));
    profile.hour_cycle = TRY(record.required<std::string>("hourCycle"));
    profile.month_names = TRY(record.required<Texts>("monthNames"));
    profile.weekday_names = TRY(record.required<Texts>("weekdayNames"));
    profile.presentation = TRY(record.optional<calculator::Json>("presentation"));
    return profile;
  }
};

// The host notices in which order its options are read: a getter may throw.
Result<HostOptions> Js<HostOptions>::read(napi_env env, napi_value value) {
  const Record record(env, value, "CalculatorOptions");
  HostOptions options;
  // Both references point into the options that are returned, so filling them fills the result.
  numbrain::Fetchers& fetchers = options.fetchers;
  calculator::CalculatorOptions& calculation = options.calculation;
  fetchers.travel_time = TRY(record.optional<Reference>("travelTimeFetcher"));
  fetchers.flight = TRY(record.optional<Reference>("flightFetcher"));
  fetchers.place = TRY(record.optional<Reference>("placeFetcher"));
  fetchers.weather = TRY(record.optional<Reference>("weatherFetcher"));
  fetchers.historical_rate = TRY(record.optional<Reference>("historicalCurrencyRateFetcher"));
  options.unsupported_weather_functions =
      TRY(record.optional<std::vector<std::string>>("unsupportedWeatherFunctions"))
          .value_or(std::vector<std::string>());
  fetchers.stock = TRY(record.optional<Reference>("stockFetcher"));
  // Derived from the fetcher, so it must follow the line that reads it.
  calculation.has_stock_fetcher = fetchers.stock.has_value();
  calculation.locale = TRY(record.required<std::string>("locale"));
  calculation.input_mode =
      TRY(record.optional<InputMode>("inputMode")).value_or(InputMode::Calculator);
  calculation.rates = TRY(record.optional<HostRates>("rates")).value_or(HostRates());
  // This and the next four stay empty when absent, so that a missing number differs from 0; the
  // input mode, the rates and the color detection get a default here instead.
  calculation.rem_to_px_rate = TRY(record.optional<double>("remToPxRate"));
  calculation.work_hours_per_day = TRY(record.optional<double>("workHoursPerDay"));
  calculation.decimal_separator = TRY(record.optional<std::string>("decimalSeparator"));
  calculation.grouping_separator = TRY(record.optional<std::string>("groupingSeparator"));
  calculation.locale_profile = TRY(record.optional<LocaleProfileOptions>("localeProfile"));
  calculation.color_detection = TRY(record.optional<bool>("colorDetection")).value_or(false);
  return options;
}

}  // namespace binding
