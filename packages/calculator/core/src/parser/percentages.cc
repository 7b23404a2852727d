// Questions that a value begins and "is" goes on with: "120 is what % of 400", "45 is 10% off
// what", "3 is to 4 as what is to 20".
#include "parser/amounts.h"

namespace calculator {
namespace {

/// As compare_amounts, for phrases that only compare what has one unit.
Result<Amounts> convert_to_first(const ParserContext& context, const CalcValue& first,
                                 const CalcValue& second, std::string_view purpose) {
  // The second amount comes back in the unit of the first. Whatever the reason a conversion fails
  // for, the caller sees one error that names the phrase.
  const Result<Decimal> converted = convert_to_unit_of(first, second, context.config());
  if (!converted) return error_unrecognized(purpose);
  return Amounts{TRY(magnitude_for(first, purpose)), *converted};
}

/// "60 km/h is how much per minute".
Reading<CalcValue> ask_for_rate(ParserContext& context, const CalcValue& left) {
  // Neither "how much" nor "what" is required; the unit suffix after them decides whether this is
  // a question for a rate.
  if (!context.eat_words({"how", "much"})) context.eat_word("what");
  const std::optional<UnitRow> unit = per_unit_suffix(context);
  if (!unit) return not_mine;
  ++context.operation_count;
  return expand_rate_unit(left, *unit);
}

/// "5 km is what in miles".
Reading<CalcValue> ask_for_conversion(ParserContext& context, const CalcValue& left) {
  // Read one token ahead while the position is still on "what". In "what in miles" this is "in",
  // which is stepped over below, so that the conversion starts at "miles".
  const std::string_view word = context.token_source_text(1);
  if (!context.eat_word("what") || !is_conversion_word(word)) return not_mine;
  ++context.position;
  ++context.operation_count;
  CalcValue converted = TRY(parse_requested_conversion(context, left, word));
  context.edit_notes().expression = note::Plain{};
  return converted;
}

/// "8 is 2 to the power of what".
Reading<CalcValue> ask_for_power(ParserContext& context, const CalcValue& left) {
  // The three pairs come from the endings accepted below: "to the power of what", "to what power"
  // and "to the what power". Looking for them first avoids parsing a base for a phrase that can't
  // be this one.
  if (!context.word_pair_ahead("of", "what") && !context.word_pair_ahead("what", "power") &&
      !context.word_pair_ahead("the", "what")) {
    return not_mine;
  }
  const CalcResult base = parse_primary(context);
  // A base that doesn't parse is no error here, as a later question may still understand the
  // words.
  if (!base || !context.eat_word("to")) return not_mine;
  if (!context.eat_words({"the", "power", "of", "what"})) {
    context.eat_word("the");
    if (!context.eat_word("what")) return not_mine;
    context.eat_word("power");
  }
  ++context.operation_count;
  const Decimal result = TRY(magnitude_for(left, "logarithm"));
  // For "8 is 2 to the power of what" this is the logarithm of 8 to base 2, which is 3.
  return decimal_log_base(result, TRY(magnitude_for(*base, "logarithm")));
}

// Takes the sign, "per cent" or "percent", but annotates just the last. That token is already
// eaten by then, hence the position less one.
bool eat_percent(ParserContext& context) {
  if (context.eat(Symbol::Percent) || context.eat_words({"per", "cent"})) return true;
  if (!context.eat_word("percent")) return false;
  context.annotate_token(context.position - 1, "percentageWord");
  return true;
}

/// "45 is 10% off what".
Reading<CalcValue> ask_for_original(ParserContext& context, const CalcValue& left) {
  if (!context.word_pair_ahead("off", "what") && !context.word_pair_ahead("on", "what")) {
    return not_mine;
  }
  CalcResult change = parse_primary(context);
  if (!change) return not_mine;
  // The primary may end before its percent sign, so the sign is taken here and turns 10 into a
  // share. A value that is a Percentage already passes without one; a plain number is refused
  // below.
  if (eat_percent(context)) change = TRY(percent_of_value(*change));
  const auto* share = std::get_if<Percentage>(&*change);
  // Has to be read before the next line eats the word.
  const bool off = context.peek_word_is(0, "off");
  if (!share || !context.eat_any_word({"on", "off"}) || !context.eat_word("what")) return not_mine;
  ++context.operation_count;
  // "45 is 10% off what" divides by 1 - 0.1 = 0.9 and gives 50; "55 is 10% on what" divides by 1.1
  // and gives 50 too. With 100% off the factor is zero, which is left to checked_divide.
  const Decimal factor =
      TRY(off ? checked_subtract(1, share->value) : checked_add(1, share->value));
  return value_with_magnitude(left, TRY(checked_divide(TRY(magnitude_for(left, "%")), factor)));
}

/// "20% is 50, what is 100%", "50 is 20%, what is 100".
Reading<CalcValue> complete_percentage(ParserContext& context, const CalcValue& left) {
  if (!context.word_pair_ahead("what", "is")) return not_mine;
  const CalcResult right = parse_expression_bp(context, kPhraseOperand);
  if (!right) return not_mine;
  // The share may stand on either side of "is". If the left value is a Percentage it is the share
  // and the right one the part, even when both are percentages; otherwise the right one has to be
  // the share, or the pointer is null and the phrase is refused.
  const bool share_first = std::holds_alternative<Percentage>(left);
  const auto* share = std::get_if<Percentage>(share_first ? &left : &*right);
  context.eat(Symbol::Comma);
  if (share == nullptr || !context.eat_words({"what", "is"})) return not_mine;
  ++context.operation_count;
  const CalcValue& part = share_first ? *right : left;
  const Decimal amount = TRY(magnitude_for(part, "%"));
  const CalcValue asked = TRY(parse_expression_bp(context, kPhraseOperand));
  // One of the two is the divisor in each answer below, so both are ruled out before the kind of
  // answer is known.
  if (amount.is_zero() || share->value.is_zero()) return error_division_by_zero();
  if (const auto* other_share = std::get_if<Percentage>(&asked)) {
    // "20% is 50, what is 100%": the whole is 50 / 0.2 = 250, times 1 is 250. The answer is a bare
    // Number, without the unit of the part.
    const Decimal whole = TRY(checked_divide(amount, share->value));
    return Number{TRY(checked_multiply(whole, other_share->value))};
  }
  const Decimal other = TRY(compare_amounts(context, part, asked, "%")).second;
  // "50 is 20%, what is 100": 0.2 * 100 / 50 = 0.4, shown as a share. The asked amount was first
  // made comparable with the part.
  return Percentage{TRY(checked_divide(TRY(checked_multiply(share->value, other)), amount))};
}

/// "30 is what % of 120", "20 is what % with 30 and 50", "0.35 is what %".
Reading<CalcValue> ask_for_percentage(ParserContext& context, const CalcValue& left) {
  // "what" may be left out before the forms with an operand. Just the last form, which ends the
  // line, insists on it.
  const bool has_what = context.eat_word("what");
  if (!eat_percent_word(context)) return not_mine;
  // Kept before it is eaten, since the word itself selects the calculation in the calls below.
  const std::string_view word = context.token_source_text();
  if (context.eat_any_word({"with", "after"})) {
    ++context.operation_count;
    return apply_chained_percentages(context, left, word);
  }
  if (context.eat_any_word({"of", "on", "off"})) {
    ++context.operation_count;
    const CalcValue other = TRY(parse_expression_bp(context, kPhraseOperand));
    const Amounts amounts = TRY(convert_to_first(context, left, other, "%"));
    return percentage_between(amounts.first, amounts.second, word);
  }
  // An operand directly after the percent word counts as if "of" stood between them.
  if (operand_follows(context)) {
    ++context.operation_count;
    return apply_chained_percentages(context, left, "of");
  }
  // "0.35 is what %" turns the value itself into a percentage. Anything left on the line means
  // that the phrase is a different one.
  if (!has_what || !context.at_end()) return not_mine;
  ++context.operation_count;
  return to_percentage_value(left);
}

/// "80 is what discount off 100".
Reading<CalcValue> ask_for_discount(ParserContext& context, const CalcValue& left) {
  if (!context.eat_words({"what", "discount", "off"})) return not_mine;
  ++context.operation_count;
  const CalcValue price = TRY(parse_expression_bp(context, kPhraseOperand));
  const Amounts amounts = TRY(compare_amounts(context, left, price, "discount"));
  return percentage_between(amounts.first, amounts.second, "off");
}

/// "150 is what multiple of 50".
Reading<CalcValue> ask_for_multiple(ParserContext& context, const CalcValue& left) {
  if (!context.eat_word("what") || !context.eat_any_word({"multiplier", "multiple"})) {
    return not_mine;
  }
  // Read after "multiple" is eaten, so this is the "of", "off" or "on" that multiplier_between is
  // given.
  const std::string_view word = context.token_source_text();
  if (!context.eat_any_word({"of", "off", "on"})) return not_mine;
  ++context.operation_count;
  const CalcValue other = TRY(parse_expression_bp(context, kPhraseOperand));
  const Amounts amounts = TRY(compare_amounts(context, left, other, "multiple"));
  return multiplier_between(amounts.first, amounts.second, word);
}

/// "20 is 25% of what", "6 kg is 0.5 of what".
Reading<CalcValue> ask_for_whole(ParserContext& context, const CalcValue& left) {
  constexpr BindingPower kFactor = 4;  // up to "of"
  if (!context.word_pair_ahead("of", "what")) return not_mine;
  // The parse must stop before "of", or the check after it would find no "of what" left.
  const CalcResult factor = parse_expression_bp(context, kFactor);
  if (!factor || !context.eat_words({"of", "what"})) return not_mine;
  ++context.operation_count;
  const Decimal part = TRY(magnitude_for(left, "of what"));
  const Decimal divisor = TRY(magnitude_for(*factor, "of what"));
  // "20 is 25% of what" gives 20 / 0.25 = 80, and "6 kg is 0.5 of what" gives 12 kg: the unit is
  // that of the left value.
  return value_with_magnitude(left, TRY(checked_divide(part, divisor)));
}

/// "3 is to 4 as what is to 20", "3 is to 4 as 15 is to what".
Reading<CalcValue> complete_ratio(ParserContext& context, const CalcValue& left) {
  if (!context.eat_word("to")) return not_mine;
  const CalcResult right = parse_expression_bp(context, kPhraseOperand);
  // Once "as" is read the sentence belongs to this question, and whatever fails after it is an
  // error instead of a refusal.
  if (!right || !context.eat_word("as")) return not_mine;
  ++context.operation_count;
  // Both sides of the known ratio are brought to one unit, so that their quotient has none and the
  // answer can take the unit of the other known amount.
  const auto [first, second] = TRY(convert_to_first(context, left, *right, "ratio"));
  // Says which side is asked for. If "what is to" doesn't come first, "is to what" has to follow
  // the known amount.
  const bool first_missing = context.eat_words({"what", "is", "to"});
  const CalcValue known = TRY(parse_expression_bp(context, kPhraseOperand));
  const Decimal amount = TRY(magnitude_for(known, "ratio"));
  if (!first_missing && !context.eat_words({"is", "to", "what"})) {
    return error_unrecognized("ratio");
  }
  // "3 is to 4 as what is to 20" gives 20 * 3 / 4 = 15; "3 is to 4 as 15 is to what" gives 15 * 4
  // / 3 = 20.
  const Decimal product = TRY(checked_multiply(amount, first_missing ? first : second));
  return value_with_magnitude(known, TRY(checked_divide(product, first_missing ? second : first)));
}

/// The first that knows the words after "is" answers.
constexpr Reading<CalcValue> (*kQuestions[])(ParserContext&, const CalcValue& left) = {
    ask_for_rate,       ask_for_conversion, ask_for_power,    ask_for_original, complete_percentage,
    ask_for_percentage, ask_for_discount,   ask_for_multiple, ask_for_whole,    complete_ratio,
};

}  // namespace

// The position is on "is" at the start, and each question begins one token after it. A question
// may eat words before it refuses, as ask_for_rate does with "what", so each gets an Attempt of
// its own that takes back what wasn't kept. An error, unlike a refusal, ends the search at once.
Reading<CalcValue> parse_percentage_phrase(ParserContext& context, const CalcValue& left) {
  for (const auto question : kQuestions) {
    Attempt attempt(context);
    ++context.position;
    if (auto answer = TRY(question(context, left))) return attempt.keep(std::move(answer));
  }
  return not_mine;
}

}  // namespace calculator
