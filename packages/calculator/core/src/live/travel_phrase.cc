/*
 * Decides whether a whole text asks for the way between two places. Words for the mode and for
 * travel or time are taken off the ends, and what is left must be a route with a single separator.
 * A text with neither a mode nor a word for travel needs known places or a preposition, and is
 * marked uncertain if a place is unknown; the checked variant then tests whether its names are
 * rather values. Names are kept as views into the given text, on which the highlighting relies.
 */
#include "live/travel_phrase.h"

#include <algorithm>
#include <span>

#include "engine/phrase_highlight.h"
#include "lexer/tokenizer.h"
#include "parser/parser.h"
#include "places/place.h"
#include "text/ascii.h"
#include "text/unicode.h"
#include "text/words.h"

namespace calculator {
namespace {

constexpr std::size_t kMostBytes = 1024;
constexpr std::size_t kMostWords = 128;

struct ModePhrase {
  std::string_view phrase;
  TravelMode mode;
};
// The first match is taken, so a longer phrase must stand before the shorter ones within it. If
// "public transport" came before "by public transport", taking it off the end would leave "by"
// behind, which read_endpoint refuses.
constexpr ModePhrase kModePhrases[] = {
    {"by public transport", TravelMode::Transit},
    {"by public transit", TravelMode::Transit},
    {"public transport", TravelMode::Transit},
    {"public transit", TravelMode::Transit},
    {"by automobile", TravelMode::Driving},
    {"by transit", TravelMode::Transit},
    {"by foot", TravelMode::Walking},
    {"on foot", TravelMode::Walking},
    {"by car", TravelMode::Driving},
    {"walking", TravelMode::Walking},
    {"driving", TravelMode::Driving},
    {"transit", TravelMode::Transit},
    {"walk", TravelMode::Walking},
    {"drive", TravelMode::Driving},
};

/// Words of one text that stand side by side.
using Words = std::span<const std::string_view>;

/// The words of a phrase, from which those that are understood are taken off at both ends.
class PhraseWords {
 public:
  explicit PhraseWords(Words words) : words_(words) {}

  Words left() const { return words_; }

  bool take_first(std::string_view phrase) {
    // Works on a copy, so the words change only if the whole phrase matches. After "travel time"
    // fails on "travel from Leeds", the word "travel" is still there to be tried.
    Words left = words_;
    while (!phrase.empty()) {
      const WordSplit split = split_first_word(phrase);
      if (left.empty() || !equal_ignoring_case(left.front(), split.word)) return false;
      left = left.subspan(1);
      phrase = split.rest;
    }
    words_ = left;
    return true;
  }
  bool take_last(std::string_view phrase) {
    Words left = words_;
    while (!phrase.empty()) {
      const WordSplit split = split_last_word(phrase);
      if (left.empty() || !equal_ignoring_case(left.back(), split.word)) return false;
      left = left.first(left.size() - 1);
      phrase = split.rest;
    }
    words_ = left;
    return true;
  }

  std::optional<TravelMode> take_first_mode() { return take_mode(&PhraseWords::take_first); }
  std::optional<TravelMode> take_last_mode() { return take_mode(&PhraseWords::take_last); }

 private:
  std::optional<TravelMode> take_mode(bool (PhraseWords::*take)(std::string_view)) {
    for (const auto& [phrase, mode] : kModePhrases) {
      if ((this->*take)(phrase)) return mode;
    }
    return std::nullopt;
  }

  Words words_;
};

/// The text of words that can be the name of a place.
std::optional<std::string_view> read_endpoint(Words words) {
  int letters = 0;
  for (const std::string_view word : words) {
    // Such a word left in a name means that part of the text wasn't understood, so the whole
    // phrase is refused.
    if (is_one_of(word, {"by", "on", "to", "between", "from", "distance", "directions"})) {
      return std::nullopt;
    }
    for (const char32_t character : utf8_to_characters(word)) {
      if (is_letter(character)) ++letters;
      // Digits are allowed but don't count as letters: "M1" has one letter and is too short for a
      // name.
      if (is_letter_or_digit(character)) continue;
      if (!std::u32string_view(U",-.'’").contains(character)) return std::nullopt;
    }
  }
  // Also refuses an empty span, without which front() and back() below would be invalid.
  if (letters < 2) return std::nullopt;
  const char* start = words.front().data();
  const char* end = words.back().data() + words.back().size();
  // Spans from the first word to the end of the last, with the spaces between them, so all words
  // must come from one text.
  return std::string_view(start, end);
}

struct Route {
  std::string_view origin;
  std::string_view destination;
  // When false, the origin is kHere, which doesn't lie in the text, so highlight_route must not
  // work out an offset for it.
  bool origin_named = true;      // else it is here
  bool has_preposition = false;  // "from" or "between"
};
constexpr std::string_view kHere = "here";

std::optional<Route> read_route(PhraseWords words) {
  // The short form, as in "drive to Oxford" once the mode is off. has_preposition stays false, so
  // "time to Oxford" counts only if Oxford is a known place.
  if (words.take_first("to")) {
    const auto destination = read_endpoint(words.left());
    if (!destination) return std::nullopt;
    return Route{.origin = kHere, .destination = *destination, .origin_named = false};
  }
  const bool between = words.take_first("between");
  const bool from = !between && words.take_first("from");
  const std::string_view separator = between ? "and" : "to";
  const auto is_separator = [separator](std::string_view word) {
    return equal_ignoring_case(word, separator);
  };
  const Words left = words.left();
  // With two separators the middle would be a guess: "between Trinidad and Tobago and Cuba" is
  // refused. For "Leeds to York" the middle is 1, with one word on each side.
  if (std::ranges::count_if(left, is_separator) != 1) return std::nullopt;
  const auto middle =
      static_cast<std::size_t>(std::ranges::find_if(left, is_separator) - left.begin());
  const auto origin = read_endpoint(left.first(middle));
  const auto destination = read_endpoint(left.subspan(middle + 1));
  if (!origin || !destination) return std::nullopt;
  return Route{.origin = *origin, .destination = *destination, .has_preposition = between || from};
}

bool is_known_endpoint(std::string_view text) {
  return equal_ignoring_case(text, kHere) || find_place(text) != nullptr;
}

TravelPlace make_travel_place(std::string_view text) {
  TravelPlace result{.name = std::string(text)};
  const Place* place = find_place(text);
  if (place == nullptr) return result;
  // Coordinates are taken only as a pair; the time zone is taken without them too.
  if (place->latitude && place->longitude) {
    result.latitude = place->latitude;
    result.longitude = place->longitude;
  }
  result.time_zone = place->time_zone;
  return result;
}

/// The text with the named places of the route, which lie in it, marked.
HighlightList highlight_route(std::string_view text, const Route& route) {
  HighlightList tokens;
  const auto add_place = [&](std::string_view place) {
    // The offset is a difference of pointers and `text` shrinks after each place, so places must
    // be added in the order of the text. In "drive to Oxford" the start is 9.
    const auto start = static_cast<std::size_t>(place.data() - text.data());
    add_word_tokens(tokens, text.substr(0, start));
    tokens.add("dynamicPlace", {}, place);
    text.remove_prefix(start + place.size());
  };
  if (route.origin_named) add_place(route.origin);
  add_place(route.destination);
  add_word_tokens(tokens, text);
  return tokens;
}

/// "3pm", "may" and "friday" are rather values than places.
bool stands_for_value(std::string_view text, const CalculatorConfig& config) {
  if (parse_month_name(config.locale, text) || parse_weekday_name(config.locale, text)) return true;
  const Result<Tokens> tokens = tokenize(text, config);
  if (!tokens) return false;
  ParserContext context(*tokens, config);
  const CalcResult value = parse_expression(context);
  // A name that parses counts as a value only if it gives a date or contains a digit; other words
  // that happen to parse stay places.
  return value &&
         (std::holds_alternative<Date>(*value) || std::ranges::any_of(text, is_ascii_digit));
}

}  // namespace

std::optional<TravelPhrase> match_travel_phrase(std::string_view text) {
  if (text.size() > kMostBytes) return std::nullopt;
  const std::vector<std::string_view> all_words = split_words(trim_question(text));
  if (all_words.size() > kMostWords) return std::nullopt;
  PhraseWords words(all_words);

  const auto leading_mode = words.take_first_mode();
  // The two-word forms go first, otherwise "travel" would be taken alone and "time" would be left
  // in the route.
  const bool is_way = words.take_first("travel time") || words.take_first("journey time");
  const bool is_time = !is_way && words.take_first("time");
  const bool is_travel = is_way || (!is_time && words.take_first("travel"));
  std::optional<TravelMode> mode;
  // A mode may stand before the time words, after them or at the end. Several must agree: "drive
  // from Leeds to York by car" is fine, "walk from Leeds to York by car" is refused.
  for (const auto& named : {leading_mode, words.take_first_mode(), words.take_last_mode()}) {
    if (mode && named && mode != named) return std::nullopt;
    if (named) mode = named;
  }
  if (!mode && !is_travel && !is_time) return std::nullopt;

  const std::optional<Route> route = read_route(words);
  if (!route) return std::nullopt;
  TravelPhrase phrase;
  // Only "time" was found, which may ask for something else. Unknown places pass with "from" or
  // "between", but leave the phrase uncertain.
  if (!mode && !is_travel) {
    const bool known = is_known_endpoint(route->origin) && is_known_endpoint(route->destination);
    if (!known && !route->has_preposition) return std::nullopt;
    phrase.uncertain = !known;
  }
  phrase.request = {.origin = make_travel_place(route->origin),
                    .destination = make_travel_place(route->destination),
                    .mode = mode};
  // Takes the whole text, not the trimmed question, so that what was trimmed off is handed to the
  // highlighting as well.
  phrase.tokens = highlight_route(text, *route);
  return phrase;
}

std::optional<TravelPhrase> match_checked_travel_phrase(std::string_view text,
                                                        const CalculatorConfig& config) {
  std::optional<TravelPhrase> phrase = match_travel_phrase(text);
  if (!phrase || !phrase->uncertain) return phrase;
  for (const TravelPlace& place : {phrase->request.origin, phrase->request.destination}) {
    // One name that is a value and no resolvable place is enough to refuse the phrase. Certain
    // phrases returned above and cost no parse.
    if (resolve_place(place.name) == nullptr && stands_for_value(place.name, config)) {
      return std::nullopt;
    }
  }
  return phrase;
}

}  // namespace calculator
