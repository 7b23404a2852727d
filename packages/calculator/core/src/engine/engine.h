// One line in, one outcome out.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "calc_error.h"
#include "context/calculator_config.h"
#include "lexer/token.h"
#include "parser/parser_context.h"
#include "text/highlight.h"
#include "text/json_text.h"

namespace calculator {

/// The answer to a line as the host gets it.
struct EvaluationOutcome {
  std::string description;  // the text to show
  JsonText result;          // the number or structured value behind it
  JsonText metadata;        // the kind of question, with a "type"
  HighlightList tokens;     // the typed line, cut up for highlighting
  std::string_view type;    // the kind of result: "decimal", "unitExpression"
};

Result<EvaluationOutcome> evaluate_request(const CalculatorConfig& config, std::string_view line);

/// The outcome of tokens that were read from a line, or made of it and fetched data.
/// `leading_word_stripped`: the duration picker took a word such as "until" off the line.
Result<EvaluationOutcome> evaluate_tokens(const CalculatorConfig& config, std::string_view line,
                                          const Tokens& tokens, bool leading_word_stripped = false);

/// The configuration for a second reading of a line in which "/" was taken for a date; nothing
/// where there is no such reading.
std::optional<CalculatorConfig> prepare_slash_retry(const CalculatorConfig& config,
                                                    std::string_view line);

/// The answer as the one JSON text that the host receives.
std::string outcome_to_json(std::string_view expression, EvaluationOutcome&& outcome);

/// The line cut into pieces with a type each. For a line without fetched data their texts join up
/// to the line again, less its leading white space.
HighlightList highlight_tokens(std::string_view line, const Tokens& tokens,
                               const CalculatorConfig& config,
                               const std::vector<Annotation>& annotations);

}  // namespace calculator
