// Numbers and units that add up to one value: "5 ft 3 in", "2 h 30 min", "3 1/2 cups".
#include <absl/container/inlined_vector.h>

#include "calendar/date_arithmetic.h"
#include "parser/parser.h"
#include "units/convert_value.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// A number, "/" and a number without spaces, from the position on. Steps over them.
Reading<Decimal> parse_glued_fraction(ParserContext& context) {
  const auto* numerator = context.peek_as<token::Number>(0);
  const auto* denominator = context.peek_as<token::Number>(2);
  // Division by zero isn't reported here. The tokens are left unread for another reader.
  if (numerator == nullptr || denominator == nullptr || denominator->value.is_zero()) {
    return not_mine;
  }
  // The spaces decide: "1/2" is one number, while "1 / 2" is left as a division. Both peeked
  // tokens exist by now, as the slash and the denominator were found there.
  if (!context.peek_is(Symbol::Slash, 1) || !context.peek(1)->glued || !context.peek(2)->glued) {
    return not_mine;
  }
  context.position += 3;
  return TRY(checked_divide(numerator->value, denominator->value));
}

/// What the parts of a duration add up to in calendar units.
struct CalendarParts {
  Decimal years;
  Decimal months;
  Decimal days;
  // Kept apart from the days, and passed on only in the note on the written unit.
  Decimal work_days;

  // Work days are left out on purpose of this test: a sum with nothing else gets no calendar span.
  bool empty() const { return years.is_zero() && months.is_zero() && days.is_zero(); }
};

Result<void> add_calendar_parts(CalendarParts& parts, const Quantity& quantity) {
  // In the order of the steps.
  constexpr Decimal CalendarParts::*kParts[] = {&CalendarParts::days, &CalendarParts::work_days,
                                                &CalendarParts::months, &CalendarParts::years};
  const CalendarUnit* unit = find_calendar_unit(quantity.unit.row);
  // Units without a calendar meaning add nothing here and count only in the total seconds.
  if (unit == nullptr) return {};
  Decimal& part = parts.*kParts[static_cast<std::size_t>(unit->step)];
  // A unit may be worth several steps: if it is 7 steps of a day, 2 of it add 14 to the days.
  part = TRY(add_scaled(part, unit->steps, quantity.value));
  return {};
}

/// The span's calendar parts, and the seconds that are left beside them.
Reading<CalendarSpan> calendar_span(const CalendarParts& parts, const Decimal& seconds) {
  const auto years = parts.years.to_int64();
  const auto months = parts.months.to_int64();
  const auto days = parts.days.to_int64();
  // A span holds whole counts, so half a year or half a month gives none, and neither does a count
  // beyond int64.
  if (parts.empty() || !years || !months || !days || !parts.years.is_integer() ||
      !parts.months.is_integer()) {
    return not_mine;
  }
  Decimal rest = seconds;
  for (const auto& [count, unit] :
       {std::pair(*years, "years"_unit), {*months, "months"_unit}, {*days, "days"_unit}}) {
    // Takes the calendar units off the total: "1 day 2 h" is 93600 seconds, less 86400 leaves
    // 7200.
    rest = TRY(add_scaled(rest, -count, unit_at(unit).base_value));
  }
  return CalendarSpan{seconds, rest, *years, *months, *days};
}

/// "5 ft 3" is 5 ft 3 in: nothing that could be a unit of its own follows the number.
bool may_leave_out_inches(const ParserContext& context) {
  // Unit words need no test, because parse_part asks this only after parse_part_unit found no
  // unit.
  return context.peek_as<token::Number>() == nullptr &&
         context.peek_as<token::CurrencyCode>() == nullptr;
}

/// The unit of a part, which depends on the parts before it: after degrees a prime is an arc
/// minute, after a length it is a foot, and a last "in" is inches.
Reading<CalcValue> parse_part_unit(ParserContext& context, const Decimal& number,
                                   const CalcValue& sum) {
  const auto* before = std::get_if<Quantity>(&sum);
  const bool degrees = before != nullptr && before->unit.row == "degrees"_unit;
  const bool length = before != nullptr && unit_at(before->unit.row).type == UnitType::Length;
  if ((degrees || length) && context.eat(Symbol::Prime)) {
    return Quantity{number, {degrees ? "arcMinutes"_unit : "feet"_unit}};
  }
  if ((degrees || length) && context.eat(Symbol::DoublePrime)) {
    return Quantity{number, {degrees ? "arcSeconds"_unit : "inches"_unit}};
  }
  const auto* word = context.peek_as<token::Word>();
  // An "in" with more behind it may start a conversion, as in "5 ft 3 in cm", so it counts as
  // inches only where the operand ends.
  if (length && word != nullptr && word->text == "in" &&
      (context.is_last() || operand_ends_before(context, 1))) {
    context.annotate_token(context.position++, "unit");
    return Quantity{number, {"inches"_unit}};
  }
  return parse_unit_word(context, number);
}

/// The next number with its unit: "3 in", "1/2 cup", "2 1/2 cups".
Reading<CalcValue> parse_part(ParserContext& context, const CalcValue& sum, bool first_part) {
  Attempt attempt(context);
  const auto* before = std::get_if<Quantity>(&sum);
  // Inches may go unwritten only in the part right after a value in feet, not in later parts of a
  // longer sum.
  const bool after_feet = first_part && before != nullptr && before->unit.row == "feet"_unit;
  // Keeps the attempt only if a unit was found, so a number without one is returned to the input.
  const auto read_unit = [&](const Decimal& amount) -> Reading<CalcValue> {
    auto part = TRY(parse_part_unit(context, amount, sum));
    if (!part && after_feet && may_leave_out_inches(context)) {
      part = Quantity{amount, {"inches"_unit}};
    }
    if (part) attempt.keep();
    return part;
  };
  // The caller must have seen a number at the position; the token is used without a check.
  Decimal number = context.peek_as<token::Number>()->value;
  if (number.is_integer()) {
    // For "1/2 cup" the fraction is the whole amount. If no unit follows it, the restart below
    // lets the first number be read on its own.
    if (const auto fraction = TRY(parse_glued_fraction(context))) {
      if (auto part = TRY(read_unit(*fraction))) return part;
      attempt.restart();
    }
  }
  ++context.position;
  // Now the number is behind the position, so a fraction here belongs to it: "2 1/2 cups" is 2.5
  // cups.
  if (const auto mixed = TRY(parse_mixed_number(context, number))) number = *mixed;
  return read_unit(number);
}

/// Magnitudes of an angle's degrees, minutes and seconds, as far as they came in this order.
class AngleParts {
 public:
  explicit AngleParts(const CalcValue& first) {
    const auto* quantity = std::get_if<Quantity>(&first);
    if (quantity != nullptr && quantity->unit.row == "degrees"_unit) parts_ = {quantity->value};
  }

  void add(const Quantity& part) {
    static constexpr UnitRow kOrder[] = {"degrees"_unit, "arcMinutes"_unit, "arcSeconds"_unit};
    const std::size_t next = parts_.size();
    // Empty means that this is no angle in the expected order. It stays so, since nothing is added
    // to an empty list.
    if (next == 0) return;
    if (next < std::size(kOrder) && part.unit.row == kOrder[next]) {
      parts_.push_back(part.value);
    } else {
      // A part out of order, a repeated one or a fourth one discards the angle for good.
      parts_.clear();
    }
  }

  /// In arc seconds; nothing unless all three were written.
  std::optional<Decimal> total() const {
    if (parts_.size() != 3) return std::nullopt;
    // For 10 degrees, 20 minutes and 30 seconds this is 20 + 60 * 10 = 620, and the next step
    // gives 30 + 60 * 620 = 37230. An overflow gives no total.
    const Result<Decimal> minutes = add_scaled(parts_[1], 60, parts_[0]);
    if (!minutes) return std::nullopt;
    const Result<Decimal> seconds = add_scaled(parts_[2], 60, *minutes);
    return seconds ? std::optional(*seconds) : std::nullopt;
  }

 private:
  absl::InlinedVector<Decimal, 3> parts_;
};

bool is_duration(const CalcValue& value) {
  const auto* quantity = std::get_if<Quantity>(&value);
  return quantity != nullptr && unit_at(quantity->unit.row).type == UnitType::Duration;
}

/// Leaves in the notes how a sum of durations was written.
Result<void> note_duration(ParserContext& context, const Timespan& sum, const CalendarParts& parts,
                           const std::optional<UnitRef>& first_unit) {
  if (auto span = TRY(calendar_span(parts, sum.seconds))) {
    context.edit_notes().calendar_span = *span;
  } else if (const auto& old = context.notes().calendar_span;
             old && old->total_seconds == sum.seconds) {
    // Notes belong to a value by its total seconds. A span left by "1 day" has the same 86400 as
    // "24 h" and would describe the new sum wrongly, so it goes. Spans with other totals can stay.
    context.edit_notes().calendar_span.reset();
  }
  if (first_unit) {
    // The total is stored as the key by which in_written_unit later recognises the value.
    context.edit_notes().compound_unit = {sum.seconds, *first_unit, parts.work_days};
  }
  return {};
}

}  // namespace

Reading<Decimal> parse_unit_fraction(ParserContext& context, const Decimal& whole) {
  // Only a whole number can have a fraction behind it: "2.5 1/2" is no mixed number.
  if (!whole.is_integer()) return not_mine;
  const auto fraction = TRY(parse_glued_fraction(context));
  if (!fraction) return not_mine;
  return TRY(checked_add(whole, *fraction));
}

Reading<Decimal> parse_mixed_number(ParserContext& context, const Decimal& whole) {
  Attempt attempt(context);
  // The hyphen must touch both neighbours, as in "3-1/2". With spaces it remains a subtraction.
  const bool hyphen = context.peek_is(Symbol::Minus) && context.peek()->glued &&
                      !context.is_last() && context.peek(1)->glued;
  if (hyphen) ++context.position;
  const auto mixed = TRY(parse_unit_fraction(context, whole));
  // After a hyphen the fraction must be below 1. "3-1/2" is 3.5 and rounds down to 3, but "3-5/2"
  // would be 5.5, so it is left as a subtraction.
  if (!mixed || (hyphen && mixed->floor() != whole)) return not_mine;
  return attempt.keep(mixed);
}

// Adds part after part to the first value while each is a number with a unit that can be added. It
// stops without an error at the first one that can't, leaving that part unread, and then updates
// the notes for the sum.
CalcResult parse_compound_unit(ParserContext& context, CalcValue first, bool minutes) {
  CalcValue sum = std::move(first);
  AngleParts angle(sum);
  CalendarParts calendar;
  std::optional<UnitRef> first_duration_unit;
  if (const auto* quantity = std::get_if<Quantity>(&sum)) {
    TRY(add_calendar_parts(calendar, *quantity));
    if (is_duration(sum)) first_duration_unit = quantity->unit;
  }

  for (bool first_part = true; context.peek_as<token::Number>() != nullptr; first_part = false) {
    if (!std::holds_alternative<Quantity>(sum) && !std::holds_alternative<Timespan>(sum)) break;
    // One attempt for each part, so a part that is read but can't be added goes back: "5 ft 3 kg"
    // stops before the 3.
    Attempt attempt(context);
    const std::optional<CalcValue> part = TRY(parse_part(context, sum, first_part));
    const auto* quantity = part ? std::get_if<Quantity>(&*part) : nullptr;
    if (quantity == nullptr) break;

    // The first value may be read anew below. Working on a copy keeps the sum as it was if the
    // addition fails.
    CalcValue left = sum;
    // In "5 m 30 s" the m was taken for metres. A duration right after it shows that minutes were
    // meant, provided that the caller allows it with `minutes`.
    if (auto* before = std::get_if<Quantity>(&left);
        first_part && minutes && is_duration(*part) && before != nullptr) {
      *before = metres_as_minutes(*before);
      first_duration_unit = before->unit;
    }
    CalcResult total = apply_binary_operator(BinaryOperator::Add, left, *part, context.config());
    if (!total ||
        (!std::holds_alternative<Quantity>(*total) && !std::holds_alternative<Timespan>(*total))) {
      break;
    }
    // The tokens are kept only now that the addition has worked, and the angle and calendar parts
    // are counted only for kept parts.
    attempt.keep();
    angle.add(*quantity);
    TRY(add_calendar_parts(calendar, *quantity));
    context.unit_word_seen = true;
    sum = *std::move(total);
  }

  const std::optional<Decimal> angle_total = angle.total();
  // Also clears the total of an earlier angle when this sum isn't one. The notes are edited only
  // if something changes.
  if (angle_total != context.notes().dms_total) context.edit_notes().dms_total = angle_total;
  if (const Timespan* span = plain_timespan(sum)) {
    TRY(note_duration(context, *span, calendar, first_duration_unit));
  }
  return sum;
}

// Turns a sum back into the first unit that was written: "2 h 30 min" is 9000 seconds, and 9000 /
// 3600 gives 2.5 h.
CalcResult in_written_unit(const ParserContext& context, CalcValue value) {
  const Timespan* span = plain_timespan(value);
  const auto& written = context.notes().compound_unit;
  // A differing total means that the note is about another value, which is then returned
  // unchanged.
  if (span == nullptr || !written || written->seconds != span->seconds) return value;
  const Decimal& unit_seconds = unit_at(written->unit.row).base_value;
  return Quantity{TRY(checked_divide(span->seconds, unit_seconds)), written->unit};
}

}  // namespace calculator
