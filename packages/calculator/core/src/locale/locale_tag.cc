// Locale tags ("de-CH", "en_US.UTF-8", "en-GB-u-ca-buddhist-fw-sun") into profiles.
#include <algorithm>
#include <vector>

#include "calendar/calendar_system.h"
#include "locale/locale_profile.h"
#include "locale/region_defaults.h"
#include "text/ascii.h"
#include "text/string_map.h"
#include "text/words.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// Lower case, "-" between the subtags, without the code set or modifier of a POSIX locale.
std::string normalize_tag(std::string_view tag) {
  // Without "@" or "." the search gives npos and the whole tag is kept. "en_US.UTF-8" becomes
  // "en-us".
  std::string result = to_ascii_lower(tag.substr(0, tag.find_first_of("@.")));
  std::ranges::replace(result, '_', '-');
  return result;
}

// The views point into the text, whose owner must outlive them. Even an empty text gives one empty
// subtag, so the caller may take front() without a check.
std::vector<std::string_view> split_subtags(std::string_view text) {
  std::vector<std::string_view> subtags;
  while (true) {
    const std::size_t end = text.find('-');
    subtags.push_back(text.substr(0, end));
    if (end == std::string_view::npos) return subtags;
    text.remove_prefix(end + 1);
  }
}

std::string_view region_subtag(const std::vector<std::string_view>& subtags) {
  const auto is_script = [](std::string_view subtag) {
    return subtag.size() == 4 && std::ranges::all_of(subtag, is_ascii_letter);
  };
  // A script of four letters pushes the region one place on: in "zh-hant-tw" it is at index 2, in
  // "de-ch" at 1. A tag with a language alone has an empty region.
  const std::size_t position = subtags.size() > 1 && is_script(subtags[1]) ? 2 : 1;
  return position < subtags.size() ? subtags[position] : std::string_view();
}

/// The keys of the tag's "-u-" extension, each with the subtags of three or more characters that
/// follow it. The last of several values counts.
TextMap<std::string_view> read_keywords(std::string_view tag) {
  TextMap<std::string_view> keywords;
  tag = tag.substr(0, tag.find("-x-"));  // what follows is for private use
  const std::size_t start = tag.find("-u-");
  if (start == std::string_view::npos) return keywords;

  std::string_view key;
  std::string_view value;
  for (const std::string_view subtag : split_subtags(tag.substr(start + 3))) {
    if (subtag.size() == 1) break;  // another extension
    // An empty subtag, as from two hyphens in a row, lands here too and empties the key, so values
    // are passed over until the next key. A key enters the map with its first value, not before.
    if (subtag.size() <= 2) {
      key = subtag;
      value = {};
    } else if (!key.empty()) {
      // The subtags of one value lie side by side in the tag, so the view is stretched from the
      // first to the end of this one, hyphens included, without a copy: "ca-islamic-civil" gives
      // "islamic" and then "islamic-civil".
      const char* begin = value.empty() ? subtag.data() : value.data();
      value = {begin, static_cast<std::size_t>(subtag.data() + subtag.size() - begin)};
      keywords[key] = value;
    }
  }
  return keywords;
}

template <class Value>
struct Choice {
  std::string_view name;
  Value value;
};
// An unknown or empty name gives the fallback, so a missing keyword and a misspelt one end up
// alike.
template <class Value, std::size_t count>
Value choose(const Choice<Value> (&choices)[count], std::string_view name, Value otherwise) {
  for (const auto& choice : choices) {
    if (choice.name == name) return choice.value;
  }
  return otherwise;
}

constexpr Choice<MeasurementSystem> kMeasurementSystems[] = {
    {"metric", MeasurementSystem::Metric},
    {"ussystem", MeasurementSystem::UsSystem},
    {"uksystem", MeasurementSystem::UkSystem},
};
constexpr Choice<MeasurementSystem> kRegionalSystems[] = {
    {"us", MeasurementSystem::UsSystem},
    {"gb", MeasurementSystem::UkSystem},
};
constexpr Choice<UnitRow> kTemperatureUnits[] = {
    {"celsius", "celsius"_unit},
    {"kelvin", "kelvin"_unit},
    {"fahrenhe", "fahrenheit"_unit},  // subtags have at most eight letters
};
constexpr Choice<bool> kHourCycles24[] = {
    {"h11", false}, {"h12", false}, {"h23", true}, {"h24", true}};
constexpr Choice<Weekday> kWeekdays[] = {{"mon", 1}, {"tue", 2}, {"wed", 3}, {"thu", 4},
                                         {"fri", 5}, {"sat", 6}, {"sun", 7}};
constexpr Choice<std::string_view> kLanguageCalendars[] = {{"th", "buddhist"}, {"fa", "persian"}};

// The position decides the month's number later, so January must come first. Languages other than
// these two get the English names.
std::vector<std::string> month_names(std::string_view language) {
  if (language == "de") {
    return {"Januar", "Februar", "März",      "April",   "Mai",      "Juni",
            "Juli",   "August",  "September", "Oktober", "November", "Dezember"};
  }
  if (language == "fr") {
    return {"janvier", "février", "mars",      "avril",   "mai",      "juin",
            "juillet", "août",    "septembre", "octobre", "novembre", "décembre"};
  }
  return {"January", "February", "March",     "April",   "May",      "June",
          "July",    "August",   "September", "October", "November", "December"};
}

}  // namespace

LocaleProfile parse_locale_tag(std::string_view tag) {
  // Owns the characters that the language, region, subtag and keyword views point to, so it must
  // live until the end of the function.
  const std::string normalized = normalize_tag(tag);
  const std::vector<std::string_view> subtags = split_subtags(normalized);
  const std::string_view language = subtags.front();
  const TextMap<std::string_view> keywords = read_keywords(normalized);
  const auto keyword = [&](std::string_view key) {
    const auto found = keywords.find(key);
    return found == keywords.end() ? std::string_view() : found->second;
  };

  std::string_view region = region_subtag(subtags);
  const std::string_view region_override = keyword("rg");  // "gbzzzz"
  // At least one character must stand before "zzzz"; "gbzzzz" gives "gb". The region is replaced
  // before its defaults are looked up, so currency, week, units and formats follow the override.
  const bool overridden = region_override.size() >= 5 && region_override.ends_with("zzzz");
  if (overridden) region = region_override.substr(0, region_override.size() - 4);

  LocaleProfile locale;
  locale.language = language;
  locale.locale_id = locale.language + "-" + std::string(region);
  locale.currency_code =
      keywords.contains("cu") ? to_ascii_upper(keyword("cu")) : region_currency(region);
  // A "ca" key in the tag wins over the language's calendar, so "th-u-ca-gregory" passes on
  // "gregory" and not "buddhist".
  const std::string_view calendar =
      keywords.contains("ca") ? keyword("ca") : choose(kLanguageCalendars, language, {});
  if (!calendar.empty()) locale.calendar = calendar_kind_from_identifier(calendar);
  locale.first_weekday = choose(kWeekdays, keyword("fw"), region_first_weekday(region));
  locale.measurement_system = choose(kMeasurementSystems, keyword("ms"),
                                     choose(kRegionalSystems, region, MeasurementSystem::Metric));
  // Needs the measurement system settled above: "en-gb-u-ms-ussystem" gives Fahrenheit, although
  // the region alone would give Celsius.
  locale.temperature_unit =
      choose(kTemperatureUnits, keyword("mu"),
             locale.measurement_system == MeasurementSystem::UsSystem ? "fahrenheit"_unit
                                                                      : "celsius"_unit);
  // English texts put the euro sign first, unless the user asked for the region's customs.
  locale.euro_symbol_after =
      region == "de" || (lists_word("fr es pt", region) && (language != "en" || overridden));

  const NumberFormat& numbers = regional_number_format(region, language);
  locale.decimal_separator = numbers.decimal;
  locale.decimal_comma = numbers.decimal != U'.';
  locale.grouping_separator = numbers.grouping;
  locale.input_grouping_separators = numbers.input_grouping;
  locale.minimum_grouping_digits = numbers.minimum_grouping_digits;

  locale.date_style = regional_date_style(region, language);
  // An empty region is not "us" either, so plain "en" gets the 24-hour clock.
  locale.hour_cycle_24 = choose(kHourCycles24, keyword("hc"), region != "us");
  locale.month_names = month_names(language);
  locale.weekday_names = {"Monday", "Tuesday",  "Wednesday", "Thursday",
                          "Friday", "Saturday", "Sunday"};
  // Must come last, since it builds the patterns and folded names from the date style, clock and
  // names set above.
  build_locale_patterns(locale);
  return locale;
}

}  // namespace calculator
