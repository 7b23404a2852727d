// Words of arithmetic between two values: "3 of 4", "100 split between 4 people", "5 choose 2".
#include <algorithm>

#include "parser/amounts.h"
#include "parser/word_rows.h"

namespace calculator {
namespace {

// The right side is parsed one step above kProduct, so a further product is left to the caller and
// "2 x 3 x 4" groups from the left.
CalcResult multiply_by_next(ParserContext& context, const WordOperand& operand) {
  const CalcValue right = TRY(parse_right_operand(context, operand.left, kProduct + 1));
  return apply_binary_operator(BinaryOperator::Multiply, operand.left, right, context.config());
}

/// `left` as a share of the operand that follows.
CalcResult share_of_next(ParserContext& context, const CalcValue& left, BindingPower power,
                         std::string_view piece) {
  // compare_amounts brings the whole into the unit of the part before the division. "3 of 4" gives
  // 3 / 4 = 0.75, since a Percentage holds the fraction and not the 75.
  const CalcValue right = TRY(parse_expression_bp(context, power));
  const auto [part, whole] = TRY(compare_amounts(context, left, right, piece));
  return Percentage{TRY(checked_divide(part, whole))};
}

// The words, each with its effect

bool ends_in_multiplier(const ParserContext& context, const WordOperand& operand) {
  // At the end or before "speed" the "x" belongs to the number. Anywhere else the next row reads
  // it as a times sign.
  return left_is<Number>(operand) && (context.is_last() || context.peek_word_is(1, "speed"));
}

/// "2x", "2x speed".
WordOutcome make_multiplier(ParserContext& context, const WordOperand& operand) {
  ++context.position;
  context.eat_word("speed");
  // std::get relies on ends_in_multiplier, which has let only a Number through.
  return Multiplier{std::get<Number>(operand.left).value};
}

WordOutcome multiply(ParserContext& context, const WordOperand& operand) {
  take_operator(context);
  return multiply_by_next(context, operand);
}

// Token 0 is "of" itself, so the question starts at token 1.
bool asks_of_what(const ParserContext& context, const WordOperand& operand) {
  return left_is<Percentage>(operand) && context.peek_words_are(1, {"what", "is"});
}

/// "20% of what is 10".
WordOutcome find_whole(ParserContext& context, const WordOperand& operand) {
  // Passes "of", "what" and "is" together.
  take_operator(context, 3);
  const CalcValue part = TRY(parse_expression_bp(context, kUpToConversion));
  // 10 is divided by the fraction 0.2, which gives 50.
  return Number{TRY(checked_divide(TRY(magnitude_for(part, "of what")),
                                   std::get<Percentage>(operand.left).value))};
}

/// "3 of 4" alone asks for the share. After an operation, for a part of one and for anything but a
/// plain number the left side is a factor: "½ of 80", "20% of 80". These two take no sum.
WordOutcome apply_of(ParserContext& context, const WordOperand& operand) {
  const bool share = is_share(operand.left);
  // Decided before take_operator changes the context that it reads.
  const bool asks_share =
      !share && left_is<Number>(operand) && context.operation_count == operand.loop_operations;
  take_operator(context);
  if (asks_share) return share_of_next(context, operand.left, kUpToConversion, "of");
  // A share stops before a sum: "20% of 80 + 5" is 16 + 5 = 21. Other factors take all that stands
  // before a conversion.
  const BindingPower power = share ? kTerm : kUpToConversion;
  return factor_of_value(operand.left, TRY(parse_expression_bp(context, power)));
}

/// "120 is what % of 400".
WordOutcome apply_is(ParserContext& context, const WordOperand& operand) {
  auto answer = TRY(parse_percentage_phrase(context, operand.left));
  // No percentage phrase is not an error: the expression ends before "is".
  if (!answer) return WordStep::Stop;
  return *std::move(answer);
}

/// "2 to the power of 3" binds like 2^3.
bool is_number_to_power(const ParserContext& context, const WordOperand& operand) {
  return left_is<Number>(operand) && power_follows(context);
}

/// "5 km in miles".
WordOutcome convert(ParserContext& context, const WordOperand& operand) {
  CalcValue value = TRY(parse_word_operand(context, operand));
  // Reached only when the operand has parsed. The converted value no longer stands for the
  // interval between two dates.
  context.forget_date_interval();
  return value;
}

bool is_per_cent(const ParserContext& context, const WordOperand& operand) {
  return left_is<Number>(operand) && context.peek_word_is(1, "cent");
}

WordOutcome make_per_cent(ParserContext& context, const WordOperand& operand) {
  context.annotate_token(context.position, "wordComment");
  // "per" and "cent" are two tokens, both used up here.
  context.position += 2;
  return percent_of_value(operand.left);
}

/// "30 km per hour", "9.8 m per s²". "feet per mile" asks how many.
WordOutcome divide_by_unit(ParserContext& context, const WordOperand& operand) {
  // True for "feet per mile", where the amount was left out and nothing has been calculated yet.
  // Read before take_operator changes the context.
  const bool bare_unit = context.implicit_unit_count != 0 && context.operation_count == 0;
  take_operator(context);
  if (const std::optional<UnitRow> unit = unit_at_position(context)) {
    const auto* part = operand.left_as<Quantity>();
    // Units of one type ask for a conversion: one mile is given in feet, 5280. Units of different
    // types, as in "km per hour", make a rate below.
    if (bare_unit && part != nullptr && unit_at(part->unit.row).type == unit_at(*unit).type) {
      context.conversion_requested = true;
      return convert_to_unit(Quantity{1, {*unit}}, part->unit,
                             context.config().conversion_settings());
    }
    return value_per_unit(context, operand.left, *unit);
  }
  // Reached when no plain unit name stands here, as with "s²". The value is then divided by one
  // such unit.
  const auto divisor = TRY(parse_superscript_unit(context, 1));
  if (!divisor) return error_unrecognized("per");
  return apply_binary_operator(BinaryOperator::Divide, operand.left, *divisor, context.config());
}

/// "5 km cast in seconds" keeps the number.
WordOutcome cast(ParserContext& context, const WordOperand& operand) {
  take_operator(context);
  if (context.eat_word("in")) annotate_converter_word(context, context.position - 1, "in");
  const auto name = longest_unit_name_at(context, 1, max_unit_name_words());
  if (!name) return error_unrecognized("cast");
  context.position += name->words;
  // Only the magnitude is kept and the new unit is attached without conversion, so the result here
  // is 5 seconds.
  return Quantity{TRY(magnitude_for(operand.left, "cast")), {name->unit}};
}

/// "2 with what power is 8".
WordOutcome find_power(ParserContext& context, const WordOperand& operand) {
  auto power = TRY(parse_power_question(context, operand.left));
  // Unlike apply_is, a phrase that does not fit gives Pass and not Stop.
  if (!power) return WordStep::Pass;
  return *std::move(power);
}

bool is_not_last(const ParserContext& context, const WordOperand&) { return !context.is_last(); }

/// "50/50" and "50-50" are two parts. "60/40" would need two answers.
Reading<CalcValue> parse_equal_shares(ParserContext& context) {
  const auto* first = context.peek_as<token::Number>();
  const auto* second = context.peek_as<token::Number>(2);
  // The numbers must add up to 100. "30/40" makes 70 and is left to be parsed as an ordinary
  // expression, while "60/40" passes this test and is refused below.
  const bool shares = first != nullptr && second != nullptr &&
                      (context.peek_is(Symbol::Slash, 1) || context.peek_is(Symbol::Minus, 1)) &&
                      TRY(checked_add(first->value, second->value)) == 100;
  if (!shares) return not_mine;
  if (first->value != second->value) return error_unrecognized("split");
  context.position += 3;
  // Two equal parts: "100 split 50/50" is 100 / 2 = 50.
  return Number{2};
}

/// "100 split between 4 people", "100 split 50/50".
WordOutcome split(ParserContext& context, const WordOperand& operand) {
  take_operator(context);
  context.eat_any_word({"between", "among", "by", "into"});
  std::optional<CalcValue> parts = TRY(parse_equal_shares(context));
  // Tried only after the equal shares, since "50/50" would otherwise parse as a division and give
  // 1.
  if (!parts) parts = TRY(parse_expression_bp(context, kTerm));
  context.eat_any_word({"ways", "people", "persons"});
  return apply_binary_operator(BinaryOperator::Divide, operand.left, *parts, context.config());
}

// Keeps "5 square" apart from phrases that go on, such as "5 square meters".
bool no_word_follows(const ParserContext& context, const WordOperand&) {
  return context.peek_as<token::Word>(1) == nullptr;
}

/// "5 square".
WordOutcome square(ParserContext& context, const WordOperand& operand) {
  take_operator(context);
  context.note_function();
  // Multiplies the value by itself, so a quantity goes through the evaluator's rules for products.
  return apply_binary_operator(BinaryOperator::Multiply, operand.left, operand.left,
                               context.config());
}

/// "5 choose 2", "2 combinations of 5", "3 permutation 2". After "of", and after the plurals,
/// stands the number of things to take from.
WordOutcome count_choices(ParserContext& context, const WordOperand& operand) {
  const bool permutations = operand.word.starts_with("permutation");
  take_operator(context);
  // "of" is tested first because eat_word must move past it even after a plural. With the tests
  // swapped, "combinations of 5" would leave "of" in front of the operand.
  const bool pool_last =
      (operand.word != "choose" && context.eat_word("of")) || operand.word.ends_with('s');
  const CalcValue next = TRY(parse_expression_bp(context, kProduct + 1));
  const Decimal first = TRY(magnitude_for(operand.left, "choose"));
  const Decimal second = TRY(magnitude_for(next, "choose"));
  // "2 combinations of 5" and "5 choose 2" both become choose(5, 2), which is 10. "3 permutation
  // 2" has neither "of" nor a plural and stays choose(3, 2), which is 6 in order.
  return pool_last ? choose(second, first, permutations) : choose(first, second, permutations);
}

/// "2 pi". The constant is the right operand.
WordOutcome multiply_by_constant(ParserContext& context, const WordOperand& operand) {
  // The position stays on the constant, because multiply_by_next has to parse it. There is no
  // operator to take, so the operation is counted by hand.
  ++context.operation_count;
  return multiply_by_next(context, operand);
}

bool of_follows(const ParserContext& context, const WordOperand&) {
  return context.peek_word_is(1, "of");
}

/// "3 out of 4".
WordOutcome share_out_of(ParserContext& context, const WordOperand& operand) {
  // Both "out" and "of" are passed. of_follows has made sure that the second one is there.
  take_operator(context, 2);
  return share_of_next(context, operand.left, kPhraseOperand, "out of");
}

// A percentage before "on" is not the part of a whole, so share_on must not divide it.
bool is_no_percentage(const ParserContext&, const WordOperand& operand) {
  return !left_is<Percentage>(operand);
}

/// "1/3 off 90" takes a third off.
bool is_no_share(const ParserContext&, const WordOperand& operand) {
  return !is_share(operand.left);
}

/// "100 USD to EUR on 2020-1-2" names a day, whose rate is not known.
bool names_day_of_rate(const ParserContext& context, const WordOperand& operand) {
  const auto& asked = context.notes().expression;
  return left_is<TextUnitQuantity>(operand) && asked &&
         std::holds_alternative<note::Conversion>(*asked) && context.peek_as<token::Number>(1) &&
         !context.peek_as<token::Word>(2) && !context.peek_as<token::CurrencyCode>(2);
}

// Its row stands before share_on for the same word, so a rate for a day ends in an error and not
// in a share.
WordOutcome refuse(ParserContext&, const WordOperand& operand) {
  return error_unrecognized(operand.word);
}

/// "3 on 4", "3 off 4".
WordOutcome share_on(ParserContext& context, const WordOperand& operand) {
  take_operator(context);
  // The word itself is passed on as the purpose, as one handler serves both "on" and "off".
  return share_of_next(context, operand.left, kPhraseOperand, operand.word);
}

/// "3 root of 27".
WordOutcome take_root(ParserContext& context, const WordOperand& operand) {
  take_operator(context, 2);
  // Stops before a product, so "3 root of 27 x 2" is 3 times 2. The degree is on the left and goes
  // second into the call.
  const CalcValue radicand = TRY(parse_expression_bp(context, kProduct + 1));
  return decimal_nth_root(TRY(magnitude_for(radicand, "root")),
                          TRY(magnitude_for(operand.left, "root")));
}

/// "divided by", "multiplied by", "raised to": they bind like the signs.
WordOutcome apply_spelled_operator(ParserContext& context, const WordOperand& operand) {
  const std::optional<BinaryOperator> op = operator_word_at(context, 0);
  if (!op) return WordStep::Stop;
  const bool power = op == BinaryOperator::Power;
  // The rows for these words use kAlways, since the power depends on the operator found. This
  // check takes the place of the table's: without it "divided by" would break into an operand that
  // binds tighter.
  if (operand.min_power > (power ? kPower : kProduct)) return WordStep::Stop;
  take_operator(context, 2);
  // The right side of a power is parsed at kExponent, that of a product one step above kProduct to
  // group from the left.
  const CalcValue right =
      TRY(parse_right_operand(context, operand.left, power ? kExponent : kProduct + 1));
  return apply_binary_operator(*op, operand.left, right, context.config());
}

/// "2.71 rounded", "2.71 round up to the nearest half", "2.718 rounded to 2 dp".
WordOutcome apply_rounding(ParserContext& context, const WordOperand& operand) {
  static constexpr std::string_view kQualifiers[] = {"nearest", "next", "last"};
  take_operator(context);
  RoundingMode mode = RoundingMode::Nearest;
  if (context.eat_word("up")) {
    mode = RoundingMode::Up;
  } else if (context.eat_word("down")) {
    mode = RoundingMode::Down;
  }
  // Without "to" the target is 1: "2.71 rounded" is 3, and "2.2 round up" is also 3.
  if (!context.peek_word_is(0, "to")) return round_value(operand.left, 1, mode);
  // Annotates the token of "to" first and then moves past it.
  annotate_converter_word(context, context.position++, "to");
  // Decimal places are tried before a target, as both can begin with a number. "2.718 rounded to 2
  // dp" gives 2.72.
  if (const auto places = TRY(parse_decimal_places(context, "decimals"))) {
    return round_to_decimal_places(operand.left, *places, mode);
  }
  skip_article_the(context, kQualifiers);
  const std::string_view qualifier = context.token_source_text();
  if (std::ranges::find(kQualifiers, qualifier) != std::end(kQualifiers)) {
    // "next" and "last" change the direction in rounding_mode_of_word, which starts from the mode
    // that "up" or "down" has set.
    if (qualifier != "nearest") context.annotate_token(context.position, "wordComment");
    ++context.position;
    mode = rounding_mode_of_word(mode, qualifier);
  }
  return round_to_target(operand.left, TRY(parse_rounding_target(context)), mode);
}

// A word may have several rows. The one with a condition stands before the general one, which
// would otherwise take its phrases, so keep that order. Handlers in kAlways rows that still care
// about precedence, such as apply_at_word, check min_power themselves.
constexpr WordRow kEarlyWords[] = {
    {"x", kAlways, make_multiplier, ends_in_multiplier},
    {"x", kProduct, multiply},
    {"of", 3, find_whole, asks_of_what},
    {"of", 3, apply_of},
    {"is", 5, apply_is},
    {"at", kAlways, apply_at_word},
    {"in", 1, convert},
    {"to", kPower, convert, is_number_to_power},
    {"to", 1, convert},
    {"as", 1, convert},
    {"per", kAlways, make_per_cent, is_per_cent},
    {"per", kProduct, divide_by_unit},
    {"cast", 1, cast},
    {"with", kAlways, find_power},
    {"split", 5, split, is_not_last},
    {"square", kAlways, square, no_word_follows},
    {"choose", kAlways, count_choices},
    {"combination", kAlways, count_choices},
    {"combinations", kAlways, count_choices},
    {"permutation", kAlways, count_choices},
    {"permutations", kAlways, count_choices},
};

// The constants bind as products because the multiplication sign before them is left out. Both
// rows for "on" have conditions, and the refusal must stay first.
constexpr WordRow kLateWords[] = {
    {"pi", kProduct, multiply_by_constant},
    {"π", kProduct, multiply_by_constant},
    {"τ", kProduct, multiply_by_constant},
    {"φ", kProduct, multiply_by_constant},
    {"ϕ", kProduct, multiply_by_constant},
    {"tau", kProduct, multiply_by_constant},
    {"phi", kProduct, multiply_by_constant},
    {"ℯ", kProduct, multiply_by_constant},
    {"∞", kProduct, multiply_by_constant},
    {"out", 5, share_out_of, of_follows},
    {"on", 5, refuse, names_day_of_rate},
    {"on", 5, share_on, is_no_percentage},
    {"off", 5, share_on, is_no_share},
    {"root", kAlways, take_root, of_follows},
    {"divided", kAlways, apply_spelled_operator},
    {"multiplied", kAlways, apply_spelled_operator},
    {"raised", kAlways, apply_spelled_operator},
    {"round", 1, apply_rounding},
    {"rounded", 1, apply_rounding},
};

}  // namespace

// The table is built on the first call and then shared by later ones.
WordOutcome apply_early_arithmetic_word(ParserContext& context, const WordOperand& operand) {
  static const WordTable kTable(kEarlyWords);
  return kTable.apply(context, operand);
}

WordOutcome apply_late_arithmetic_word(ParserContext& context, const WordOperand& operand) {
  static const WordTable kTable(kLateWords);
  return kTable.apply(context, operand);
}

// A date suffix is tried at any binding power. The rate phrase binds at 5, so inside a tighter
// operand it stops and leaves "at" to an outer loop.
WordOutcome apply_at_word(ParserContext& context, const WordOperand& operand) {
  constexpr BindingPower kAt = 5;
  if (auto date = parse_at_suffix(context, operand.left)) return *std::move(date);
  if (operand.min_power > kAt) return WordStep::Stop;
  return apply_at_phrase(context, operand.left);
}

// A percentage of any size, or a plain number strictly between 0 and 1. "1/3 of 90" thus
// multiplies, but "1 of 4" asks for a share and gives 25%.
bool is_share(const CalcValue& value) {
  const auto* number = std::get_if<Number>(&value);
  return std::holds_alternative<Percentage>(value) ||
         (number != nullptr && number->value > 0 && number->value < 1);
}

CalcResult factor_of_value(const CalcValue& factor, const CalcValue& value) {
  // These four kinds may multiply a value. The check also has to come before
  // value_magnitude(factor) is dereferenced below.
  const bool is_factor =
      std::holds_alternative<Number>(factor) || std::holds_alternative<Percentage>(factor) ||
      std::holds_alternative<Multiplier>(factor) || std::holds_alternative<FlaggedDecimal>(factor);
  if (!is_factor) return error_unrecognized("of");
  const Decimal whole = TRY(magnitude_for(value, "of"));
  // Only the magnitude changes, and the result is rebuilt from `value`: 20% of 80 km is 0.2 times
  // 80, 16 km.
  return value_with_magnitude(value, TRY(checked_multiply(*value_magnitude(factor), whole)));
}

}  // namespace calculator
