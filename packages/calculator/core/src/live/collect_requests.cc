// Which outside data a line needs. Readers look at the whole line, each in its own way; the first
// that knows it decides.
#include <algorithm>

#include "engine/phrase_highlight.h"
#include "lexer/tokenizer.h"
#include "live/line_tokens.h"
#include "live/live.h"
#include "live/rate_phrase.h"
#include "live/stock_operands.h"
#include "live/travel_operands.h"
#include "live/travel_phrase.h"
#include "live/unknown_places.h"
#include "live/weather_operands.h"
#include "live/weather_question.h"
#include "parser/parser.h"
#include "text/ascii.h"
#include "text/unicode.h"
#include "text/words.h"

namespace calculator {
namespace {

/// A line that is one question about outside data.
struct Question {
  ExternalRequest request;
  // Stays empty for flights, whose reader makes no cut.
  std::optional<HighlightList> tokens;  // the line cut up for highlighting
};
using QuestionReader = std::optional<Question> (*)(std::string_view line,
                                                   const EvaluationContext& context);

std::optional<Question> read_travel_question(std::string_view line,
                                             const EvaluationContext& context) {
  auto phrase = match_checked_travel_phrase(line, context.config());
  if (!phrase) return std::nullopt;
  return Question{std::move(phrase->request), std::move(phrase->tokens)};
}

/// "2026-06-10" or "on 10 june": a mere date and nothing else.
std::optional<CivilDate> read_flight_date(std::string_view text, const CalculatorConfig& config) {
  const WordSplit split = split_first_word(text);
  // "on" is dropped only when something follows it; a lone "on" goes on to the date parser as it
  // is.
  if (equal_ignoring_case(split.word, "on") && !split.rest.empty()) text = split.rest;
  const Result<Tokens> tokens = tokenize(text, config);
  if (!tokens) return std::nullopt;
  ParserContext context(*tokens, config);
  const Reading<DateValue> date = only_date(evaluate_date_expression(context));
  // Three ways to fail: the expression is an error, it is no date, or tokens are left over behind
  // it.
  if (!date || !*date || !context.at_end()) return std::nullopt;
  // A date with a time of day, or one to be displayed as something other than a date, does not
  // count as a mere date.
  if ((*date)->time_of_day || (*date)->display != DateDisplay::Date) return std::nullopt;
  return (*date)->date;
}

// Tries the whole line as a designator first, then splits it after one to four words into
// designator and date. "BA117 on 10 june" splits after the first word: "BA117" is the designator
// and "on 10 june" goes to read_flight_date.
std::optional<Question> read_flight_question(std::string_view line,
                                             const EvaluationContext& context) {
  line = trim_question(line);
  if (auto designator = parse_flight_designator(line, FlightText::OneWord)) {
    return Question{FlightRequest{*std::move(designator)}, {}};
  }
  constexpr int kMostWords = 4;  // "flight ba 117 a"
  std::string_view rest = line;
  for (int words = 1; words <= kMostWords; ++words) {
    rest = split_first_word(rest).rest;
    if (rest.empty()) break;
    // The front part is measured by what is left, which works because rest is always a tail of
    // line.
    auto designator =
        parse_flight_designator(line.substr(0, line.size() - rest.size()), FlightText::OneWord);
    // Neither a failed designator nor a rest that is no date ends the search, since a longer front
    // part may still fit both.
    if (!designator) continue;
    if (const auto date = read_flight_date(rest, context.config())) {
      return Question{FlightRequest{*std::move(designator), request_date(*date)}, {}};
    }
  }
  return std::nullopt;
}

std::optional<Question> read_rate_question(std::string_view line,
                                           const EvaluationContext& context) {
  auto phrase = read_rate_phrase(line, context);
  if (!phrase) return std::nullopt;
  return Question{std::move(phrase->request), std::move(phrase->tokens)};
}

/// The place of "time in Smallville", unless the gazetteer knows it.
std::optional<std::string_view> place_of_time_question(std::string_view line) {
  constexpr std::string_view kBeginnings[] = {"time in", "time at"};
  for (const std::string_view beginning : kBeginnings) {
    // On a line shorter than the beginning, substr gives the shorter text and the comparison
    // fails, so the substr below is reached only when the line is long enough.
    if (!equal_ignoring_case(line.substr(0, beginning.size()), beginning)) continue;
    const std::string_view rest = line.substr(beginning.size());
    const std::string_view place = trim_white_space(rest);
    // White space must follow directly, so "time inside" is no match. The place needs at least
    // three bytes: "time in NY" leaves two and is refused.
    if (find_white_space(rest) == 0 && place.size() > 2 && find_place(place) == nullptr) {
      return place;
    }
  }
  return std::nullopt;
}

// Tells a calculation from a name: a plus, or a minus that is not a hyphen, counts as a sign.
// "Smallville + 2" has one, while a hyphen inside a place's name does not make it a calculation.
bool has_sign(std::string_view line, const Tokens& tokens) {
  const LineTokens all(line, tokens);
  for (std::size_t index = 0; index < all.size(); ++index) {
    if (all.is(index, Symbol::Plus)) return true;
    if (all.is(index, Symbol::Minus) && !all.is_hyphen(index)) return true;
  }
  return false;
}

std::optional<Question> read_time_or_weather_question(std::string_view line,
                                                      const EvaluationContext& context) {
  const std::string_view text = trim_white_space(line);
  if (const auto place = place_of_time_question(text)) {
    const Result<Tokens> tokens = tokenize(*place, context.config());
    // Ends the reading altogether; the line is not tried as a weather question afterwards.
    if (!tokens || has_sign(*place, *tokens)) return std::nullopt;
    return Question{PlaceRequest{std::string(*place), PlaceFunction::CurrentTime},
                    time_at_place_tokens(line, *place)};
  }
  auto request = read_weather_question(text);
  if (!request) return std::nullopt;
  // Must come before the request is moved into the question, because it reads the location from
  // it.
  HighlightList tokens = weather_phrase_tokens(line, request->location);
  return Question{*std::move(request), std::move(tokens)};
}

constexpr QuestionReader kQuestionReaders[] = {
    read_travel_question,
    read_flight_question,
    read_rate_question,
    read_time_or_weather_question,
};

std::optional<Question> read_question(std::string_view line, const EvaluationContext& context) {
  for (const QuestionReader read : kQuestionReaders) {
    if (auto question = read(line, context)) return question;
  }
  return std::nullopt;
}

// The pointer borrows from the request and is good only while that lives unmoved. It is null for
// kinds without a single location.
const std::string* place_of(const ExternalRequest& request) {
  if (const auto* weather = std::get_if<WeatherRequest>(&request)) return &weather->location;
  if (const auto* place = std::get_if<PlaceRequest>(&request)) return &place->location;
  return nullptr;
}

RequestCollection collection_of(std::string_view line, const RewrittenLine& rewritten,
                                const CalculatorConfig& config) {
  return {requests_of(rewritten),
          highlight_tokens(line, rewritten.tokens, config, rewritten.annotations)};
}

// Weighs two readings of the line. Unknown places win over the question, unless they come to one
// request for the very place the question asks about. "time in Smallville" yields "Smallville"
// both ways, so the question is kept with its own highlighting.
RequestCollection collect_question_or_places(std::string_view line,
                                             const EvaluationContext& context) {
  auto question = read_question(line, context);
  if (const auto places = find_unknown_places(line, context.config())) {
    RequestCollection found = collection_of(line, *places, context.config());
    const std::string* asked = question ? place_of(question->request) : nullptr;
    // The size is checked before the first element is touched. The last test relies on
    // find_unknown_places giving requests that have a place, as place_of is dereferenced there
    // without a null check.
    const bool same_place =
        asked != nullptr && found.requests.size() == 1 && *asked == *place_of(found.requests[0]);
    if (!same_place) return found;
  } else if (question && std::holds_alternative<PlaceRequest>(question->request)) {
    // A question about a place's time stands only if the line also has unknown places; otherwise
    // nothing is fetched. Questions of other kinds do not need that.
    return {};
  }
  if (!question) return {};
  return {{std::move(question->request)}, std::move(question->tokens)};
}

/// Some lines look like a question and can still be answered by the calculator itself.
bool may_have_own_answer(const ExternalRequest& request) {
  if (const auto* weather = std::get_if<WeatherRequest>(&request)) {
    // Other weather functions, like rates and places, are requested without trying the calculator
    // first.
    return weather->function == WeatherFunction::Sunrise ||
           weather->function == WeatherFunction::Sunset;
  }
  return std::holds_alternative<TravelTimeRequest>(request) ||
         std::holds_alternative<FlightRequest>(request);
}

// Tries operands inside a larger expression first, in the order stocks, weather, travel, and only
// then the line as a whole. With force the line is not evaluated to see whether it needs the data
// at all.
RequestCollection collect(std::string_view line, const EvaluationContext& context, bool force) {
  line = trim_leading_white_space(line);
  const CalculatorConfig& config = context.config();
  // Stocks return at once, so neither the check for unsupported weather nor the trial evaluation
  // below applies to them.
  if (const auto stocks = read_stock_operands(line, config)) {
    return collection_of(line, *stocks, config);
  }

  // Only weather requests can be unsupported; the list of refused functions comes with the
  // context.
  const auto is_unsupported = [&context](const ExternalRequest& request) {
    const auto* weather = std::get_if<WeatherRequest>(&request);
    const auto& unsupported = context.unsupported_weather_functions();
    return weather != nullptr &&
           std::ranges::find(unsupported, weather->function) != unsupported.end();
  };
  RequestCollection found;
  const Reading<RewrittenLine> weather = read_weather_operands(line, config);
  // A failed reading ends the search with no requests, whereas a successful but empty one means
  // there are no weather operands and lets the travel reader have its turn.
  if (!weather) return {};
  if (*weather) {
    // Also one that an earlier request for the same place makes unnecessary.
    if (std::ranges::any_of((*weather)->slots, is_unsupported, &DataSlot::request)) return {};
    found = collection_of(line, **weather, config);
  } else if (const auto travel = read_travel_operands(line, config)) {
    found = collection_of(line, *travel, config);
  } else {
    found = collect_question_or_places(line, context);
  }
  // One unsupported request discards the whole collection, including requests that could have been
  // served.
  if (std::ranges::any_of(found.requests, is_unsupported)) return {};
  const bool check = !force && std::ranges::any_of(found.requests, may_have_own_answer);
  // Evaluation runs only when the kind of request calls for it. If it succeeds, the line needs no
  // outside data and the requests are dropped.
  if (check && evaluate_request(config, line)) return {};
  return found;
}

}  // namespace

// Collects in up to two passes. The second, under the configuration from prepare_slash_retry, runs
// only if the first found no requests and, without force, the line cannot be evaluated as it
// stands.
RequestCollection external_requests(const EvaluationContext& context, std::string_view line,
                                    bool force) {
  RequestCollection found = collect(line, context, force);
  if (!found.requests.empty()) return found;
  auto retry = prepare_slash_retry(context.config(), line);
  if (!retry || (!force && evaluate_request(context.config(), line))) return found;
  // The unsupported functions are carried over, so the second pass refuses the same weather
  // requests as the first.
  const EvaluationContext other(*std::move(retry), context.unsupported_weather_functions());
  // Force is on here whatever the caller passed, so this pass collects requests without a trial
  // evaluation under the new configuration.
  return collect(line, other, true);
}

}  // namespace calculator
