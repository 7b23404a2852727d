/*
 * Reads a text as one question about the weather and builds the request for it. Words for a time
 * are split off at the end or the start, then a known phrase is looked for at the start and after
 * that at the end, and what remains is the place. A time that the forecast can't answer for the
 * measure gives no request. A place after "in", "at" or "for" may be unknown, while any other must
 * be "here" or have a record. The text views point into the caller's text, and the request copies
 * the location.
 */
#include "live/weather_question.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <limits>

#include <fmt/format.h>

#include "locale/locale_profile.h"
#include "places/place.h"
#include "text/ascii.h"
#include "text/unicode.h"
#include "text/words.h"

namespace calculator {
namespace {

// The first row that fits wins, so a longer phrase must come before a shorter one that it begins
// with. With "high" before "high temperature", the text "high temperature in Oslo" would leave
// "temperature in Oslo" as the place and be refused.
constexpr auto kAttributes = std::to_array<WeatherAttribute>({
    {"chance of rain", WeatherFunction::PrecipitationChance},
    {"pressure direction", WeatherFunction::PressureDirection},
    {"wind direction", WeatherFunction::WindDirection},
    {"cloud cover", WeatherFunction::CloudCover},
    {"dew point", WeatherFunction::DewPoint},
    {"uv index", WeatherFunction::UvIndex},
    {"moon rise", WeatherFunction::Moonrise},
    {"moon set", WeatherFunction::Moonset},
    {"moonrise", WeatherFunction::Moonrise},
    {"moonset", WeatherFunction::Moonset},
    {"precipitations", WeatherFunction::Precipitation},
    {"precipitation", WeatherFunction::Precipitation},
    {"rainfall", WeatherFunction::RainfallAmount},
    {"rain", WeatherFunction::RainfallAmount},
    {"snowfall", WeatherFunction::SnowfallAmount},
    {"snow", WeatherFunction::SnowfallAmount},
    {"visibility", WeatherFunction::Visibility},
    {"pressure", WeatherFunction::Pressure},
    {"apparent temperature", WeatherFunction::ApparentTemperature},
    {"apparent temp", WeatherFunction::ApparentTemperature},
    {"feels like", WeatherFunction::ApparentTemperature},
    {"high temperature", WeatherFunction::HighTemperature},
    {"high temp", WeatherFunction::HighTemperature},
    {"high", WeatherFunction::HighTemperature},
    {"max temperature", WeatherFunction::HighTemperature},
    {"max temp", WeatherFunction::HighTemperature},
    {"low temperature", WeatherFunction::LowTemperature},
    {"low temp", WeatherFunction::LowTemperature},
    {"low", WeatherFunction::LowTemperature},
    {"min temperature", WeatherFunction::LowTemperature},
    {"min temp", WeatherFunction::LowTemperature},
    {"current temperature", WeatherFunction::CurrentTemperature},
    {"temperature", WeatherFunction::CurrentTemperature},
    {"temp", WeatherFunction::CurrentTemperature},
    {"weather conditions", WeatherFunction::Conditions},
    {"weather", WeatherFunction::Conditions},
    {"humidity", WeatherFunction::Humidity},
    {"wind speed", WeatherFunction::WindSpeed},
    {"wind", WeatherFunction::WindSpeed},
    {"sunrise", WeatherFunction::Sunrise},
    {"sunset", WeatherFunction::Sunset},
});

/// The time that a question asks for: now, when nothing is set.
struct WeatherTime {
  bool later = false;  // somewhere in the forecast that each answer shows
  std::optional<ForecastPeriod> period = {};
  std::optional<std::uint32_t> hours_ahead = {};
};
/// Neither the past nor a whole month is in a forecast.
constexpr WeatherTime kNoForecast{.later = true, .hours_ahead = 0};

// The text is a view into what was split, so it must not outlive that.
struct TimedText {
  std::string_view text;  // without the words for the time
  WeatherTime time;
};

/// Numbers that are too large become the largest, which no forecast reaches.
std::optional<std::uint32_t> parse_count(std::string_view digits) {
  std::uint32_t count = 0;
  const char* end = digits.data() + digits.size();
  // For a number that is too large, from_chars still moves `stop` past all its digits, so
  // "99999999999" passes the next test and becomes the largest value. An empty text or "3x" gives
  // nothing.
  const auto [stop, error] = std::from_chars(digits.data(), end, count);
  if (stop != end || error == std::errc::invalid_argument) return std::nullopt;
  return error == std::errc() ? count : std::numeric_limits<std::uint32_t>::max();
}

std::optional<WeatherTime> time_ahead(std::string_view count, std::string_view unit) {
  const bool days = is_one_of(unit, {"day", "days", "week", "weeks"});
  if (!days && !is_one_of(unit, {"h", "hr", "hrs", "hour", "hours"})) return std::nullopt;
  // The count is read for days too, although it isn't kept, so that "in many days" is no time.
  const auto number = parse_count(count);
  if (!number) return std::nullopt;
  // "in 3 hours" keeps its number, but "in 3 days" just becomes some later time.
  return days ? WeatherTime{.later = true} : WeatherTime{.hours_ahead = number};
}

bool is_month(std::string_view word) {
  return month_from_english_name(to_ascii_lower(word)).has_value();
}

/// "friday", "tonight", "12 june", "2026-06-12", or the "week" of "next week".
bool names_day(std::span<const std::string_view> words) {
  static const LocaleProfile kEnglish;  // like all words of these questions
  // Looks at the first character alone, so "12th" passes as well. The word must not be empty.
  const auto is_number = [](std::string_view word) { return is_ascii_digit(word.front()); };
  if (words.size() == 1) {
    const std::string_view word = words[0];
    // A bare "12" is no day, but "12/6" is.
    if (is_number(word)) return word.find_first_of("-/.") != word.npos;
    return is_one_of(word, {"tonight", "week", "weekend"}) || parse_weekday_name(kEnglish, word);
  }
  return words.size() == 2 && ((is_number(words[0]) && is_month(words[1])) ||
                               (is_month(words[0]) && is_number(words[1])));
}

// Needs one to three words. Single words are settled before the branches that look at a second
// one, and each call to itself drops a leading word, so it ends.
std::optional<WeatherTime> parse_weather_time(std::span<const std::string_view> words) {
  const auto is = [words](std::size_t index, std::string_view text) {
    return equal_ignoring_case(words[index], text);
  };
  if (words.size() == 1) {
    if (is_one_of(words[0], {"now", "today"})) return WeatherTime{};
    if (is(0, "tomorrow")) return WeatherTime{.period = ForecastPeriod::Tomorrow};
    // Must come before names_day, which also knows "weekend" but would lose the period. "this
    // weekend" gets here by way of the call below, while "next weekend" is just later.
    if (is(0, "weekend")) return WeatherTime{.period = ForecastPeriod::ThisWeekend};
    if (is(0, "yesterday")) return kNoForecast;
  }
  if (names_day(words)) return WeatherTime{.later = true};
  if (words.size() == 1) return std::nullopt;
  // Drops one word and reads the rest: "for the weekend" becomes "the weekend" and then "weekend".
  if (is_one_of(words[0], {"for", "on", "at", "the", "this"})) {
    return parse_weather_time(words.subspan(1));
  }
  if (is_one_of(words[0], {"next", "last"}) && names_day(words.subspan(1))) {
    return is(0, "last") ? kNoForecast : WeatherTime{.later = true};
  }
  if (!is(0, "in")) return std::nullopt;
  if (words.size() == 2) {
    if (is_month(words[1])) return kNoForecast;
    // Splits "3h" into "3" and "h". If all are digits, find_first_not_of gives npos and the size
    // is used, so "in 42" has an empty unit and is no time.
    const std::size_t digits = std::min(words[1].find_first_not_of("0123456789"), words[1].size());
    return time_ahead(words[1].substr(0, digits), words[1].substr(digits));
  }
  if (is_one_of(words[1], {"a", "an", "one"})) return time_ahead("1", words[2]);
  // from_chars doesn't accept a plus sign, so the one in "in +3 hours" is dropped first.
  return time_ahead(words[1].substr(words[1].starts_with('+') ? 1 : 0), words[2]);
}

constexpr std::size_t kMostTimeWords = 3;

/// The longest time, "on friday" rather than "friday". It must leave some text before it.
std::optional<TimedText> split_trailing_time(std::string_view text) {
  std::optional<TimedText> found;
  std::array<std::string_view, kMostTimeWords> words;
  // The array is filled from its back, so the last `count` words are in the order of the text. For
  // "rain on friday", "friday" is found first and leaves "rain on", then "on friday" replaces it
  // and leaves "rain".
  for (std::size_t count = 1; count <= words.size(); ++count) {
    const WordSplit split = split_last_word(text);
    if (split.rest.empty()) break;
    words[words.size() - count] = split.word;
    text = split.rest;
    if (const auto time = parse_weather_time(std::span(words).last(count))) {
      found = {text, *time};
    }
  }
  return found;
}

std::optional<TimedText> split_leading_time(std::string_view text) {
  std::optional<TimedText> found;
  std::array<std::string_view, kMostTimeWords> words;
  // The mirror image, filled from the front. In "in 3 hours in Oslo" neither "in" nor "in 3" is a
  // time, but all three words are, which leaves "in Oslo".
  for (std::size_t count = 1; count <= words.size(); ++count) {
    const WordSplit split = split_first_word(text);
    if (split.rest.empty()) break;
    words[count - 1] = split.word;
    text = split.rest;
    if (const auto time = parse_weather_time(std::span(words).first(count))) {
      found = {text, *time};
    }
  }
  return found;
}

/// Forecasts tell only some things, and reach twelve hours ahead.
bool is_forecast(WeatherFunction function, const WeatherTime& time) {
  // Without hours, conditions fit any time, and the other measures fit just the present.
  if (!time.hours_ahead) {
    return function == WeatherFunction::Conditions || (!time.period && !time.later);
  }
  const bool hourly =
      function == WeatherFunction::Conditions || function == WeatherFunction::CurrentTemperature ||
      function == WeatherFunction::WindSpeed || function == WeatherFunction::Precipitation;
  // The range also turns down kNoForecast, whose hours are 0, and counts that were too large to
  // read.
  return hourly && *time.hours_ahead >= 1 && *time.hours_ahead <= 12;
}

bool is_here(std::string_view place) { return equal_ignoring_case(place, "here"); }

/// Longer texts are no names, and may come by the hundred.
constexpr std::size_t kLongestName = 200;

/// "here" and "june" may begin a city's name and still mean no place.
const Place* find_weather_place(std::string_view text) {
  const bool is_name = text.size() <= kLongestName && !is_here(text) && !is_month(text);
  return is_name ? resolve_place_for_weather(text) : nullptr;
}

WeatherRequest build_request(WeatherFunction function, const WeatherTime& time,
                             std::string_view location, const Place* place) {
  WeatherRequest request{.function = function,
                         .forecast_period = time.period,
                         .hours_ahead = time.hours_ahead,
                         .location = std::string(location)};
  // Without a record the request still has the location as it was written, but no display name,
  // time zone or coordinates.
  if (place == nullptr) return request;
  request.display_location = place->country_name.empty()
                                 ? std::string(place->display_name)
                                 : fmt::format("{}, {}", place->display_name, place->country_name);
  request.time_zone = place->time_zone;
  // Coordinates are taken as a pair or not at all.
  if (place->latitude && place->longitude) {
    request.latitude = place->latitude;
    request.longitude = place->longitude;
  }
  return request;
}

/// What the text begins with.
const WeatherAttribute* leading_attribute(std::string_view text) {
  const auto leads = [text](const WeatherAttribute& attribute) {
    const std::size_t length = attribute.phrase.size();
    // substr stops at the end of a shorter text, which then doesn't match. The phrase must end the
    // text or have white space after it, so "rainbow" isn't "rain".
    return equal_ignoring_case(text.substr(0, length), attribute.phrase) &&
           (text.size() == length || find_white_space(text.substr(length)) == 0);
  };
  const auto* found = std::ranges::find_if(kAttributes, leads);
  return found == kAttributes.end() ? nullptr : found;
}

/// What follows "in", "at" or "for" at the start of the text.
std::optional<std::string_view> skip_preposition(std::string_view text) {
  // No preposition gives nothing, while a lone "in" gives an empty text. Callers must tell the two
  // apart.
  const WordSplit split = split_first_word(text);
  if (!is_one_of(split.word, {"in", "at", "for"})) return std::nullopt;
  return split.rest;
}

/// "in Smallville", "Oslo", "here", but not the "Pen" of "May Pen".
bool tells_place(std::string_view text) {
  return skip_preposition(text) || is_here(text) ||
         (text.size() <= kLongestName && resolve_place(text) != nullptr);
}

/// "weather in Oslo": `text` is what follows the phrase.
std::optional<WeatherRequest> read_place_after(WeatherFunction function, std::string_view text,
                                               std::optional<WeatherTime> time) {
  if (!time) {
    const auto timed = split_leading_time(text);
    // "in Mar del Plata" only begins like a time.
    const bool is_name =
        timed && timed->time.later && skip_preposition(text) && !tells_place(timed->text);
    if (timed && !is_name) {
      text = timed->text;
      time = timed->time;
    }
  }
  const auto named = skip_preposition(text);
  // A preposition with nothing after it introduces no place. It stays in the text and is looked up
  // like a name.
  const bool introduced = named && !named->empty();
  if (introduced) text = *named;

  if (time && !is_forecast(function, *time)) return std::nullopt;
  // A time without a place asks about "here". A phrase alone is no question.
  if (text.empty()) {
    if (!time) return std::nullopt;
    return build_request(function, *time, "here", nullptr);
  }
  const Place* place = find_weather_place(text);
  // "weather in Smallville" is accepted without a record, but "weather Smallville" isn't, since
  // any word could follow the phrase.
  if (!introduced && place == nullptr && !is_here(text)) return std::nullopt;
  return build_request(function, time.value_or(WeatherTime{}), text, place);
}

}  // namespace

std::span<const WeatherAttribute> weather_attributes() { return kAttributes; }

std::optional<WeatherRequest> read_weather_question(std::string_view text) {
  text = trim_question(text);
  // A time at the start is looked for when there is none at the end. "weather in Oslo tomorrow"
  // becomes "weather in Oslo" with the period Tomorrow.
  std::optional<TimedText> timed = split_trailing_time(text);
  if (!timed) timed = split_leading_time(text);
  std::optional<WeatherTime> time;
  if (timed) {
    text = timed->text;
    time = timed->time;
  }

  // A phrase at the start settles the matter: if its place can't be read, the phrases at the end
  // aren't tried.
  if (const WeatherAttribute* attribute = leading_attribute(text)) {
    const std::string_view place = trim_white_space(text.substr(attribute->phrase.size()));
    return read_place_after(attribute->function, place, time);
  }
  for (const auto& [phrase, function] : kAttributes) {
    if (text.size() <= phrase.size()) continue;
    const std::string_view before = text.substr(0, text.size() - phrase.size());
    if (!equal_ignoring_case(text.substr(before.size()), phrase)) continue;
    TimedText place{trim_white_space(before), time.value_or(WeatherTime{})};
    // Trimming removed nothing, so there is no space before the phrase: "terrain" doesn't end with
    // the word "rain".
    if (place.text.size() == before.size()) continue;
    // The time may also stand between the place and the phrase, as in "Oslo tomorrow weather".
    if (!time) place = split_trailing_time(place.text).value_or(place);
    if (!is_forecast(function, place.time)) return std::nullopt;
    const Place* record = find_weather_place(place.text);
    // No preposition introduces the name here, so it must be "here" or have a record. Otherwise
    // the next phrase is tried, which may split the text elsewhere.
    if (record != nullptr || is_here(place.text)) {
      return build_request(function, place.time, place.text, record);
    }
  }
  return std::nullopt;
}

// Checks just the form of the text and not whether the name is known or the time is in a forecast.
// It can therefore be asked about the whole rest of a line before the end of the question is
// found.
bool introduces_weather_place(std::string_view text) {
  if (const auto timed = split_leading_time(text)) text = timed->text;
  const WeatherAttribute* attribute = leading_attribute(text);
  if (attribute == nullptr) return false;
  text.remove_prefix(attribute->phrase.size());
  if (skip_preposition(text)) return true;
  // The time may come before the preposition, as in "weather tomorrow in Smallville".
  const auto timed = split_leading_time(text);
  return timed && skip_preposition(timed->text);
}

}  // namespace calculator
