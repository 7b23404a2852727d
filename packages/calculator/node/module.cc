// What the addon shows to JavaScript.
#include "calculator.h"
#include "calendar/calendar_samples.h"
#include "live/live.h"
#include "node-binding/exports.h"
#include "node-binding/json.h"

namespace numbrain {
namespace {

using binding::Function;
using binding::Member;
using binding::Result;

/// The names of the symbols that the host draws beside weather.
constexpr binding::Choice kWeatherConditionSymbols[] = {
    {"MostlyClear", "mostlyClear"},
    {"MostlyCloudy", "mostlyCloudy"},
    {"PartlyCloudy", "partlyCloudy"},
    {"Thunderstorm", "thunderstorm"},
    {"Drizzle", "drizzle"},
    {"Sleet", "sleet"},
    {"Snow", "snow"},
    {"Rain", "rain"},
    {"Fog", "fog"},
    {"Overcast", "overcast"},
    {"Cloudy", "cloudy"},
    {"Clear", "clear"},
    {"Moon", "moon"},
    {"Wind", "wind"},
    {"Snowflake", "snowflake"},
};

// Turns the calculator's own error into the binding's failure, passing on only its message.
Result<void> set_system_time_zone(std::string name) {
  const auto done = calculator::set_system_time_zone(name);
  if (!done) return binding::failure(done.error().message());
  return {};
}

Result<calculator::Json> locale_calendar_samples(std::string calendar) {
  return calculator::calendar_samples(calendar);
}

Result<std::optional<std::string>> parse_flight_designator(std::string text,
                                                           std::optional<bool> strict) {
  using enum calculator::FlightText;
  // Leaving strict out is the same as false and selects Any; only an explicit true selects
  // Certain.
  return calculator::parse_flight_designator(text, strict.value_or(false) ? Certain : Any);
}

// Fills the exports object step by step and returns that same object. TRY leaves at the first step
// that fails, so the members after it aren't added, and guarded receives the failure together with
// throw_error.
napi_value add_exports(napi_env env, napi_value object) {
  return binding::guarded(env, binding::throw_error, [&]() -> Result<napi_value> {
    const binding::Exports exports(env, object);
    TRY(exports.add_function<set_system_time_zone>("setSystemTimeZone"));
    TRY(exports.add_function<locale_calendar_samples>("localeCalendarSamples"));
    TRY(exports.add_function<parse_flight_designator>("parseFlightDesignator"));
    TRY(exports.add_enumeration({"WeatherConditionSymbol", kWeatherConditionSymbols}));
    TRY(exports.add_enumeration(kInputModes));
    // The strings are the names that JavaScript code uses, so they must stay when a C++ method is
    // renamed. buildProfile is marked as a getter: it is read as a property, whereas the others
    // are called.
    TRY(exports.add_class<Calculator>({
        {"buildProfile", Function<&Calculator::build_profile>::callback, Member::Getter},
        {"calculate", Function<&Calculator::calculate>::callback},
        {"externalFetchers", Function<&Calculator::external_fetchers>::callback},
        {"stockChange", Function<&Calculator::stock_change>::callback},
        {"supportedCurrencies", Function<&Calculator::supported_currencies>::callback},
        {"updateRates", Function<&Calculator::update_rates>::callback},
    }));
    return object;
  });
}

}  // namespace
}  // namespace numbrain

// Node.js finds this function by its exact name when it loads the addon, so extern "C" must keep
// the name unmangled. What it returns becomes the module's exports.
extern "C" NAPI_MODULE_EXPORT napi_value napi_register_module_v1(napi_env env, napi_value exports) {
  return numbrain::add_exports(env, exports);
}
