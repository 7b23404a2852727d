// Words of percentages and money after a value: "20% off 80", "15% tip on 40", "1000 invested 1500
// returned", "$1000 for 3 years at 5%".
#include <algorithm>
#include <cmath>

#include "parser/amounts.h"
#include "parser/phrases/finance.h"
#include "parser/word_rows.h"
#include "text/unicode.h"

namespace calculator {
namespace {

// The share as a fraction of one: changed_by takes it from 1 or adds it to 1, so 20% counts as
// 0.2. The magnitude is dereferenced at once, so the left must be a percentage or another share.
// The conditions in the word tables see to that for each handler that calls this.
Decimal share_of(const WordOperand& operand) { return *value_magnitude(operand.left); }

/// What is left of one when the share is taken off, or what it becomes when the share is added.
Result<Decimal> changed_by(const Decimal& share, bool less) {
  // 20% off gives the factor 0.8, a 15% tip gives 1.15. A share above one that is taken off gives
  // a negative factor, which is not refused here.
  return less ? checked_subtract(1, share) : checked_add(1, share);
}

// The result keeps the kind and unit of the whole and only its magnitude changes: $80 by 0.8 is
// $64.
CalcResult scale(const CalcValue& whole, const Decimal& factor, std::string_view piece) {
  const Decimal magnitude = TRY(magnitude_for(whole, piece));
  return value_with_magnitude(whole, TRY(checked_multiply(magnitude, factor)));
}

// Reads the whole at kTerm, the strength used for the right side of a plus, so that a later plus
// stays outside: "20% off 80 + 5" is 64 + 5.
CalcResult scale_next(ParserContext& context, const Decimal& factor, std::string_view piece) {
  return scale(TRY(parse_expression_bp(context, kTerm)), factor, piece);
}

/// What is taxed, tipped or discounted: pounds are money there, "lb" are not.
CalcResult parse_price(ParserContext& context) {
  // The parsed value no longer tells how its unit was written, so the start is kept to look at the
  // words again.
  const std::uint32_t start = context.position;
  CalcValue price = TRY(parse_expression_bp(context, kTerm));
  // Just the tokens that the price took up. An "lb" further along the line must not make this
  // price a weight.
  const auto read = std::span(context.tokens()).subspan(start, context.position - start);
  // Lower case first, so that "LBS" counts as well. One such word anywhere in the price is enough.
  const bool is_weight = std::ranges::any_of(read, [](const Token& token) {
    const auto* word = token.as<token::Word>();
    return word != nullptr && to_ascii_lower(word->text).starts_with("lb");
  });
  return is_weight ? price : pounds_to_currency(std::move(price));
}

// Amounts over time

/// "1000 invested 1500 returned" is a gain of half; "over 2 years" asks for the gain of each.
WordOutcome find_return(ParserContext& context, const WordOperand& operand) {
  constexpr std::string_view kPiece = "invested";
  take_operator(context);
  const CalcValue result = TRY(parse_expression_bp(context, kPhraseOperand));
  // A ratio makes sense only between plain numbers of the same measure, so both amounts pass
  // through compare_amounts before they are divided.
  const auto [invested, returned] = TRY(compare_amounts(context, operand.left, result, kPiece));
  // Once "invested" is taken there is no way back: without "returned" the line is an error and not
  // left to other words.
  if (!context.eat_word("returned")) return error_unrecognized(kPiece);
  const Decimal ratio = TRY(checked_divide(returned, invested));
  // 1500 / 1000 is 1.5, and less the 1 that was put in, the gain is 0.5.
  if (!context.eat_any_word({"after", "over"})) return Multiplier{TRY(checked_subtract(ratio, 1))};
  const CalcValue duration =
      TRY(in_written_unit(context, TRY(parse_expression_bp(context, kPhraseOperand))));
  // The magnitude of the duration is the number of periods, so its unit decides what the gain is
  // counted by: "2 years" gives 2 and a gain per year.
  const double periods = TRY(magnitude_for(duration, kPiece)).to_double();
  // The gain that, compounded over the periods, leads to the ratio: 1.5 over 2 years is the square
  // root of 1.5 less 1, about 22.5%. The power can come out infinite, as for a duration of zero,
  // hence the check when it is turned back into a decimal.
  return Percentage{TRY(decimal_from_f64(std::pow(ratio.to_double(), 1 / periods) - 1))};
}

// Rates come in three forms. A speed is an ordinary quantity whose unit has the type Speed, so it
// is found through the unit table, not by the type of the value.
bool is_rate(const CalcValue& value) {
  const auto* quantity = std::get_if<Quantity>(&value);
  return (quantity != nullptr && unit_at(quantity->unit.row).type == UnitType::Speed) ||
         std::holds_alternative<UnitRate>(value) || std::holds_alternative<TextUnitRate>(value);
}

/// "for 3 h", and "for an hour" or "for a day" without a number.
CalcResult parse_extent(ParserContext& context, const CalcValue& rate) {
  // Only a rate without an article reads a full term. In the other cases a bare unit has to
  // follow, so "5 for 3" is an error.
  const bool article = context.eat_any_word({"a", "an"});
  if (!article && is_rate(rate)) return parse_term(context);
  const std::optional<UnitRow> unit = unit_at_position(context);
  if (!unit) return error_unrecognized("for");
  // A unit named without a number stands for one of it: "for an hour" is 1 hour.
  return Quantity{1, {*unit}};
}

/// "$1000 for 3 years at 5%", "$20/h for 3 h".
WordOutcome apply_for(ParserContext& context, const WordOperand& operand) {
  // Pounds count as money only for the interest. The multiplication below uses the left operand as
  // it was written.
  const CalcValue amount = pounds_to_currency(operand.left);
  if (std::holds_alternative<TextUnitQuantity>(amount) || std::holds_alternative<Number>(amount)) {
    // An error of the interest phrase is dropped. The attempt ends with this block, which puts the
    // position back on "for" before the word is read a second time below.
    Attempt attempt(context);
    ++context.operation_count;
    CalcResult balance = parse_interest(context, amount, InterestAnswer::Balance);
    if (balance) return attempt.keep(*std::move(balance));
  }
  // Reading the extent moves the position on, so the place of "for" is kept for its label.
  const std::uint32_t word = context.position;
  take_operator(context);
  const CalcValue extent = TRY(parse_extent(context, operand.left));
  // Labelled only after the extent was read, so a failed "for" is not shown as a multiplication.
  context.annotate_token(word, "operator", "multiplicationOperator");
  // "60 mph for 300 miles" takes 5 hours.
  if (auto value = evaluate_at_rate(extent, operand.left, context.config())) {
    return *std::move(value);
  }
  // What evaluate_at_rate has no answer for is a plain product of the two sides.
  return apply_binary_operator(BinaryOperator::Multiply, operand.left, extent, context.config());
}

// Keeps "after" away from a date on the left, so that this row does not apply there.
bool is_no_date(const ParserContext&, const WordOperand& operand) {
  return !left_is<Date>(operand);
}

/// "$1000 after 3 years at 5%", "100 kg after 2 years at 10% decay". Else a date follows.
WordOutcome apply_after(ParserContext& context, const WordOperand& operand) {
  CalcValue amount = pounds_to_currency(operand.left);
  // Money commits to interest. Unlike in apply_for, an error of the phrase is final here and no
  // other reading is tried.
  if (std::holds_alternative<TextUnitQuantity>(amount)) {
    ++context.operation_count;
    return parse_interest(context, amount, InterestAnswer::Balance);
  }
  if (!left_is<Quantity>(operand) && !left_is<Number>(operand)) return WordStep::Pass;
  // Each Pass below leaves without keeping the attempt, so the next reader finds the position on
  // "after" again.
  Attempt attempt(context);
  take_operator(context);
  // A date is no duration, and each level of "10 days after christmas(" would be read twice.
  if (evaluate_date_expression(context).value_or(std::nullopt)) return WordStep::Pass;
  CalcResult grown = parse_growth_phrase(context, std::move(amount));
  // A phrase of growth that can't be read is no error yet, as the words may still mean something
  // to another reader.
  if (!grown) return WordStep::Pass;
  return attempt.keep(*std::move(grown));
}

// After a percentage

bool is_percentage(const ParserContext&, const WordOperand& operand) {
  return left_is<Percentage>(operand);
}

// The percentage takes the place of the left operand, so in "20 percent off 80" the later "off"
// finds a percentage there, as its row demands.
WordOutcome make_percentage(ParserContext& context, const WordOperand& operand) {
  ++context.position;
  return percent_of_value(operand.left);
}

// Both words are needed: "sales" without "tax" behind it is left alone.
bool is_sales_tax(const ParserContext& context, const WordOperand& operand) {
  return left_is<Percentage>(operand) && context.peek_word_is(1, "tax");
}

/// "8% sales tax on 100" is the tax, "8% sales tax off 100" what remains.
WordOutcome apply_sales_tax(ParserContext& context, const WordOperand& operand) {
  constexpr std::string_view kPiece = "sales tax";
  // Steps over "sales" and "tax", which is_sales_tax has already found.
  context.position += 2;
  // Asked before the word is eaten, since all five words are accepted alike and only "off" changes
  // the result.
  const bool off = context.peek_word_is(0, "off");
  if (!context.eat_any_word({"from", "off", "in", "of", "on"})) return error_unrecognized(kPiece);
  ++context.operation_count;
  // For 8% and 100 this branch gives 92, the other one 8.
  if (off) {
    return scale_next(context, TRY(changed_by(share_of(operand), true)), kPiece);
  }
  return factor_of_value(operand.left, TRY(parse_expression_bp(context, kTerm)));
}

// A small word must follow the name, so a bare "10% increase" is not taken for a calculation.
bool is_change(const ParserContext& context, const WordOperand& operand) {
  return left_is<Percentage>(operand) &&
         (context.peek_word_is(1, "on") || context.peek_word_is(1, "from") ||
          context.peek_word_is(1, "of") || context.peek_word_is(1, "in"));
}

/// "10% increase on 50" is the new amount, "10% increase of 50" the change alone.
WordOutcome apply_change(ParserContext& context, const WordOperand& operand) {
  const bool less = operand.word == "decrease" || operand.word == "drop";
  context.annotate_token(context.position++, "wordComment");
  // With 10% and 50, "increase of" gives 5, "increase on" 55 and "decrease on" 45. The word has to
  // be looked at before take_operator moves past it.
  const bool change_alone = context.peek_word_is(0, "of") || context.peek_word_is(0, "in");
  take_operator(context);
  const Decimal share = share_of(operand);
  return scale_next(context, change_alone ? share : TRY(changed_by(share, less)), operand.word);
}

WordOutcome take_part(ParserContext& context, const WordOperand& operand) {
  take_operator(context);
  return factor_of_value(operand.left, TRY(parse_expression_bp(context, kTerm)));
}

bool is_percentage_on(const ParserContext& context, const WordOperand& operand) {
  return left_is<Percentage>(operand) && context.peek_word_is(1, "on");
}

/// "10% deposit on 50" asks for the deposit.
WordOutcome take_named_part(ParserContext& context, const WordOperand& operand) {
  // Two words are taken, the name and the "on" that is_percentage_on has checked. The amount is
  // read as a price, so pounds are money here.
  take_operator(context, 2);
  return factor_of_value(operand.left, TRY(parse_price(context)));
}

bool is_polite(const ParserContext& context, const WordOperand& operand) {
  return left_is<Percentage>(operand) &&
         (context.peek_word_is(1, "of") || context.peek_word_is(1, "from") ||
          context.peek_word_is(1, "off") || context.peek_word_is(1, "on"));
}

// The left operand goes on unchanged, so the word after this one meets the same percentage.
WordOutcome skip_word(ParserContext& context, const WordOperand& operand) {
  ++context.position;
  return operand.left;
}

// Wider than is_percentage: a fraction such as 1/3 passes too, which "off" accepts and the other
// late words do not.
bool left_is_share(const ParserContext&, const WordOperand& operand) {
  return is_share(operand.left);
}

/// Takes the name of the change, if it has one, and "on 80", "off 80" or "off what is 80".
WordOutcome change_price(ParserContext& context, const WordOperand& operand, bool less) {
  // A bare "on" or "off" is itself the word at the position, whereas a name such as "tip" has to
  // be stepped over first.
  const bool named = operand.word != "on" && operand.word != "off";
  if (named) ++context.position;
  // A written "off" turns an addition into a reduction, so "20% VAT off 100" is 80. It never works
  // the other way: "20% discount on 80" stays 64.
  less |= context.peek_word_is(0, "off");
  if (!context.eat_any_word({"on", "off"})) return error_unrecognized(operand.word);
  context.eat_word("of");
  ++context.operation_count;
  const Decimal factor = TRY(changed_by(share_of(operand), less));
  if (!context.eat_words({"what", "is"})) {
    // Only a named change reads its amount as a price. After a bare "off", pounds remain what the
    // expression made of them.
    if (!named) return scale_next(context, factor, operand.word);
    return scale(TRY(parse_price(context)), factor, operand.word);
  }
  const CalcValue result = TRY(parse_expression_bp(context, kUpToConversion));
  // Here the amount after the change is known and the one before is wanted: 20% off what is 80
  // gives 80 / 0.8 = 100. The answer is a plain number, even when the known amount has a unit.
  return Number{TRY(checked_divide(TRY(magnitude_for(result, operand.word)), factor))};
}

/// "15% tip on 40".
WordOutcome add_to_price(ParserContext& context, const WordOperand& operand) {
  return change_price(context, operand, false);
}

/// "20% off 80", "1/3 off 90", "20% discount on 80".
WordOutcome take_off_price(ParserContext& context, const WordOperand& operand) {
  return change_price(context, operand, true);
}

/// "20% VAT on 100" adds the tax, "20% VAT in 120" is the part of 120 that is tax. Before other
/// words, "VAT" changes nothing.
WordOutcome apply_tax(ParserContext& context, const WordOperand& operand) {
  const bool contained = context.peek_word_is(1, "in");
  // The rows let these words in at any strength, since they may be mere names. "VAT in" however
  // calculates like a product, so it waits while a stronger operator still needs the left operand.
  if (contained && operand.min_power > kProduct) return WordStep::Stop;
  context.annotate_token(context.position, "wordComment");
  // Although the call is named for adding, change_price looks for "off" itself, so both words can
  // go through it.
  if (context.peek_word_is(1, "on") || context.peek_word_is(1, "off")) {
    return add_to_price(context, operand);
  }
  ++context.position;
  if (!contained) return operand.left;
  take_operator(context);
  const CalcValue total = TRY(parse_price(context));
  const Decimal share = share_of(operand);
  // The total already contains the tax: for 20% in 120 this is 24, and divided by 1.2 it leaves
  // 20, the tax on a net 100.
  const Decimal part = TRY(checked_multiply(TRY(magnitude_for(total, operand.word)), share));
  return value_with_magnitude(total, TRY(checked_divide(part, TRY(checked_add(1, share)))));
}

// A row holds the word, its binding strength, the handler and, where given, the condition under
// which it applies. "coupon" and its like are taken only before "on"; before "off" they can still
// be skipped by apply_percentage_filler, after which "off" does the work.
constexpr WordRow kEarlyWords[] = {
    {"invested", 5, find_return},
    {"for", 5, apply_for},
    {"after", 5, apply_after, is_no_date},
    {"percent", kAlways, make_percentage},
    {"tax", kAlways, apply_tax, is_percentage},
    {"vat", kAlways, apply_tax, is_percentage},
    {"gst", kAlways, apply_tax, is_percentage},
    {"hst", kAlways, apply_tax, is_percentage},
    {"pst", kAlways, apply_tax, is_percentage},
    {"markup", kAlways, apply_tax, is_percentage},
    {"surcharge", kAlways, apply_tax, is_percentage},
    {"sales", kProduct, apply_sales_tax, is_sales_tax},
    {"increase", kProduct, apply_change, is_change},
    {"decrease", kProduct, apply_change, is_change},
    {"rise", kProduct, apply_change, is_change},
    {"drop", kProduct, apply_change, is_change},
    {"coupon", kProduct, take_off_price, is_percentage_on},
    {"cut", kProduct, take_off_price, is_percentage_on},
    {"loss", kProduct, take_off_price, is_percentage_on},
    {"reduction", kProduct, take_off_price, is_percentage_on},
    {"saving", kProduct, take_off_price, is_percentage_on},
    {"savings", kProduct, take_off_price, is_percentage_on},
    {"deposit", kProduct, take_named_part, is_percentage_on},
    {"commission", kProduct, take_named_part, is_percentage_on},
    {"interest", kProduct, take_named_part, is_percentage_on},
};

// "tip", "discount" and "gratuity" check only the left operand, so a missing "on" or "off" behind
// them is an error from change_price.
constexpr WordRow kLateWords[] = {
    {"from", kProduct, take_part, is_percentage},
    {"please", kAlways, skip_word, is_polite},
    {"on", kProduct, add_to_price, is_percentage},
    {"off", kProduct, take_off_price, left_is_share},
    {"tip", kProduct, add_to_price, is_percentage},
    {"discount", kProduct, take_off_price, is_percentage},
    {"gratuity", kProduct, add_to_price, is_percentage},
};

/// Words that mean something in a phrase.
constexpr std::string_view kPhraseWords[] = {
    "a",   "an",  "and", "as",       "decrease", "discount", "drop",   "from",  "gratuity",
    "gst", "hst", "in",  "increase", "is",       "less",     "markup", "more",  "of",
    "off", "on",  "or",  "per",      "please",   "pst",      "rise",   "sales", "surcharge",
    "tax", "the", "tip", "to",       "vat",      "what"};
// is_filler searches the list by halves, which misses words in an unsorted one. A word put in the
// wrong place stops the build.
static_assert(std::ranges::is_sorted(kPhraseWords));

/// A word that means nothing to the calculator: "20% staff off 100".
bool is_filler(const ParserContext& context, std::string_view word) {
  // A word counts as filler only if nothing else claims it: no phrase word, letters throughout, no
  // unit found and no currency.
  return !std::ranges::binary_search(kPhraseWords, word) &&
         std::ranges::all_of(utf8_to_characters(word), is_letter) && !context.unit_word_at(1) &&
         !currency_code_from_text(word, context.config().currency_rates);
}

}  // namespace

// The table is built at the first call and serves all later ones.
WordOutcome apply_money_word(ParserContext& context, const WordOperand& operand) {
  static const WordTable kTable(kEarlyWords);
  return kTable.apply(context, operand);
}

WordOutcome apply_percentage_filler(ParserContext& context, const WordOperand& operand) {
  const bool amount_follows = context.peek_word_is(1, "on") || context.peek_word_is(1, "off") ||
                              context.peek_word_is(1, "of");
  // The lookups in is_filler come last, so they are made only for a word between a percentage and
  // "on", "off" or "of".
  if (!left_is<Percentage>(operand) || !amount_follows || !is_filler(context, operand.word)) {
    return WordStep::Pass;
  }
  // Checked only once the word is known to be filler, so that other words pass on whatever the
  // strength.
  if (operand.min_power > kProduct) return WordStep::Stop;
  context.annotate_token(context.position, "wordComment");
  return skip_word(context, operand);
}

WordOutcome apply_late_money_word(ParserContext& context, const WordOperand& operand) {
  static const WordTable kTable(kLateWords);
  return kTable.apply(context, operand);
}

CalcResult parse_right_operand(ParserContext& context, const CalcValue& left, BindingPower power) {
  CalcValue right = TRY(parse_expression_bp(context, power));
  if (power == kProduct + 1) right = TRY(with_following_unit(context, left, std::move(right)));
  // Once a rate was applied, a further "at" belongs to the right side alone: the example adds $720
  // and $162 to $882 instead of applying the second rate to a sum.
  if (power == kTerm && context.rate_applied && context.peek_at_sign()) {
    return apply_at_phrase(context, std::move(right));  // "40 h at $18/h + 6 h at $27/h"
  }
  // Two percentages are joined first, so in "10% + 20% of 50" the "of" is left for what the sum
  // makes of them.
  if (std::holds_alternative<Percentage>(left)) return right;
  // Kept before the word is eaten, because it later decides between a part and a change.
  const std::string_view word = context.token_source_text();
  const bool taken =
      std::holds_alternative<Percentage>(right)
          ? context.eat_any_word({"of", "from", "on", "off"})
          : is_share(right) && power < kExponent && context.eat_any_word({"of", "off"});
  if (!taken) return right;
  ++context.operation_count;
  const Decimal share = *value_magnitude(right);
  const bool change = word == "on" || word == "off";
  // "100 + 20% of 50" adds 10, while "100 + 20% off 50" adds 40.
  const Decimal factor = change ? TRY(changed_by(share, word == "off")) : share;
  // The scaled amount replaces the share as right operand, and operators that bind strongly enough
  // for this side may still follow it.
  return continue_expression(context, TRY(scale_next(context, factor, word)), power);
}

}  // namespace calculator
