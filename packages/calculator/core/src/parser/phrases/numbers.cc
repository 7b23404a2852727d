// Sentences about numbers: "is 91 a prime number", "remainder of 17 divided by 5", "round 2.1 up",
// "random between 1 and 6", "clamp 15 between 0 and 10".
#include <algorithm>

#include "parser/amounts.h"
#include "parser/phrases/sentence.h"

namespace calculator {
namespace {

// Division

/// "is prime 97".
RuleOutcome ask_for_prime(ParserContext& context) {
  ++context.operation_count;
  const CalcValue value = TRY(parse_expression_bp(context, kWholeExpression));
  return Boolean{is_prime(TRY(magnitude_for(value, "prime")))};
}

/// "is 91 a prime number".
RuleOutcome tell_whether_prime(ParserContext& context) {
  if (!word_ahead(context, "prime")) return not_mine;
  Attempt attempt(context);
  const CalcResult number = parse_expression_bp(context, kWholeExpression);
  if (!number) return not_mine;
  context.eat_word("a");
  if (!context.eat_word("prime")) return not_mine;
  context.eat_word("number");
  attempt.keep();
  ++context.operation_count;
  return Boolean{is_prime(TRY(magnitude_for(*number, "prime")))};
}

/// Signs may stand before both numbers; the result has that of the first.
RuleOutcome remainder(ParserContext& context) {
  constexpr std::string_view kRemainder = "remainder";
  ++context.operation_count;
  const CalcValue dividend = TRY(parse_prefix_operand(context));
  if (!context.eat_words({"divided", "by"})) return error_unrecognized(kRemainder);
  const CalcValue divisor = TRY(parse_prefix_operand(context));
  const auto [amount, part] = TRY(compare_amounts(context, dividend, divisor, kRemainder));
  return Number{TRY(checked_remainder(amount, part))};
}

// Rounding

/// "up" or "down", else as it was.
RoundingMode parse_direction(ParserContext& context, RoundingMode mode) {
  if (context.eat_word("up")) return RoundingMode::Up;
  if (context.eat_word("down")) return RoundingMode::Down;
  return mode;
}

/// "nearest", "next" or "last" before what to round to.
RoundingMode parse_qualifier(ParserContext& context, RoundingMode mode) {
  static constexpr std::string_view kQualifiers[] = {"nearest", "next", "last"};
  skip_article_the(context, kQualifiers);
  const std::string_view word = context.token_source_text();
  if (std::ranges::find(kQualifiers, word) == std::end(kQualifiers)) return mode;
  const std::uint32_t token = context.position++;
  if (word == "next") context.annotate_token(token, "dateQualifier", "dateQualifierNext");
  if (word == "last") context.annotate_token(token, "dateQualifier", "dateQualifierPrevious");
  return rounding_mode_of_word(mode, word);
}

/// Whether something follows the bracket, as in "round(pi * 100) / 100", that doesn't say how to
/// round, as in "round (10.5 + 5) / 7 to 2 decimals".
bool is_function_call(const ParserContext& context) {
  if (!context.peek_is(Symbol::OpenParen)) return false;
  bool goes_on = false;
  int depth = 0;
  for (std::uint32_t offset = 0; depth >= 0 && context.peek(offset) != nullptr; ++offset) {
    if (depth == 0 && offset != 0) {
      const std::string_view word = context.token_source_text(offset);
      if (word == "to" || word == "up" || word == "down") return false;
      goes_on = true;
    }
    depth += context.peek_is(Symbol::OpenParen, offset);
    depth -= context.peek_is(Symbol::CloseParen, offset);
  }
  return goes_on;
}

/// "round up 3.2", "round 3.14159 to 2 dp", "round 1234 to the nearest hundred"; but round(x, 2) is
/// a function.
RuleOutcome round(ParserContext& context) {
  if (bracket_has_comma(context, 0) || is_function_call(context)) return not_mine;
  ++context.operation_count;
  RoundingMode mode = parse_direction(context, RoundingMode::Nearest);
  const CalcValue value = TRY(parse_expression_bp(context, kPhraseOperand));
  mode = parse_direction(context, mode);
  if (!context.eat_word("to")) return round_value(value, 1, mode);
  if (const auto places = TRY(parse_decimal_places(context, "decimals"))) {
    return round_to_decimal_places(value, *places, mode);
  }
  mode = parse_qualifier(context, mode);
  return round_to_target(value, TRY(parse_rounding_target(context)), mode);
}

// Random numbers

/// The output function of SplitMix64: spreads every bit of the seed over the result.
std::uint64_t split_mix(std::uint64_t seed) {
  seed = (seed ^ (seed >> 30)) * 0xBF58476D1CE4E5B9;
  seed = (seed ^ (seed >> 27)) * 0x94D049BB133111EB;
  return seed ^ (seed >> 31);
}

uint128 random_bits(const Clock& clock) {
  constexpr std::uint64_t kIncrement = 0x9E3779B97F4A7C15;
  constexpr std::uint64_t kSecondHalf = 0xD1B54A32D192ED03;
  const std::int64_t now = std::max<std::int64_t>(0, absl::ToUnixNanos(clock.now()));
  const std::uint64_t seed = static_cast<std::uint64_t>(now) + kIncrement;
  return uint128{split_mix(seed)} << 64 | split_mix(seed ^ kSecondHalf);
}

Result<std::int64_t> parse_random_bound(ParserContext& context) {
  const CalcValue value = TRY(parse_expression_bp(context, kPhraseOperand));
  const auto bound = TRY(magnitude_for(value, "random")).to_int64();
  if (!bound) return error_unrecognized("random");
  return *bound;
}

/// "random number between 1 and 6": both ends may come.
RuleOutcome random_number(ParserContext& context) {
  context.eat_word("number");
  context.eat_any_word({"between", "from"});
  ++context.operation_count;
  const std::int64_t low = TRY(parse_random_bound(context));
  TRY(expect_word(context, {"and", "to", "through"}, "random"));
  const std::int64_t high = TRY(parse_random_bound(context));
  if (high < low) return error_unrecognized("random");
  const auto count = static_cast<uint128>(int128{high} - low + 1);
  const auto offset = static_cast<int128>(random_bits(context.clock()) % count);
  return Number{static_cast<std::int64_t>(low + offset)};
}

// Limits

/// The words before a bound may be missing: "clamp 15 0 10".
Result<void> expect_bound(ParserContext& context, std::initializer_list<std::string_view> words) {
  if (context.peek_as<token::Number>() || context.peek_as<BasedInteger>()) return {};
  return expect_word(context, words, "clamp");
}

RuleOutcome clamp(ParserContext& context) {
  ++context.operation_count;
  const CalcValue value = TRY(parse_expression_bp(context, kPhraseOperand));
  TRY(expect_bound(context, {"from", "between"}));
  const CalcValue low = TRY(parse_expression_bp(context, kPhraseOperand));
  TRY(expect_bound(context, {"to", "and"}));
  const CalcValue high = TRY(parse_expression_bp(context, kPhraseOperand));
  return clamp_value(value, low, high, context.config());
}

constexpr Sentence kSentences[] = {
    {"is prime", ask_for_prime},
    {"is", tell_whether_prime},
    {"remainder of", remainder},
    {"round", round},
    {"random", random_number},
    {"clamp", clamp},
    {"scrub", clamp},
    {"scrubber", clamp},
};

}  // namespace

RuleOutcome rule_numbers(ParserContext& context, LookAhead words) {
  return read_sentence(kSentences, context, words);
}

}  // namespace calculator
