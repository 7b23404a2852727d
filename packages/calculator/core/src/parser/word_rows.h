// Words after a value as ordered tables, one row for each meaning.
#pragma once

#include <limits>
#include <span>

#include "parser/parser.h"
#include "text/string_map.h"

namespace calculator {

/// A word acts where it `applies`, and ends expressions that only go on with stronger operators.
struct WordRow {
  std::string_view word;
  BindingPower power;
  WordOutcome (*apply)(ParserContext&, const WordOperand&);
  bool (*applies)(const ParserContext&, const WordOperand&) = nullptr;
};
inline constexpr BindingPower kAlways = std::numeric_limits<BindingPower>::max();

/// Rows that live as long as the program, found by their words.
class WordTable {
 public:
  explicit WordTable(std::span<const WordRow> rows);
  /// The first row of the operand's word that applies.
  WordOutcome apply(ParserContext& context, const WordOperand& operand) const;

 private:
  std::span<const WordRow> rows_;
  TextMap<const WordRow*> first_rows_;
};

/// Steps over the operator's words, which count as one operation.
inline void take_operator(ParserContext& context, std::uint32_t words = 1) {
  context.position += words;
  ++context.operation_count;
}

template <class Kind>
bool left_is(const WordOperand& operand) {
  return std::holds_alternative<Kind>(operand.left);
}

}  // namespace calculator
