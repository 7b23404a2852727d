/*
 * Judges the results of trial parses and limits how many tokens the trials of one line may use.
 */
#include "live/trial_parse.h"

#include "parser/parser.h"

namespace calculator {

bool is_misread(const CalcResult& value) {
  return !value && (value.error().kind() == ErrorKind::Empty ||
                    value.error().kind() == ErrorKind::Unrecognized);
}

bool is_misread_or_misfit(const CalcResult& value) {
  return is_misread(value) || (!value && value.error().kind() == ErrorKind::IncompatibleUnits);
}

bool PartParser::has_value(const Tokens& part) {
  // A part that is too long costs nothing: with 5 tokens left, one of 6 is refused, and one of 4
  // can still be tried.
  if (part.size() > tokens_left_) return false;
  tokens_left_ -= part.size();
  ParserContext context(part, config_);
  return parse_expression(context).has_value();
}

}  // namespace calculator
