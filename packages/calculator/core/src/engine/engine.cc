#include "engine/engine.h"

#include <algorithm>
#include <array>
#include <string>

#include "engine/descriptions.h"
#include "engine/lone_literal.h"
#include "engine/picked_duration.h"
#include "engine/presentation.h"
#include "engine/result_kind.h"
#include "lexer/tokenizer.h"
#include "parser/parser.h"
#include "text/ascii.h"
#include "text/json.h"
#include "text/unicode.h"

namespace calculator {
namespace {

/// A line as a picker reads it: without words that only lead up to the date or duration.
struct PreparedLine {
  std::string text;
  bool leading_word_stripped = false;
};

struct SplitLine {
  std::string_view first_word;
  std::string_view rest;  // without leading white space
};
std::optional<SplitLine> split_first_word(std::string_view text) {
  const std::size_t end = find_white_space(text);
  if (end == std::string_view::npos) return std::nullopt;
  return SplitLine{text.substr(0, end), trim_leading_white_space(text.substr(end))};
}

constexpr std::array<std::string_view, 6> kLeadingWords = {"to",  "by",   "at",
                                                           "til", "till", "until"};

bool is_one_or_two_digits(std::string_view text) {
  return !text.empty() && text.size() <= 2 && std::ranges::all_of(text, is_ascii_digit);
}

/// "5:3" is 5:03.
std::optional<std::string> pad_minutes(std::string_view text) {
  text = trim_white_space(text);
  const std::size_t colon = text.find(':');
  if (colon == std::string_view::npos) return std::nullopt;
  const std::string_view hours = trim_white_space(text.substr(0, colon));
  const std::string_view minutes = trim_white_space(text.substr(colon + 1));
  if (!is_one_or_two_digits(hours) || !is_one_or_two_digits(minutes)) return std::nullopt;
  return std::string(hours) + (minutes.size() == 1 ? ":0" : ":") + std::string(minutes);
}

PreparedLine prepare_line(std::string_view line, const CalculatorConfig& config) {
  std::string_view text = trim_leading_white_space(line);
  if (!config.picks_dates()) return {std::string(text)};

  std::optional<SplitLine> split = split_first_word(text);
  if (split && equals_ignoring_case(split->first_word, "in")) {
    text = split->rest;
    split = split_first_word(text);
  }
  if (config.input_mode == InputMode::DurationPicker) {
    const auto is_first_word = [&](std::string_view word) {
      return equals_ignoring_case(word, split->first_word);
    };
    if (split && !split->rest.empty() && std::ranges::any_of(kLeadingWords, is_first_word)) {
      return {std::string(split->rest), true};
    }
    if (std::optional<std::string> padded = pad_minutes(text)) return {std::move(*padded)};
  }
  return {std::string(text)};
}

Result<EvaluationOutcome> evaluate_expression(const CalculatorConfig& config,
                                              std::string_view line) {
  const PreparedLine prepared = prepare_line(line, config);
  if (trim_white_space(prepared.text).empty()) return error_empty();
  const Tokens tokens = TRY(tokenize(prepared.text, config));
  return evaluate_tokens(config, prepared.text, tokens, prepared.leading_word_stripped);
}

/// "km" alone is a unit's name and no amount of it.
bool is_bare_unit(const CalcValue& value, const ParserContext& parsed, std::string_view line) {
  const auto* quantity = std::get_if<Quantity>(&value);
  if (quantity == nullptr || parsed.implicit_unit_count == 0 || parsed.operation_count != 0) {
    return false;
  }
  const std::string_view name = trim_white_space(line);
  return equals_ignoring_case(name, unit_at(quantity->unit.row).identifier) ||
         unit_alias_lookup(name) == quantity->unit.row;
}

bool is_bare_string(const CalcValue& value, const Tokens& tokens) {
  return tokens.size() == 1 && tokens[0].as<token::StringLiteral>() != nullptr &&
         std::holds_alternative<RawString>(value);
}

/// The metadata of a line that is one literal: what was typed, whatever is then shown for it.
JsonText describe_literal(const CalcValue& value, const CurrencyRates& rates) {
  const auto unit_expression = [](const Decimal& amount, JsonText unit) -> JsonText {
    return {{"type", "singleUnitExpression"},
            {"value", describe_number(amount)},
            {"unit", std::move(unit)}};
  };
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

Result<EvaluationOutcome> evaluate_tokens(const CalculatorConfig& config, std::string_view line,
                                          const Tokens& tokens, bool leading_word_stripped) {
  ParserContext parsed(tokens, config);
  CalcValue value = TRY(parse_expression(parsed));
  if (config.input_mode == InputMode::Color) {
    if (!std::holds_alternative<Color>(value)) return error_no_value();
  } else if (is_bare_unit(value, parsed, line)) {
    return error_no_value();
  }
  if (is_bare_string(value, tokens)) return error_no_value();

  const bool is_literal = parsed.operation_count == 0 && !parsed.named_constant;
  JsonText metadata;
  if (is_literal && !parsed.notes().expression) {
    metadata = describe_literal(value, config.currency_rates);
  }
  if (config.input_mode == InputMode::DurationPicker) {
    value = TRY(pick_duration(value, parsed, leading_word_stripped));
  } else if (is_literal) {
    value = TRY(read_lone_literal(std::move(value), parsed));
  }
  if (metadata.is_null() || std::holds_alternative<DegreesMinutesSeconds>(value)) {
    metadata = build_result_kind(value, parsed);
  }
  ResultPresentation presentation = TRY(present(value, parsed));
  return EvaluationOutcome{
      .description = std::move(presentation.text),
      .result = std::move(presentation.value),
      .metadata = std::move(metadata),
      .tokens = highlight_tokens(line, tokens, config, parsed.annotations()),
      .type = presentation.kind,
  };
}

std::optional<CalculatorConfig> prepare_slash_retry(const CalculatorConfig& config,
                                                    std::string_view line) {
  if (!config.slash_dates) return std::nullopt;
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
    return word != nullptr && equals_ignoring_case(word->text, "on") && is_slash_date(date);
  };
  if (std::ranges::adjacent_find(*tokens, is_day) != tokens->end()) return std::nullopt;
  CalculatorConfig retry = config;
  retry.slash_dates = false;
  return retry;
}

Result<EvaluationOutcome> evaluate_request(const CalculatorConfig& config, std::string_view line) {
  Result<EvaluationOutcome> outcome = evaluate_expression(config, line);
  if (outcome || (outcome.error().kind() != ErrorKind::Unrecognized &&
                  outcome.error().kind() != ErrorKind::IncompatibleUnits)) {
    return outcome;
  }
  if (const std::optional<CalculatorConfig> retry = prepare_slash_retry(config, line)) {
    Result<EvaluationOutcome> second = evaluate_expression(*retry, line);
    if (second) return second;
  }
  return outcome;
}

std::string outcome_to_json(std::string_view expression, const EvaluationOutcome& outcome) {
  std::string text;
  constexpr std::size_t kFrame = 320, kToken = 80;  // about as much as they take
  text.reserve(kFrame + expression.size() + kToken * outcome.tokens.size());
  text += R"({"evaluation":{"description":)";
  append_json_string(text, outcome.description);
  text += R"(,"result":)";
  text += outcome.result.str();
  text += R"(,"type":")";
  text += outcome.type;
  text += R"("},"request":{"expression":)";
  append_json_string(text, expression);
  text += R"(,"metadata":)";
  text += outcome.metadata.str();
  text += R"(,"tokens":[)";
  for (const HighlightToken& token : outcome.tokens) {
    text += &token == outcome.tokens.data() ? "{" : ",{";
    if (!token.subtype.empty()) {
      text += R"("subtype":")";
      text += token.subtype;
      text += R"(",)";
    }
    text += R"("text":)";
    append_json_string(text, token.text);
    text += R"(,"type":")";
    text += token.type;
    text += R"("})";
  }
  text += "]}}";
  return text;
}

Json highlights_to_json(const HighlightList& tokens) {
  Json list = Json::array();
  for (const HighlightToken& token : tokens) {
    Json entry = {{"text", token.text}, {"type", token.type}};
    if (!token.subtype.empty()) entry["subtype"] = token.subtype;
    list.push_back(std::move(entry));
  }
  return list;
}

}  // namespace calculator
