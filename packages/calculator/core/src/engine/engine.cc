/*
 * Evaluates one line and writes the outcome as JSON. `evaluate_request` calls
 * `evaluate_expression`, which strips words that lead up to the value, tokenizes the rest and
 * hands it to `evaluate_tokens`; that parses, refuses what is no value and gathers text, value,
 * metadata and highlighted tokens. If this fails in a way that a misread date could explain, the
 * line is evaluated once more with dates in slashes turned off. Errors travel back as a `Result`,
 * so `outcome_to_json` deals with successful outcomes alone.
 */
#include "engine/engine.h"

#include <algorithm>
#include <string>

#include "engine/descriptions.h"
#include "engine/lone_literal.h"
#include "engine/picked_duration.h"
#include "engine/presentation.h"
#include "engine/result_kind.h"
#include "lexer/tokenizer.h"
#include "parser/parser.h"
#include "text/append_all.h"
#include "text/ascii.h"
#include "text/unicode.h"
#include "text/words.h"

namespace calculator {
namespace {

/// A line as a picker reads it: without words that only lead up to the date or duration.
struct PreparedLine {
  // A view into the line it was made from, which must outlive it.
  std::string_view text;
  // Set after a word such as "by" or "until", but not after "in". It keeps "5:3" from being padded
  // as a time and is passed on to `pick_duration`.
  bool leading_word_stripped = false;
};

bool is_one_or_two_digits(std::string_view text) {
  return !text.empty() && text.size() <= 2 && std::ranges::all_of(text, is_ascii_digit);
}

/// "5:3" is 5:03.
std::optional<std::string> pad_minutes(std::string_view text) {
  // Both sides need one or two digits once the white space around them is gone: " 5 : 3 " gives
  // "5:03", while "1:02:03" gives nothing, since "02:03" is too long for minutes.
  text = trim_white_space(text);
  const std::size_t colon = text.find(':');
  if (colon == std::string_view::npos) return std::nullopt;
  const std::string_view hours = trim_white_space(text.substr(0, colon));
  const std::string_view minutes = trim_white_space(text.substr(colon + 1));
  if (!is_one_or_two_digits(hours) || !is_one_or_two_digits(minutes)) return std::nullopt;
  return std::string(hours) + (minutes.size() == 1 ? ":0" : ":") + std::string(minutes);
}

// Unless dates are picked, just the leading white space goes. Otherwise "in" goes first, and a
// duration picker then drops one more word: "in 5:3" leaves "5:3" without the flag, "until 5:3"
// leaves it with the flag.
PreparedLine prepare_line(std::string_view line, const CalculatorConfig& config) {
  std::string_view text = trim_leading_white_space(line);
  if (!config.picks_dates()) return {text};

  // The white space at the end is highlighted too.
  const auto text_from = [&](std::string_view rest) {
    return text.substr(static_cast<std::size_t>(rest.data() - text.data()));
  };
  WordSplit split = split_first_word(text);
  // When "in" is the whole text it stays, or nothing would be left to evaluate.
  if (split.word.size() < text.size() && equal_ignoring_case(split.word, "in")) {
    text = text_from(split.rest);
    split = split_first_word(text);
  }
  const bool is_led_up_to = config.input_mode == InputMode::DurationPicker && !split.rest.empty() &&
                            is_one_of(split.word, {"to", "by", "at", "til", "till", "until"});
  return is_led_up_to ? PreparedLine{text_from(split.rest), true} : PreparedLine{text};
}

Result<EvaluationOutcome> evaluate_expression(const CalculatorConfig& config,
                                              std::string_view line) {
  auto [text, leading_word_stripped] = prepare_line(line, config);
  if (text.empty()) return error_empty();
  const bool may_be_time = config.input_mode == InputMode::DurationPicker && !leading_word_stripped;
  const std::optional<std::string> padded = may_be_time ? pad_minutes(text) : std::nullopt;
  // `text` now points into `padded`, which therefore has to live until the outcome is complete.
  if (padded) text = *padded;
  const Tokens tokens = TRY(tokenize(text, config));
  return evaluate_tokens(config, text, tokens, leading_word_stripped);
}

/// "km" alone is a unit's name and no amount of it.
bool is_bare_unit(const CalcValue& value, const ParserContext& parsed, std::string_view line) {
  const auto* quantity = std::get_if<Quantity>(&value);
  // An amount that was typed, or an operation, makes it a value.
  if (quantity == nullptr || parsed.implicit_unit_count == 0 || parsed.operation_count != 0) {
    return false;
  }
  const std::string_view name = trim_white_space(line);
  // The identifier matches in any case; a symbol has to lead to this very unit. With any other
  // spelling the line still counts as a quantity.
  return equal_ignoring_case(name, unit_at(quantity->unit.row).identifier) ||
         find_unit_by_symbol(name) == quantity->unit.row;
}

bool is_bare_string(const CalcValue& value, const Tokens& tokens) {
  // Both are checked, so a string that comes out of a line with several tokens is not refused.
  return tokens.size() == 1 && tokens[0].as<token::StringLiteral>() != nullptr &&
         std::holds_alternative<RawString>(value);
}

/// A price that was fetched is shown as it is quoted; only a typed amount has a counterpart.
bool is_bare_ticker(const Tokens& tokens) {
  return tokens.size() == 1 && tokens[0].as<token::StockTicker>() != nullptr;
}

/// The metadata of a line that is one literal: what was typed, whatever is then shown for it.
JsonText describe_literal(const CalcValue& value, const CurrencyRates& rates) {
  const auto unit_expression = [](const Decimal& amount, JsonText unit) -> JsonText {
    return {{"type", "singleUnitExpression"},
            {"unit", std::move(unit)},
            {"value", describe_number(amount)}};
  };
  // Types without a branch of their own give null, upon which `evaluate_tokens` falls back to
  // `build_result_kind`.
  return std::visit(
      Overloaded{
          [](const Number& number) -> JsonText {
            return {{"type", "singleNumber"}, {"value", describe_number(number.value)}};
          },
          [](const BasedInteger& integer) -> JsonText {
            return {{"type", "singleNumber"}, {"value", static_cast<double>(integer.value)}};
          },
          [&](const Quantity& quantity) {
            return unit_expression(quantity.value, describe_unit(quantity.unit.row));
          },
          [&](const TextUnitQuantity& money) {
            return unit_expression(money.value, describe_currency(money.unit, rates));
          },
          [](const auto&) { return JsonText(); },
      },
      value);
}

}  // namespace

// `line` must be the very text that was tokenized, since the tokens are highlighted in it. For a
// padded time that is "5:03" and not what was typed.
Result<EvaluationOutcome> evaluate_tokens(const CalculatorConfig& config, std::string_view line,
                                          const Tokens& tokens, bool leading_word_stripped) {
  ParserContext parsed(tokens, config);
  CalcValue value = TRY(parse_expression(parsed));
  // The check for a bare unit can be skipped for colors, as a quantity is refused here anyway.
  if (config.input_mode == InputMode::Color) {
    if (!std::holds_alternative<Color>(value)) return error_no_value();
  } else if (is_bare_unit(value, parsed, line)) {
    return error_no_value();
  }
  if (is_bare_string(value, tokens)) return error_no_value();

  const bool is_literal = parsed.operation_count == 0 && !parsed.named_constant;
  JsonText metadata;
  if (is_literal && !parsed.expression_noted()) {
    // Has to come before `value` is replaced below; otherwise it would describe the counterpart
    // and not what was typed.
    metadata = describe_literal(value, config.currency_rates);
  }
  // A duration picker passes on whatever came out, computed or not, and fails if no duration can
  // be picked from it. Elsewhere a computed value stays as it is, and just a literal may be
  // replaced.
  if (config.input_mode == InputMode::DurationPicker) {
    value = TRY(pick_duration(value, parsed, leading_word_stripped));
  } else if (is_literal && !is_bare_ticker(tokens)) {
    value = TRY(read_lone_literal(std::move(value), parsed));
  }
  // What has no metadata yet is described by its final value. Degrees, minutes and seconds are
  // too, even if the literal behind them was described already.
  if (metadata.is_null() || std::holds_alternative<DegreesMinutesSeconds>(value)) {
    metadata = build_result_kind(value, parsed);
  }
  // Values of this size are rather built in place than moved.
  Result<ResultPresentation> shown = present(value, parsed);
  if (!shown) return std::unexpected(std::move(shown).error());
  return Result<EvaluationOutcome>(
      std::in_place, std::move(shown->text), std::move(shown->value), std::move(metadata),
      highlight_tokens(line, tokens, config, parsed.annotations()), shown->kind);
}

// Gives a config for a second try, or nothing when that wouldn't change the reading. It takes a
// date with slashes and a two-digit year: "12/05/24" qualifies, "12/05/2024" doesn't.
std::optional<CalculatorConfig> prepare_slash_retry(const CalculatorConfig& config,
                                                    std::string_view line) {
  if (!config.slash_dates) return std::nullopt;
  // Spares lines without a slash from being tokenized again. The full-width slash counts as well.
  if (line.find('/') == std::string_view::npos && line.find("／") == std::string_view::npos) {
    return std::nullopt;
  }
  const Result<Tokens> tokens = tokenize(line, config);
  if (!tokens) return std::nullopt;
  const auto is_slash_date = [](const Token& token) {
    const auto* date = token.as<token::NumericDate>();
    return date != nullptr && date->parts.separator == '/' && date->parts.two_digit_year;
  };
  if (std::ranges::none_of(*tokens, is_slash_date)) return std::nullopt;
  // "100 USD to EUR on 12/05/24" names a day, which is no quotient.
  const auto is_day = [&](const Token& before, const Token& date) {
    const auto* word = before.as<token::Word>();
    return word != nullptr && equal_ignoring_case(word->text, "on") && is_slash_date(date);
  };
  // `adjacent_find` hands over neighbours in their order, so a single such date right behind "on"
  // rules out the second try for the whole line.
  if (std::ranges::adjacent_find(*tokens, is_day) != tokens->end()) return std::nullopt;
  CalculatorConfig retry = config;
  retry.slash_dates = false;
  return retry;
}

Result<EvaluationOutcome> evaluate_request(const CalculatorConfig& config, std::string_view line) {
  Result<EvaluationOutcome> outcome = evaluate_expression(config, line);
  // Other kinds of error are final. These two can arise when a date was read where a quotient was
  // meant.
  if (!outcome && (outcome.error().kind() == ErrorKind::Unrecognized ||
                   outcome.error().kind() == ErrorKind::IncompatibleUnits)) {
    if (const std::optional<CalculatorConfig> retry = prepare_slash_retry(config, line)) {
      Result<EvaluationOutcome> second = evaluate_expression(*retry, line);
      // If the second try fails too, the first error is kept, as it belongs to the line's usual
      // reading.
      if (second) outcome = std::move(second);
    }
  }
  return outcome;
}

// Uses up the outcome's tokens. `expression` is written as the caller gives it, whatever was
// stripped or padded for the evaluation.
std::string outcome_to_json(std::string_view expression, EvaluationOutcome&& outcome) {
  const auto& [description, result, metadata, tokens, type] = outcome;
  constexpr std::size_t kNames = 110;
  std::string front;
  // Room for the fixed names and the parts, to avoid growing step by step; escaped characters can
  // still take more.
  front.reserve(kNames + description.size() + result.str().size() + metadata.str().size() +
                type.size() + expression.size());
  append_all(front, R"({"evaluation":{"description":)");
  append_json_string(front, description);
  // The type is put between quotes without escaping, so it must not contain quotes or backslashes.
  append_all(front, R"(,"result":)", result.str(), R"(,"type":")", type,
             R"("},"request":{"expression":)");
  append_json_string(front, expression);
  append_all(front, R"(,"metadata":)", metadata.str(), R"(,"tokens":[)");
  // Of a long line the tokens are nearly everything, so the rest goes where they are.
  std::string text = std::move(outcome.tokens).json();
  text.insert(0, front);
  // The tokens come as bare elements: their opening bracket is the end of `front`, and this closes
  // the array, `request` and the whole object.
  text += "]}}";
  return text;
}

}  // namespace calculator
