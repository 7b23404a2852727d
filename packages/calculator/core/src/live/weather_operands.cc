#include "live/weather_operands.h"

#include <algorithm>

#include "lexer/tokenizer.h"
#include "live/line_tokens.h"
#include "live/trial_parse.h"
#include "live/weather_question.h"
#include "live/weather_value.h"
#include "parser/parser.h"
#include "text/ascii.h"
#include "text/words.h"

namespace calculator {
namespace {

// A longer line is refused with an out-of-range error before any reading starts. One question more
// than the second limit ends the reading with the same error.
constexpr std::size_t kMostTokens = 512;
constexpr std::size_t kMostQuestions = 32;

/// The first word of any phrase for the weather.
bool is_weather_word(std::string_view word) {
  // For a phrase of one word, find gives npos and substr takes the whole phrase. "dew point"
  // counts by "dew" alone, so a match is a hint and not yet a question.
  return std::ranges::any_of(weather_attributes(), [word](const WeatherAttribute& attribute) {
    return equal_ignoring_case(word, attribute.phrase.substr(0, attribute.phrase.find(' ')));
  });
}

bool has_weather_word(std::string_view text) {
  return std::ranges::any_of(split_letter_runs(text), is_weather_word);
}

/// A record that has everything and measures 1 of it.
WeatherData make_trial_weather() {
  // The kind of each value matters here, not its size. With 1 rather than 0, a trial that divides
  // by a measure doesn't divide by zero.
  WeatherData weather;
  weather.temperature = weather.feels_like = weather.humidity = weather.wind_speed = 1;
  weather.daily_high_temperatures = weather.daily_low_temperatures = NumberList{1};
  weather.hourly_precipitation = OptionalNumberList{1};
  weather.rainfall_amount = weather.snowfall_amount = weather.precipitation_chance = 1;
  weather.cloud_cover = weather.visibility = weather.wind_direction = weather.dew_point = 1;
  weather.uv_index = weather.pressure = 1;
  weather.pressure_direction = "";
  weather.sunrise = weather.sunset = weather.moonrise = weather.moonset = "1970-01-01T00:00:00Z";
  return weather;
}

/// What the answer will be like. Conditions are no value.
CalcResult trial_value(WeatherFunction function, const CalculatorConfig& config) {
  // Built at the first call and shared by all later ones.
  static const WeatherData kWeather = make_trial_weather();
  return weather_value(function, kWeather, config);
}

// Copies of the token share one constant value through the pointer.
Token value_token(std::string text, CalcValue value) {
  return {token::ProviderTextValue{std::move(text),
                                   std::make_shared<const CalcValue>(std::move(value))}};
}

/// The line with values of the kinds that will be fetched.
Tokens with_trial_values(const RewrittenLine& line, const CalculatorConfig& config) {
  // A slot holds the index of its token in the line. Just the kind of that token is swapped, so
  // its position and `glued` stay. Where a function has no trial value, the token keeps the number
  // it had.
  Tokens tokens = line.tokens;
  for (const DataSlot& slot : line.slots) {
    const auto& request = std::get<WeatherRequest>(slot.request);
    auto value = trial_value(request.function, config);
    if (value) tokens[slot.token].kind = value_token(request.location, *std::move(value)).kind;
  }
  return tokens;
}

// Holds one line and what is worked out about its tokens up front, so that both readings can use
// it. The config is kept by reference and must outlive the reader. Members are initialized in the
// order of their declaration, so `tokens_` must stay before `next_weather_word_`, which is
// computed from it.
class WeatherReader {
 public:
  WeatherReader(std::string_view line, const Tokens& tokens, const CalculatorConfig& config);

  /// `test_conversions`: "in" after a question without a place converts its value only when that
  /// can be parsed; otherwise it always does.
  Reading<RewrittenLine> read(bool test_conversions);
  /// Some "in" followed a question without a place: it may lead to the place.
  bool is_ambiguous() const { return ambiguous_; }

 private:
  struct Question {
    WeatherRequest request;
    std::size_t last = 0;  // its last token
  };
  std::optional<Question> read_question(std::size_t first, bool test_conversions);
  bool may_go_on_with_place(const WeatherRequest& request, std::size_t first, std::size_t last);
  std::optional<WeatherRequest> read_unit_conversion(std::size_t first, std::size_t last) const;
  bool is_converted(WeatherFunction function, std::size_t in);

  void mark_place_brackets();
  Border find_border(std::size_t index) const;
  bool starts_question(std::size_t index) const;
  bool is_conversion_target(std::size_t index) const;
  // The end of the line counts as a border. It is tested first because `borders_` has no entry for
  // it.
  bool can_end_before(std::size_t index) const {
    return index == tokens_.size() || borders_[index] != Border::None;
  }

  LineTokens tokens_;
  const CalculatorConfig& config_;
  std::vector<bool> place_brackets_;  // "Paris (France)"
  // No question goes past a hard border. One may end before a soft border or go on through it, and
  // none ends where there is no border.
  std::vector<Border> borders_;
  std::vector<int> words_;                      // begun up to each token
  std::vector<std::size_t> next_weather_word_;  // from each token on
  PartParser parts_;
  // Set while reading and not cleared by a later reading, so it must be looked at after the first
  // one.
  bool ambiguous_ = false;
};

WeatherReader::WeatherReader(std::string_view line, const Tokens& tokens,
                             const CalculatorConfig& config)
    : tokens_(line, tokens),
      config_(config),
      place_brackets_(tokens.size()),
      next_weather_word_(tokens_.next_words(is_weather_word)),
      parts_(config) {
  // The brackets must be marked first, because find_border looks them up.
  mark_place_brackets();
  for (std::size_t index = 0; index < tokens.size(); ++index) {
    borders_.push_back(find_border(index));
    const int words_before = index == 0 ? 0 : words_.back();
    // Glued tokens add no word, so a name with a glued hyphen counts as one word while "Oslo -
    // Rome" counts as three.
    words_.push_back(words_before + (tokens[index].glued ? 0 : 1));
  }
}

void WeatherReader::mark_place_brackets() {
  // Brackets belong to a place when they follow a word and hold just words and commas, none of
  // them about the weather. In "max (rain Oslo, rain Rome)" the scan stops at "rain" right after
  // the opening bracket, so these brackets stay unmarked and become hard borders.
  for (std::size_t open = 1; open < tokens_.size(); ++open) {
    if (!tokens_.is(open, Symbol::OpenParen) || tokens_.word(open - 1) == nullptr) continue;
    std::size_t close = open + 1;
    while (tokens_.is(close, Symbol::Comma) ||
           (tokens_.word(close) != nullptr && !has_weather_word(tokens_.word(close)->text))) {
      ++close;
    }
    if (close == open + 1 || !tokens_.is(close, Symbol::CloseParen)) continue;
    place_brackets_[open] = place_brackets_[close] = true;
  }
}

Border WeatherReader::find_border(std::size_t index) const {
  if (tokens_.is_operator_sign(index)) return Border::Hard;
  if (tokens_.is(index, Symbol::Minus)) {
    // The hyphen of "Winston-Salem" is part of the name, but one with a question right after it is
    // a minus.
    const bool hyphen = tokens_.is_hyphen(index) && !starts_question(index + 1);
    return hyphen ? Border::None : Border::Hard;
  }
  if (tokens_.is(index, Symbol::OpenParen) || tokens_.is(index, Symbol::CloseParen)) {
    return place_brackets_[index] ? Border::None : Border::Hard;
  }
  if (tokens_.is(index, Symbol::Comma) || tokens_.is_word(index, {"and"})) {
    // Nothing follows to be separated, and the token read below wouldn't exist.
    if (index + 1 == tokens_.size()) return Border::None;
    // In "temperature in Oslo, Norway" the comma stays inside the question, because "Norway" alone
    // asks nothing. Before "temperature in Rome" or a number it may end the question.
    return soft_border_if(tokens_[index + 1].as<token::Number>() != nullptr ||
                          tokens_.is(index + 1, Symbol::OpenParen) || starts_question(index + 1));
  }
  if (tokens_.is_word(index, {"to", "in", "as"}) && index + 1 < tokens_.size()) {
    // "to 1 dp" rounds, while "in 3 hours" belongs to the question.
    const bool rounds =
        tokens_.is_word(index, {"to"}) && tokens_[index + 1].as<token::Number>() != nullptr;
    return soft_border_if(rounds || is_conversion_target(index + 1));
  }
  return soft_border_if(
      tokens_.is_word(index, {"mod", "plus", "over", "minus", "times", "divided"}));
}

// Joins the words from here up to the first token that isn't a word, and the whole run must read
// as one question.
bool WeatherReader::starts_question(std::size_t index) const {
  std::string text;
  for (; tokens_.word(index) != nullptr; ++index) {
    if (!text.empty()) text += ' ';
    text += tokens_.word(index)->text;
  }
  return read_weather_question(text).has_value();
}

// Looks at a single token, so a unit of several tokens is noticed when its first one is a unit
// too.
bool WeatherReader::is_conversion_target(std::size_t index) const {
  if (tokens_.is(index, Symbol::Percent)) return true;
  const token::Word* word = tokens_.word(index);
  return word != nullptr &&
         (find_unit(word->text, config_.locale.measurement_system) ||
          tokens_.is_word(index, {"hex", "binary", "percent", "decimal", "percentage"}));
}

Reading<RewrittenLine> WeatherReader::read(bool test_conversions) {
  RewrittenLine rewritten;
  // The loop has no step of its own: each pass either copies one token or skips a whole question.
  for (std::size_t index = 0; index < tokens_.size();) {
    auto question = read_question(index, test_conversions);
    if (!question) {
      rewritten.tokens.push_back(tokens_[index++]);
      continue;
    }
    WeatherRequest& request = question->request;
    const std::size_t last = question->last;
    // The question is the whole line, so there is no expression around it to calculate.
    if (index == 0 && last + 1 == tokens_.size()) return not_mine;
    if (request.function == WeatherFunction::Conditions) {
      return error_unsupported("weather conditions in arithmetic");
    }
    if (request.hours_ahead) return error_unsupported("future weather in arithmetic");
    if (rewritten.slots.size() == kMostQuestions) return error_out_of_range();

    // The number 1 holds the place of the weather for the first trial below. The location is
    // copied here, before the request is moved into the slot.
    Token token = value_token(request.location, Number{1});
    // The new token covers the whole question in the line, from the start of its first token to
    // the end of its last.
    token.start = tokens_[index].start;
    token.end = tokens_[last].end;
    token.glued = tokens_[index].glued;
    request.as_value = true;
    // The slot comes before the token is added, because the present size is the index that the
    // token is about to get.
    rewritten.slots.push_back({rewritten.tokens.size(), std::move(request)});
    rewritten.tokens.push_back(std::move(token));
    index = last + 1;
  }
  if (rewritten.slots.empty()) return not_mine;

  // Plain numbers fit nearly everywhere, but not into "sunset Oslo - now".
  std::optional<CalcError> error;
  // The plain numbers are tried first and the trial values second. The annotations come from the
  // first parse that isn't misread.
  for (const Tokens& tokens : {rewritten.tokens, with_trial_values(rewritten, config_)}) {
    ParserContext parsed(tokens, config_);
    const CalcResult value = parse_expression(parsed);
    if (!is_misread(value)) {
      rewritten.annotations = parsed.annotations();
      return rewritten;
    }
    // When both parses fail, the error of the first one is reported.
    if (!error) error = value.error();
  }
  return std::unexpected(*std::move(error));
}

std::optional<WeatherReader::Question> WeatherReader::read_question(std::size_t first,
                                                                    bool test_conversions) {
  if (tokens_.word(first) == nullptr) return std::nullopt;
  // Without "in" the place must be known, so that only a time, a phrase and a name can stand there.
  static const int kMostWords = 3 + 3 + max_place_name_words();
  // After a phrase with "in", "at" or "for", the name may be one that isn't known, so its length
  // has no limit.
  const bool may_be_long = introduces_weather_place(tokens_.text(first, tokens_.size() - 1));
  // Spans grow from border to border, and the first that reads as a question wins. In "temperature
  // in Oslo in fahrenheit" the first "in" is no border but the second is, so the question ends at
  // "Oslo" and the conversion is left to the expression. The inner loop stops at the end of the
  // line at the latest.
  for (std::size_t last = first;; ++last) {
    while (!can_end_before(last + 1)) ++last;
    // The difference is one less than the number of words, so a span of exactly kMostWords is
    // still tried.
    if (!may_be_long && words_[last] - words_[first] >= kMostWords) return std::nullopt;
    // Spans that don't yet reach a weather word needn't be read.
    if (next_weather_word_[first] <= last) {
      // "max temperature in Oslo, temperature in Rome" is the higher one.
      const bool compares =
          tokens_.is_word(first, {"max", "min"}) &&
          (tokens_.is(last + 1, Symbol::Comma) || tokens_.is_word(last + 1, {"and"}));
      if (compares) return std::nullopt;
      auto request = read_weather_question(tokens_.text(first, last));
      if (!request) request = read_unit_conversion(first, last);
      // The order of these tests matters: is_converted takes the token after the span for an "in",
      // which may_go_on_with_place has checked by then. When the "in" turns out not to convert,
      // the loop goes on and may take the place into the question.
      if (request && (!may_go_on_with_place(*request, first, last) || !test_conversions ||
                      is_converted(request->function, last + 1))) {
        return Question{*std::move(request), last};
      }
    }
    if (last + 1 == tokens_.size() || borders_[last + 1] == Border::Hard) return std::nullopt;
  }
}

/// "rain tomorrow" before "in".
bool WeatherReader::may_go_on_with_place(const WeatherRequest& request, std::size_t first,
                                         std::size_t last) {
  if (request.location != "here" || !tokens_.is_word(last + 1, {"in"})) return false;
  // The location is "here" both when no place was given and when the user wrote it. The words
  // themselves tell the two apart, and a written "here" leaves no doubt about the "in".
  const auto words = split_words(tokens_.text(first, last));
  const bool says_here = std::ranges::any_of(
      words, [](std::string_view word) { return equal_ignoring_case(word, "here"); });
  if (!says_here) ambiguous_ = true;
  return !says_here;
}

/// "temperature in fahrenheit": what is asked is the weather here.
std::optional<WeatherRequest> WeatherReader::read_unit_conversion(std::size_t first,
                                                                  std::size_t last) const {
  // read_weather_question refuses a bare phrase without a time or a place. Here it is accepted
  // when a conversion follows and the unit measures the same type of quantity as the value:
  // "temperature in fahrenheit" passes, "temperature in km" doesn't.
  const auto attributes = weather_attributes();
  const auto attribute = std::ranges::find_if(
      attributes, [text = tokens_.text(first, last)](const WeatherAttribute& row) {
        return equal_ignoring_case(text, row.phrase);
      });
  if (attribute == attributes.end()) return std::nullopt;
  const std::size_t unit_start = last + 2;
  if (!tokens_.is_word(last + 1, {"as", "to", "in"}) || unit_start >= tokens_.size()) {
    return std::nullopt;
  }
  std::size_t unit_end = unit_start + 1;
  // Gathers the rest of a unit such as "km/h", as long as its parts are written without spaces.
  while (tokens_.is_glued_word(unit_end) ||
         (tokens_.is(unit_end, Symbol::Slash) && tokens_[unit_end].glued)) {
    ++unit_end;
  }
  // The unit must end at a border, or it may just be the start of a longer name.
  if (!can_end_before(unit_end)) return std::nullopt;
  const auto unit =
      find_unit(tokens_.text(unit_start, unit_end - 1), config_.locale.measurement_system);
  const auto value = trial_value(attribute->function, config_);
  const auto* fetched = value ? std::get_if<Quantity>(&*value) : nullptr;
  if (!unit || fetched == nullptr || unit_at(*unit).type != unit_at(fetched->unit.row).type) {
    return std::nullopt;
  }
  // The unit isn't part of the question. Its tokens stay in the line, where the expression
  // converts the fetched value.
  return WeatherRequest{.function = attribute->function, .location = "here"};
}

/// Whether the "in" at the token converts a value of the function, together with some of what
/// follows.
bool WeatherReader::is_converted(WeatherFunction function, std::size_t in) {
  auto value = trial_value(function, config_);
  if (!value) return false;
  // Starts with the value and the "in", adds the tokens that follow one by one, and tries a parse
  // at each border. One beginning that has a value is enough, so the rest of the line can't spoil
  // the answer.
  Tokens trial{value_token({}, *std::move(value)), tokens_[in]};
  for (std::size_t next = in + 1; next < tokens_.size(); ++next) {
    trial.push_back(tokens_[next]);
    if (can_end_before(next + 1) && parts_.has_value(trial)) return true;
  }
  return false;
}

/// Whether the line can be calculated with values of the kinds that will be fetched.
bool can_be_calculated(const RewrittenLine& line, const CalculatorConfig& config) {
  const Tokens tokens = with_trial_values(line, config);
  ParserContext context(tokens, config);
  // This is stricter than the check in `read`, as values of the wrong kind count as a failure too.
  return !is_misread_or_misfit(parse_expression(context));
}

}  // namespace

Reading<RewrittenLine> read_weather_operands(std::string_view line,
                                             const CalculatorConfig& config) {
  // This comes before the tokenizer, so a line without a weather word can't end in a tokenizer
  // error here.
  if (!has_weather_word(line)) return not_mine;
  const Tokens tokens = TRY(tokenize(line, config));
  if (tokens.size() > kMostTokens) return error_out_of_range();

  WeatherReader reader(line, tokens, config);
  const auto fits = [&config](const Reading<RewrittenLine>& reading) {
    // A reading can be an error, or succeed without a line when it is `not_mine`. Neither one
    // fits.
    return reading && *reading && can_be_calculated(**reading, config);
  };
  // The first reading takes each doubtful "in" for a conversion. It stands if there was no doubt
  // or if it can be calculated.
  Reading<RewrittenLine> first = reader.read(false);
  if (!reader.is_ambiguous() || fits(first)) return first;
  Reading<RewrittenLine> second = reader.read(true);
  // The second reading replaces the first if it can be calculated or finds that the line is
  // `not_mine`, as when the place makes the whole line one question. Otherwise the first is
  // returned, even if it is an error.
  const bool is_better = second && (!*second || fits(second));
  return is_better ? second : first;
}

}  // namespace calculator
