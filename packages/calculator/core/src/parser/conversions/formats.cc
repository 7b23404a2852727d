// Words that ask for another form of the value: "hex", "fraction", "unix", "nearest half".
#include <algorithm>

#include "parser/conversions/target.h"
#include "text/string_map.h"
#include "units/musical_note.h"
#include "units/unit_factors.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// The text up to the separator, which is taken from `rest` with it.
std::string_view take_until(std::string_view& rest, char separator) {
  const std::string_view part = rest.substr(0, rest.find(separator));
  // The min keeps the cut inside the text when no separator is left. "a|b" loses two characters
  // and leaves "b"; then "b" loses one and leaves nothing.
  rest.remove_prefix(std::min(part.size() + 1, rest.size()));
  return part;
}

// `choices` is a copy of the view, so cutting it up here leaves the caller's phrase whole. The
// comparison is exact, including case.
bool is_choice(std::string_view choices, std::string_view word) {
  while (!choices.empty()) {
    if (take_until(choices, '|') == word) return true;
  }
  return false;
}

/// Steps over the words when they stand at the position. "a|b" is one of two words, "a?" may be
/// missing.
bool eat_phrase(ParserContext& context, std::string_view phrase) {
  // Counts the matched tokens apart from the position, which moves when the whole phrase has
  // matched. A failed phrase thus leaves the context as it was for the next one.
  std::uint32_t offset = 0;
  while (!phrase.empty()) {
    std::string_view choices = take_until(phrase, ' ');
    const bool optional = choices.ends_with('?');
    // The mark stands at the end of the group but covers all its choices: in "unit|units|si?" none
    // of the three words is required.
    if (optional) choices.remove_suffix(1);
    const bool found = is_choice(choices, context.token_source_text(offset));
    if (found) ++offset;
    // A missing optional word does not advance the offset, so the next group is tested against the
    // same token. "midi note? number?" also takes "midi number".
    if (!found && !optional) return false;
  }
  context.position += offset;
  return true;
}

// Numbers
// -------

/// The value without its unit. "1:30" and "9:00 to 17:30" count in hours, "45 min 30 s" in minutes.
Result<Decimal> plain_amount(const ParserContext& context, const CalcValue& value,
                             std::string_view format) {
  const CalcValue amount = TRY(in_written_unit(context, value));
  const Decimal magnitude = TRY(magnitude_for(amount, format));
  // Looks at the amount and not at the original value, since in_written_unit may have turned a
  // time into a quantity. What is still a time has its magnitude in seconds: "1:30" is 5400 / 3600
  // = 1.5.
  const bool time =
      std::holds_alternative<Timespan>(amount) || std::holds_alternative<Laptime>(amount);
  return time ? checked_divide(magnitude, kSecondsPerHour) : magnitude;
}

CalcResult to_fraction(ParserContext& context, const CalcValue& value) {
  return FlaggedDecimal{TRY(plain_amount(context, value, "fraction")), false};
}

CalcResult to_improper_fraction(ParserContext& context, const CalcValue& value) {
  // The same amount as in to_fraction; the flag alone tells the two forms apart.
  return FlaggedDecimal{TRY(plain_amount(context, value, "fraction")), true};
}

/// A number with a whole part and a fraction, a duration in mixed units.
CalcResult to_mixed(ParserContext& context, const CalcValue& value) {
  if (std::holds_alternative<Number>(value) || std::holds_alternative<FlaggedDecimal>(value) ||
      std::holds_alternative<MarkedNumber>(value)) {
    return to_fraction(context, value);
  }
  return duration_to_seconds_value(value);
}

CalcResult to_nearest(ParserContext& context, const CalcValue& value) {
  // The target is read from the tokens behind "nearest", so the phrase must have been eaten before
  // this runs.
  return round_to_target(value, TRY(parse_rounding_target(context)), RoundingMode::Nearest);
}

CalcResult to_decimal(ParserContext& context, const CalcValue& value) {
  return Number{TRY(plain_amount(context, value, "decimal"))};
}

// The radix is a template argument so that every instance has the plain signature the format table
// stores.
template <Radix radix>
CalcResult to_integer(ParserContext&, const CalcValue& value) {
  return to_integer_value(value, radix);
}

CalcResult to_radix(const CalcValue& value, const Decimal& radix) {
  if (radix == 2) return to_integer_value(value, Radix::Binary);
  if (radix == 8) return to_integer_value(value, Radix::Octal);
  // Base 10 gives an ordinary number and skips the integer conversion of its neighbours.
  if (radix == 10) return Number{TRY(magnitude_for(value, "base"))};
  if (radix == 16) return to_integer_value(value, Radix::Hexadecimal);
  // Runs before the cast to int, which therefore sees whole numbers from 3 to 36 and cannot
  // overflow. Bases such as 1, 2.5 and 37 end here.
  if (!radix.is_integer() || radix < 3 || radix > 36) return error_unrecognized("base");
  return convert_to_radix(value, static_cast<int>(radix.to_int128()));
}

/// In the base units of the International System.
CalcResult to_base_units(const CalcValue& value) {
  constexpr UnitRow kBaseUnits[] = {"meters"_unit,   "kilograms"_unit, "seconds"_unit,
                                    "amperes"_unit,  "kelvin"_unit,    "moles"_unit,
                                    "candelas"_unit, "bytes"_unit};
  // Checks the number of entries but not their order. kBaseUnits[i] must be the unit of
  // dimension[i], so a change to Dimension has to be repeated in this list.
  static_assert(std::size(kBaseUnits) == std::tuple_size_v<Dimension>);
  const BaseAmount amount = TRY(base_amount(value));
  UnitFactors factors;
  for (std::size_t i = 0; i < std::size(kBaseUnits); ++i) {
    // Each dimension with a nonzero exponent gives one factor: "1 km/h" has meters to the power 1
    // and seconds to the power -1.
    if (amount.dimension[i] != 0) factors.push_back({{kBaseUnits[i]}, amount.dimension[i]});
  }
  // Without any dimension there is no unit to convert to, so the base amount is returned as a
  // number.
  if (factors.empty()) return Number{amount.value};
  return convert_to_compound_unit(value, factors);
}

/// "255 in base 16", "1 km/h to base".
CalcResult to_base(ParserContext& context, const CalcValue& value) {
  // "base" is already eaten, so the current token is the one behind it. A number there is the
  // radix; anything else is left in place for the caller.
  const auto* radix = context.peek_as<token::Number>();
  if (radix == nullptr) return to_base_units(value);
  ++context.position;
  return to_radix(value, radix->value);
}

CalcResult to_scientific(ParserContext& context, const CalcValue& value) {
  context.output_format_chosen = true;
  return to_scientific_value(value);
}

CalcResult to_percentage_off(ParserContext& context, const CalcValue& value) {
  return apply_chained_percentages(context, value, "off");
}

// Angles and durations
// --------------------

/// A plain number counts degrees.
Result<Decimal> arc_seconds(const ParserContext& context, const CalcValue& value) {
  if (const auto* number = std::get_if<Number>(&value))
    return checked_multiply(number->value, 3600);
  const CalcValue angle =
      TRY(convert_to_unit(value, {"arcSeconds"_unit}, context.config().conversion_settings()));
  return *value_magnitude(angle);
}

CalcResult to_dms(ParserContext& context, const CalcValue& value) {
  // The flag is false for degrees and true for hours in to_hms; both start from a count of the
  // smallest part.
  return TRY(split_into_sixtieths(TRY(arc_seconds(context, value)), false));
}

CalcResult to_laptime(ParserContext&, const CalcValue& value) {
  const std::optional<Decimal> seconds = TRY(value_to_decimal(value));
  // An error from value_to_decimal has already been passed on. This is the other case, a value
  // that has no duration.
  if (!seconds) return error_unrecognized("laptime");
  return Laptime{*seconds};
}

CalcResult to_timespan(ParserContext& context, const CalcValue& value) {
  const CalcValue seconds =
      TRY(convert_to_unit(value, {"seconds"_unit}, context.config().conversion_settings()));
  return Timespan{*value_magnitude(seconds)};
}

// Instants
// --------

Result<std::int64_t> seconds_to_millis(const Decimal& seconds) {
  // Multiplying first keeps the fraction of a second: 1.5 becomes 1500. Both the product and the
  // step to 64 bits can fail.
  const auto millis = TRY(checked_multiply(seconds, 1000)).to_int64();
  if (!millis) return error_out_of_range();
  return *millis;
}

/// Milliseconds since 1970; a plain number counts seconds.
Result<std::int64_t> unix_millis(const CalcValue& value, const Clock& clock) {
  if (const auto* date = std::get_if<Date>(&value)) {
    return date_value_in_system_zone(date->date, clock);
  }
  if (const auto* timestamp = std::get_if<Timestamp>(&value)) {
    // A timestamp carries its own scale, so a count of 5 in seconds becomes 5000, while a count in
    // milliseconds is used as it is.
    return timestamp->milliseconds ? timestamp->count : seconds_to_millis(timestamp->count);
  }
  if (const auto* number = std::get_if<Number>(&value)) return seconds_to_millis(number->value);
  return error_unrecognized("timestamp");
}

CalcResult to_unix_milliseconds(ParserContext& context, const CalcValue& value) {
  return Timestamp{TRY(unix_millis(value, context.clock())), true};
}

CalcResult to_unix_seconds(ParserContext& context, const CalcValue& value) {
  // Numbers skip unix_millis: the detour through milliseconds would reject large counts that still
  // fit in 64 bits as seconds.
  if (const auto* number = std::get_if<Number>(&value)) {
    const auto seconds = number->value.to_int64();
    if (!seconds) return error_out_of_range();
    return Timestamp{*seconds, false};
  }
  const auto* timestamp = std::get_if<Timestamp>(&value);
  // Already in seconds, and returned untouched for the same reason of range.
  if (timestamp != nullptr && !timestamp->milliseconds) return *timestamp;
  // Integer division drops the part below a second: 1999 ms gives 1.
  return Timestamp{TRY(unix_millis(value, context.clock())) / 1000, false};
}

/// A date as it is, anything else as a time since 1970.
Result<DateValue> date_of(const CalcValue& value, const Clock& clock) {
  if (const auto* date = std::get_if<Date>(&value)) return date->date;
  const bool timestamp = std::holds_alternative<Timestamp>(value);
  // What is neither a date nor a timestamp gives its bare magnitude, counted in seconds: 90 stands
  // for 90000 ms after the start of 1970.
  const std::int64_t millis = TRY(timestamp ? unix_millis(value, clock)
                                            : seconds_to_millis(TRY(magnitude_for(value, "iso"))));
  return date_value_from_unix_millis(millis, DateDisplay::DateTimeSeconds, clock);
}

CalcResult to_iso_date(ParserContext& context, const CalcValue& value) {
  const auto* standard = context.peek_as<token::Number>();
  // "iso 8601" arrives as a word and a number, and the table entry eats the word alone. Any other
  // number stays for the caller.
  if (standard != nullptr && standard->value == 8601) ++context.position;
  DateValue date = TRY(date_of(value, context.clock()));
  date.iso_output = true;
  context.note_expression(note::Plain{});
  return Date{date};
}

/// Without the form of ISO 8601, and without the seconds that only that one shows.
Date plain_date(DateValue date) {
  const bool whole_minute =
      date.time_of_day && date.time_of_day->second == 0 && date.time_of_day->nanosecond == 0;
  // Seconds are dropped only if the date was in ISO form and they are zero. A date that shows
  // seconds without that form keeps them. The test reads iso_output, so it must come before the
  // reset below.
  if (date.iso_output && whole_minute && date.display == DateDisplay::DateTimeSeconds) {
    date.display = DateDisplay::DateTime;
  }
  date.iso_output = false;
  return {date};
}

/// Also "3 days to date": three days from now.
CalcResult to_date(ParserContext& context, const CalcValue& value) {
  const Clock& clock = context.clock();
  context.note_expression(note::Plain{});
  if (const auto* date = std::get_if<Date>(&value)) return plain_date(date->date);
  // Numbers and timestamps count from 1970, while the durations handled further down count from
  // now. The flag says whether the count is in milliseconds.
  if (const auto* number = std::get_if<Number>(&value)) {
    return timestamp_to_date_value(number->value, false, clock);
  }
  if (const auto* timestamp = std::get_if<Timestamp>(&value)) {
    return timestamp_to_date_value(timestamp->count, timestamp->milliseconds, clock);
  }
  const std::optional<Decimal> duration = TRY(value_to_decimal(value));
  if (!duration) return error_unrecognized("date");
  std::int64_t millis = 0;
  // The builtin returns true on overflow, where a plain signed addition would be undefined. "3
  // days" adds 259200 s, or 259200000 ms, to the current time.
  if (__builtin_add_overflow(clock.now_in_system_zone().unix_millis(),
                             TRY(seconds_to_millis(*duration)), &millis)) {
    return error_out_of_range();
  }
  return Date{TRY(date_value_from_unix_millis(millis, DateDisplay::DateTimeSeconds, clock))};
}

// The formats
// -----------

/// For conversions that look at the value alone.
template <CalcResult (*convert)(const CalcValue&)>
CalcResult with(ParserContext&, const CalcValue& value) {
  return convert(value);
}

struct Format {
  std::string_view phrase;  // as for eat_phrase; the first word is never optional
  CalcResult (*convert)(ParserContext&, const CalcValue&);
};
// Order matters: the search runs downwards and takes the first phrase that matches. "unix time?"
// also matches "unix" alone, so the longer "unix" phrases stand above it; otherwise "unix ms"
// would stop after one word and leave "ms" behind.
constexpr Format kFormats[] = {
    {"a fraction", to_fraction},
    {"fraction|frac", to_fraction},
    {"impfrac|improper frac|fraction?", to_improper_fraction},
    {"mixed frac|fraction|number?", to_mixed},
    {"nearest", to_nearest},
    {"decimal|number|num|dec", to_decimal},
    {"plain number", to_decimal},
    {"hex|hexadecimal", to_integer<Radix::Hexadecimal>},
    {"bin|binary", to_integer<Radix::Binary>},
    {"oct|octal", to_integer<Radix::Octal>},
    {"base", to_base},
    {"sci not?", to_scientific},
    {"scientific notation?", to_scientific},
    {"prefix", with<convert_to_optimal_prefix>},
    {"optimal unit|units|si?", with<convert_to_optimal_unit>},
    {"dms", to_dms},
    {"hms", to_hms},
    {"lap time", to_laptime},
    {"laptime", to_laptime},
    {"time span", to_timespan},
    {"timespan", to_timespan},
    {"time stamp", to_unix_seconds},
    {"timestamp", to_unix_seconds},
    {"unix ms|millis|milliseconds", to_unix_milliseconds},
    {"unix timestamp", to_unix_seconds},
    {"unix time stamp", to_unix_seconds},
    {"unix time?", to_unix_seconds},
    {"iso|iso8601", to_iso_date},
    {"date", to_date},
    {"note|pitch", with<frequency_to_note_name>},
    {"musical note", with<frequency_to_note_name>},
    {"midi note? number?", with<frequency_to_midi_note>},
    {"multiplier|multiple", parse_multiple},
    {"discount off", to_percentage_off},
};

/// The first format that may begin with each word.
TextMap<const Format*> map_first_words() {
  // try_emplace keeps the entry that is already there, so a word shared by several formats points
  // to the topmost one: "unix" leads to the "unix ms" entry. The search then goes on from there.
  TextMap<const Format*> formats;
  for (const Format& format : kFormats) {
    std::string_view phrase = format.phrase;
    std::string_view choices = take_until(phrase, ' ');
    while (!choices.empty()) formats.try_emplace(take_until(choices, '|'), &format);
  }
  return formats;
}

}  // namespace

CalcResult to_hms(ParserContext& context, const CalcValue& value) {
  if (const auto seconds = TRY(value_to_decimal(value)))
    return TRY(split_into_sixtieths(*seconds, true));
  // A value without a duration is read as an angle, with 24 hours to the full circle. 15 degrees
  // are 54000 arc seconds, and 54000 / 15 = 3600 seconds, or one hour.
  const Decimal seconds = TRY(checked_divide(TRY(arc_seconds(context, value)), 15));
  return TRY(split_into_sixtieths(seconds, true));
}

CalcResult apply_output_format(ParserContext& context, const CalcValue& value,
                               std::string_view word) {
  // Must come before the lookup, which reads the token at the position.
  skip_article_the(context, std::array{std::string_view("nearest")});
  // Built on the first call and then shared. Its pointers lead into the constexpr table, so they
  // stay valid.
  static const auto kByFirstWord = map_first_words();
  const auto first = kByFirstWord.find(context.token_source_text());
  if (first != kByFirstWord.end()) {
    // Goes on to the end of the table, past entries with other first words; these fail in
    // eat_phrase without moving the position. For "unix time" three entries fail before "unix
    // time?" fits. Once a phrase is eaten, its converter decides, even with an error.
    for (const Format* format = first->second; format != std::end(kFormats); ++format) {
      if (eat_phrase(context, format->phrase)) return format->convert(context, value);
    }
  }
  // No phrase matched, so the words are still unread, apart from an article skipped above.
  return convert_to_target(context, value, word);
}

}  // namespace calculator
