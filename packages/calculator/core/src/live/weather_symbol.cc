/*
 * Finds the picture for a condition code in a constant table that holds one name for the day and
 * one for the night. weather_symbol takes the entry whose code equals the text exactly and falls
 * back to "cloudy". The names are views of string literals, so callers may keep them as long as
 * they like.
 */
#include "live/weather_symbol.h"

#include <algorithm>

namespace calculator {
namespace {

struct ConditionSymbol {
  std::string_view code;
  std::string_view by_day;
  std::string_view by_night;

  constexpr ConditionSymbol(std::string_view code, std::string_view by_day,
                            std::string_view by_night)
      : code(code), by_day(by_day), by_night(by_night) {}
  // For codes whose picture is the same by day and by night; just the first four entries of the
  // table differ.
  constexpr ConditionSymbol(std::string_view code, std::string_view always)
      : ConditionSymbol(code, always, always) {}
};

/// The codes are compared as they are; the service spells "lightss..." so.
constexpr ConditionSymbol kSymbols[] = {
    {"fair", "mostlyClear", "moon"},
    {"clearsky", "clear", "moon"},
    {"mostlycloudy", "mostlyCloudy", "cloudy"},
    {"partlycloudy", "partlyCloudy", "cloudy"},
    {"cloudy", "overcast"},
    {"fog", "fog"},
    {"wind", "wind"},
    {"frigid", "snowflake"},
    {"lightrain", "drizzle"},
    {"rain", "rain"},
    {"heavyrain", "rain"},
    {"rainshowers", "rain"},
    {"lightrainshowers", "rain"},
    {"heavyrainshowers", "rain"},
    {"snow", "snow"},
    {"lightsnow", "snow"},
    {"heavysnow", "snow"},
    {"snowshowers", "snow"},
    {"lightsnowshowers", "snow"},
    {"heavysnowshowers", "snow"},
    {"sleet", "sleet"},
    {"lightsleet", "sleet"},
    {"heavysleet", "sleet"},
    {"sleetshowers", "sleet"},
    {"lightsleetshowers", "sleet"},
    {"heavysleetshowers", "sleet"},
    {"lightrainandthunder", "thunderstorm"},
    {"rainandthunder", "thunderstorm"},
    {"heavyrainandthunder", "thunderstorm"},
    {"lightrainshowersandthunder", "thunderstorm"},
    {"rainshowersandthunder", "thunderstorm"},
    {"heavyrainshowersandthunder", "thunderstorm"},
    {"lightsleetandthunder", "thunderstorm"},
    {"sleetandthunder", "thunderstorm"},
    {"heavysleetandthunder", "thunderstorm"},
    {"lightssleetshowersandthunder", "thunderstorm"},
    {"sleetshowersandthunder", "thunderstorm"},
    {"heavysleetshowersandthunder", "thunderstorm"},
    {"lightsnowandthunder", "thunderstorm"},
    {"snowandthunder", "thunderstorm"},
    {"heavysnowandthunder", "thunderstorm"},
    {"lightssnowshowersandthunder", "thunderstorm"},
    {"snowshowersandthunder", "thunderstorm"},
    {"heavysnowshowersandthunder", "thunderstorm"},
};

}  // namespace

std::string_view weather_symbol(const std::optional<std::string>& condition_code, bool is_night) {
  // Views the caller's string without copying it. An absent code becomes an empty view, which
  // matches no entry and so takes the same way as an unknown code.
  const std::string_view code = condition_code ? *condition_code : std::string_view();
  const auto* symbol = std::ranges::find(kSymbols, code, &ConditionSymbol::code);
  // The fallback doesn't depend on is_night. By night "partlycloudy" gives "cloudy" as well, so
  // that name alone doesn't show that a code was unknown.
  if (symbol == std::end(kSymbols)) return "cloudy";
  return is_night ? symbol->by_night : symbol->by_day;
}

}  // namespace calculator
