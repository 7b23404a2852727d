/*
 * Writes an evaluation as JSON in two halves: what came out, and the expression with the metadata
 * and tokens that belong to it.
 */
#include "engine/engine.h"

namespace calculator {

std::string outcome_to_json(std::string_view expression, const EvaluationOutcome& outcome) {
  return write_json(
      {{"evaluation",
        {{"description", outcome.description}, {"result", outcome.result}, {"type", outcome.type}}},
       {"request",
        {{"expression", expression}, {"metadata", outcome.metadata}, {"tokens", outcome.tokens}}}});
}

}  // namespace calculator
