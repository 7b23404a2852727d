// One operand: a number with what belongs to it, a bracket, a literal or something with a name.
#include <algorithm>

#include "parser/dates/counting_unit.h"
#include "parser/parser.h"

namespace calculator {
namespace {

/// .30 of an hour, written 9.30: 30 minutes.
std::optional<int> decimal_part_as_minutes(const Decimal& value) {
  // The decimals are read as minutes on a clock, not as a share of an hour: 9.30 gives .30 * 100 =
  // 30, and 9.5 gives 50.
  const Result<Decimal> minutes = checked_multiply(value.fraction(), 100);
  // 9.75 would be 75 minutes and 9.305 would be 30.5, so neither is a time and the caller reads
  // the number some other way.
  if (!minutes || !minutes->is_integer() || *minutes < 0 || *minutes >= 60) return std::nullopt;
  return static_cast<int>(minutes->to_int128());
}

/// "9 am"; a fraction holds the minutes: "9.30 pm".
Reading<CalcValue> parse_hour(ParserContext& context, const Decimal& number) {
  if (!context.peek_word_is(0, "am") && !context.peek_word_is(0, "pm")) return not_mine;
  // The upper bound is below 13 rather than at 12, so that 12.45 pm passes; 0.30 am does not.
  if (number < 1 || number >= 13) return not_mine;
  const std::optional<int> minutes = decimal_part_as_minutes(number);
  if (!minutes) return not_mine;
  const auto hour = static_cast<std::int64_t>(number.to_int128());
  // The position still stands on "am" or "pm" here. The time is handed on in seconds: 9.30 is 9 *
  // 3600 + 30 * 60 = 34200.
  return parse_half_of_day(context, hour * 3600 + *minutes * 60);
}

/// "1/2 cup" is one operand. In "3 m * 4 / 2 s" and "(5 m)^2 / 2 m" the operator before the number
/// comes first. "$9/24/12oz" divides twice, but "100 km/1/2 h" by half an hour.
bool may_start_fraction(const ParserContext& context, const Decimal& numerator) {
  if (context.operand_power <= kProduct) return true;
  // parse_number has moved past the numerator by now, so the last token read is the number and the
  // one before it the operator. For the 24 in "$9/24/12oz" that is a slash, which makes 12 a
  // second divisor; a numerator of 1 is exempt, as in "100 km/1/2 h".
  const auto read = std::span(context.tokens()).first(context.position);
  const bool in_quotient = numerator != 1 && read.size() > 1 && read.back().glued &&
                           read[read.size() - 2].is(Symbol::Slash);
  // A token at offset 1 implies one at offset 0, so the single null test covers both.
  const bool written_as_fraction =
      context.peek(1) != nullptr && context.peek(0)->glued && context.peek(1)->glued;
  return context.operand_power < kExponent && written_as_fraction && !in_quotient;
}

/// "21 march", "1700000000 unix", "9 am".
Reading<CalcValue> parse_moment(ParserContext& context, const Decimal& number) {
  if (context.peek_as<token::Word>() == nullptr) return not_mine;
  if (auto day = TRY(parse_day_ordinal(context, number))) return day;
  if (context.eat_word("unix")) {
    ++context.operation_count;
    context.note_expression(note::Plain{});
    const bool milliseconds = parse_milliseconds_word(context);
    return TRY(timestamp_to_date_value(number, milliseconds, context.clock()));
  }
  return parse_hour(context, number);
}

/// "1/2%" and "1/2 percent" are half a percent: a fraction below one, of two digits. "100/5%" is a
/// quotient.
Reading<CalcValue> parse_part_of_percent(ParserContext& context) {
  // The position must be on a number token, since the numerator is used without a null test.
  const auto* numerator = context.peek_as<token::Number>();
  const auto* denominator = context.peek_as<token::Number>(2);
  // Three characters from the start of the numerator to the end of the denominator leave room for
  // one digit on either side of the slash and no spaces: "1/2" passes, "1 / 2" and "1/20" do not.
  // A number behind the percent sign also rules this reading out.
  if (context.operand_power >= kExponent || denominator == nullptr ||
      !context.peek_is(Symbol::Slash, 1) || !peek_percent_word(context, 3) ||
      context.peek_as<token::Number>(4) != nullptr ||
      context.peek(2)->end - context.peek()->start != 3 || numerator->value >= denominator->value) {
    return not_mine;
  }
  context.position += 4;
  ++context.operation_count;
  return percent_of_value(Number{TRY(checked_divide(numerator->value, denominator->value))});
}

/// "1-1/2 cups" are one and a half. Without a unit it is a difference, and so is "3/4-1/2 cup".
Reading<CalcValue> parse_hyphenated_amount(ParserContext& context, const Decimal& whole) {
  // The token before the position is the number just read. In "3/4-1/2 cup" it is the 4, glued to
  // the slash before it, so the minus stays a subtraction.
  const bool in_quotient =
      context.operand_power > kProduct && context.tokens()[context.position - 1].glued;
  if (!context.peek_is(Symbol::Minus) || in_quotient) return not_mine;
  // The mixed number and its unit are consumed before it is clear whether there is a unit, so the
  // position goes back unless keep is reached.
  Attempt attempt(context);
  const auto mixed = TRY(parse_mixed_number(context, whole));
  if (!mixed) return not_mine;
  CalcValue value = TRY(parse_unit_after_number(context, *mixed));
  // Percent words and prime signs count as units too, although parse_unit_after_number may leave
  // them unread behind a plain Number.
  const bool has_unit = !std::holds_alternative<Number>(value) || peek_percent_word(context, 0) ||
                        context.peek_is(Symbol::Prime) || context.peek_is(Symbol::DoublePrime);
  if (!has_unit) return not_mine;
  return attempt.keep(std::move(value));
}

// Tries the special readings first and the plain number with a unit last. A reader that answers
// not_mine leaves the tokens to the next one, while TRY passes a real error straight to the
// caller, so the order of the steps decides what an ambiguous text means.
CalcResult parse_number(ParserContext& context) {
  if (auto percentage = TRY(parse_part_of_percent(context))) return *std::move(percentage);
  const Decimal written = context.peek_as<token::Number>()->value;
  ++context.position;
  if (auto amount = TRY(parse_hyphenated_amount(context, written))) return *std::move(amount);
  if (number_stands_alone(context)) return Number{written};
  if (auto moment = TRY(parse_moment(context, written))) return *std::move(moment);

  // The suffix is read after the moments, so that dates and hours see the number as it was
  // written.
  const Decimal number = TRY(parse_number_suffix(context, written));
  // A count before a ticker multiplies its quote. Without a quote the ticker is not consumed here
  // and the readers below get their turn.
  if (const auto* ticker = context.peek_as<token::StockTicker>();
      ticker != nullptr && ticker->quote) {
    ++context.position;
    ++context.operation_count;
    context.note_expression(note::Plain{});
    return apply_binary_operator(BinaryOperator::Multiply, Number{number}, *ticker->quote,
                                 context.config());
  }
  // When this is refused, the slash stays unread and is left to the operators as a division.
  if (may_start_fraction(context, number)) {
    if (auto value = TRY(parse_fraction_with_unit(context, number))) return *std::move(value);
  }
  return parse_unit_after_number(context, number);
}

CalcResult parse_bracket(ParserContext& context) {
  ++context.position;
  ++context.operation_count;
  return parse_rest_of_bracket(context);
}

/// "round 3.14159 to 2 decimals" and "days from may 1 to june 5" are sentences in a bracket too.
CalcResult parse_in_bracket(ParserContext& context) {
  const std::string_view words[] = {context.token_source_text(), context.token_source_text(1)};
  const bool sentence = words[0] == "round" || counting_unit(words);
  // Brackets that don't begin like a sentence go straight to the expression and skip the phrase
  // rules of parse_statement.
  return sentence ? parse_statement(context) : parse_expression_bp(context, kWholeExpression);
}

/// "$5", "$-5", "$5 million a year".
CalcResult parse_currency(ParserContext& context, const std::string& code) {
  ++context.position;
  // The number has to touch the minus for it to be a sign of the amount.
  const bool negative = context.peek_is(Symbol::Minus) &&
                        context.peek_as<token::Number>(1) != nullptr && context.peek(1)->glued;
  if (negative) ++context.position;
  auto amount = TRY(parse_amount_in_currency(context, code));
  // Once a currency has been consumed there is no other reading to fall back on, so not_mine turns
  // into an error.
  if (!amount) return error_unrecognized("currency");
  return negative ? negate(*amount) : *std::move(amount);
}

/// "01:02:03:04 @ 25 fps". Behind the last of several timecodes the rate is for all of them:
/// "01:00:00:00 to 01:00:01:00 at 25 fps".
CalcResult parse_timecode(ParserContext& context, const token::Timecode& code) {
  Decimal rate = 24;
  ++context.position;
  // Offset of the token where a rate may stand. The loop steps over pairs of a connecting token
  // and a timecode: in "01:00:00:00 to 01:00:01:00 at 25 fps" it moves from 0 to 2, where "at" is.
  std::uint32_t at = 0;
  while (context.peek_as<token::Timecode>(at + 1) != nullptr) at += 2;
  if (context.peek_is(Symbol::At, at) || context.peek_word_is(at, "at")) {
    const auto* number = context.peek_as<token::Number>(at + 1);
    if (number == nullptr || !context.peek_word_is(at + 2, "fps")) return error_unrecognized("fps");
    if (!number->value.is_positive()) return error_no_value();
    rate = number->value;
    // With more timecodes ahead the rate is just looked up. Its tokens stay in place for the last
    // timecode, which finds them at offset 0 and consumes them.
    if (at == 0) {
      // The annotation needs the position of the sign, so it comes before the three tokens of the
      // rate are skipped.
      if (context.peek_is(Symbol::At)) {
        context.annotate_token(context.position, "operator", "multiplicationOperator");
      }
      context.position += 3;
      ++context.operation_count;
    }
  }
  // Frames are counted with a whole number per second, 29.97 as 30, while the result keeps the
  // rate as written. The lower bound of 1 matters for a rate such as 0.4, which rounds to 0.
  const Decimal frames_a_second = std::max(Decimal(1), rate.round(0));
  return Frametime{TRY(add_scaled(code.frames, frames_a_second, code.seconds)), rate};
}

/// Fetched data that stands for itself.
CalcResult take_provided(ParserContext& context, const CalcValue& value) {
  ++context.position;
  context.note_expression(note::Plain{});
  return value;
}

// Chooses the reader by the kind of the token at the position. Each successful branch has to move
// past what it read; the errors given here directly leave the position alone.
CalcResult read_token(ParserContext& context) {
  const Token* token = context.peek();
  if (token == nullptr) return error_unrecognized("end of input");
  const auto take = [&](CalcValue value) {
    ++context.position;
    return value;
  };
  return visit_token(
      Overloaded{
          [&](const token::Number&) { return parse_number(context); },
          [&](const token::Word&) { return parse_named_operand(context); },
          [&](const token::ClockTime& time) { return parse_clock_time(context, time); },
          [&](const token::Timecode& code) { return parse_timecode(context, code); },
          [&](const token::NumericDate& date) { return parse_numeric_date(context, date.parts); },
          [&](const token::CurrencyCode& currency) {
            return parse_currency(context, currency.code);
          },
          [&](const token::StringLiteral& string) -> CalcResult {
            return take(RawString{string.text});
          },
          [&](const BasedInteger& integer) -> CalcResult { return take(integer); },
          [&](const Color& color) -> CalcResult { return take(color); },
          [&](const token::Datestamp& stamp) -> CalcResult {
            context.note_expression(note::Plain{});
            ++context.position;
            return Date{TRY(date_value_from_unix_millis(
                stamp.milliseconds, DateDisplay::DateTimeSeconds, context.clock()))};
          },
          [&](const token::ProviderTextValue& data) { return take_provided(context, *data.value); },
          [&](const token::ProviderValue& data) { return take_provided(context, *data.value); },
          [&](const token::StockTicker& ticker) -> CalcResult {
            if (!ticker.quote) return error_unrecognized("stock quote");
            return take_provided(context, *ticker.quote);
          },
          [&](Symbol symbol) -> CalcResult {
            // An opening bracket is the one symbol that can begin an operand here; a minus sign,
            // for instance, ends in the error.
            if (symbol == Symbol::OpenParen) return parse_bracket(context);
            return error_unrecognized("expression");
          },
          [](const auto&) -> CalcResult { return error_unrecognized("expression"); },
      },
      *token);
}

/// A date that was written as such, not computed in a bracket, is shown with its year when needed.
CalcResult parse_token(ParserContext& context) {
  // Noted before reading, because afterwards the position is behind the operand.
  const bool bracket = context.peek_is(Symbol::OpenParen);
  CalcResult value = read_token(context);
  if (auto* date = value && !bracket ? std::get_if<Date>(&*value) : nullptr) {
    mark_date_differs_from_today(context, date->date);
  }
  return value;
}

}  // namespace

// Expects the position just behind the opening bracket. Failures are remembered, because readers
// that back off, such as parse_substance_conversion, send the same bracket through here again, and
// with nested brackets the repeated work would multiply at each level. Successful readings are not
// stored.
CalcResult parse_rest_of_bracket(ParserContext& context) {
  const std::uint32_t start = context.position;
  const auto is_this = [&](const UnreadableBracket& bracket) {
    // A failure met at depth 2 also answers for depth 3, but one met at depth 3 doesn't answer for
    // depth 2, where the bracket is read anew.
    return bracket.position == start && bracket.nesting_depth <= context.nesting_depth;
  };
  const auto known = std::ranges::find_if(context.unreadable_brackets, is_this);
  if (known != context.unreadable_brackets.end()) {
    // The first reading may have allowed a retry. Skipping it must have the same effect on the
    // context, and a permission already given is not withdrawn.
    context.retry_allowed |= known->retry_allowed;
    return std::unexpected(known->error);
  }
  CalcResult value = parse_in_bracket(context);
  // A missing closing bracket counts as a failure of the whole bracket and is remembered like the
  // others.
  if (value && !context.eat(Symbol::CloseParen)) value = error_unrecognized("expected token");
  if (!value) {
    context.unreadable_brackets.push_back(
        {start, context.nesting_depth, context.retry_allowed, value.error()});
  }
  return value;
}

// Looks for a time range before a single token, since otherwise "9:00" would be taken alone and
// the rest left to the operators. The two checks leave the position as it was; if parse_time_range
// then fails, the tokens are read the ordinary way.
CalcResult parse_primary(ParserContext& context) {
  if (hyphenated_range_follows(context) || (context.has_words() && scan_time_range(context))) {
    if (auto span = parse_time_range(context, std::nullopt)) {
      ++context.operation_count;
      return *std::move(span);
    }
  }
  return parse_token(context);
}

Reading<CalcValue> parse_amount_in_currency(ParserContext& context, std::string_view code) {
  // A currency directly before a conversion word has no number, so it stands for one unit. The
  // conversion word itself is not consumed.
  if (is_conversion_word(context.token_source_text())) {
    return context.implicit_unit(TextUnitQuantity{1, std::string(code)});
  }
  const auto* number = context.peek_as<token::Number>();
  if (number == nullptr) return not_mine;
  // Looks one token back, so at least one token must have been read before the call.
  const Token& sign = context.tokens()[context.position - 1];
  ++context.position;
  // The magnitude comes before the suffix: "$5 million a year" is first 5000000 and then a rate
  // per year.
  const Decimal amount = TRY(magnitude_word(context, number->value));
  return parse_per_unit_suffix(context, amount, currency_of_amount(context, sign, code));
}

}  // namespace calculator
