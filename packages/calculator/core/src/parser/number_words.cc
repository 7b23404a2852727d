// Numbers in words: "twenty-one", "three hundred and five thousand".
#include "parser/parser.h"
#include "text/string_map.h"

namespace calculator {
namespace {

struct NumberWord {
  std::string_view word;
  std::int64_t value;

  // Zero and the numbers from 10 to 19 are in none of the three groups: they are simply added and
  // take no hyphenated digit.
  bool is_digit() const { return value >= 1 && value <= 9; }
  bool is_tens() const { return value >= 20 && value <= 90; }
  bool is_multiplier() const { return value >= 100; }
};

constexpr NumberWord kNumberWords[] = {
    {"zero", 0},      {"one", 1},         {"two", 2},           {"three", 3},
    {"four", 4},      {"five", 5},        {"six", 6},           {"seven", 7},
    {"eight", 8},     {"nine", 9},        {"ten", 10},          {"eleven", 11},
    {"twelve", 12},   {"thirteen", 13},   {"fourteen", 14},     {"fifteen", 15},
    {"sixteen", 16},  {"seventeen", 17},  {"eighteen", 18},     {"nineteen", 19},
    {"twenty", 20},   {"thirty", 30},     {"forty", 40},        {"fifty", 50},
    {"sixty", 60},    {"seventy", 70},    {"eighty", 80},       {"ninety", 90},
    {"hundred", 100}, {"thousand", 1000}, {"million", 1000000}, {"billion", 1000000000},
};

const NumberWord* number_word_at(const ParserContext& context, std::uint32_t offset) {
  // Built once, on the first call, and shared by later calls.
  static const RowIndex kByWord(kNumberWords, &NumberWord::word);
  return kByWord.find(context.token_source_text(offset));
}

/// The next word, also after an "and".
const NumberWord* take_number_word(ParserContext& context) {
  // The "and" is consumed only together with a number word behind it. Otherwise it stays unread,
  // where apply_infix_word can take it as the logical operator.
  const std::uint32_t skipped = context.peek_word_is(0, "and") ? 1 : 0;
  const NumberWord* word = number_word_at(context, skipped);
  if (word != nullptr) context.position += skipped + 1;
  return word;
}

/// The "-one" of "twenty-one": 1, else 0.
std::int64_t take_hyphenated_digit(ParserContext& context) {
  // Both the minus and the digit must be glued: "twenty-one" is 21, while "twenty - one" remains a
  // subtraction.
  if (!context.peek_is(Symbol::Minus) || !context.peek()->glued) return 0;
  const NumberWord* digit = number_word_at(context, 1);
  if (digit == nullptr || !digit->is_digit() || !context.peek(1)->glued) return 0;
  context.position += 2;
  return digit->value;
}

}  // namespace

// "three hundred and five thousand" runs as follows: the group is 3, then 300, then 305;
// "thousand" makes it 305000 and moves it to the total, and the group starts again at 0. A leading
// "and" is not accepted, as the first test looks at the very first word.
Reading<Decimal> parse_number_words(ParserContext& context) {
  if (number_word_at(context, 0) == nullptr) return not_mine;
  Decimal total;
  Decimal group;  // what the next thousand or million counts
  while (const NumberWord* word = take_number_word(context)) {
    if (!word->is_multiplier()) {
      const std::int64_t digit = word->is_tens() ? take_hyphenated_digit(context) : 0;
      group = TRY(checked_add(group, word->value + digit));
      continue;
    }
    // A multiplier with nothing before it counts once: "thousand" is 1000.
    if (group.is_zero()) group = 1;
    group = TRY(checked_multiply(group, word->value));
    // A hundred stays in the group, so that a later "thousand" multiplies it as well. The larger
    // multipliers close the group.
    if (word->value == 100) continue;
    total = TRY(checked_add(total, group));
    group = 0;
  }
  return TRY(checked_add(total, group));
}

}  // namespace calculator
