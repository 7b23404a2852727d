// Periods of time as numbers: "whole weeks until christmas", "hours in 2024-03-10", "year %".
#include <algorithm>

#include "parser/dates/counting_unit.h"
#include "parser/phrases/sentence.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// Whatever the other sentences answer, without the started unit.
RuleOutcome whole_interval(ParserContext& context) {
  // The opening "whole" is already stepped over, so these are the two words after it, as in "weeks
  // until".
  const std::string_view words[] = {context.token_source_text(), context.token_source_text(1)};
  if (!counting_unit(words)) return not_mine;
  // Runs the phrase rules again on what follows "whole". From here on a miss is an error and no
  // longer not_mine, so no later rule gets to read the line.
  const std::optional<CalcValue> interval = TRY(try_phrase_rules(context));
  const auto* quantity = interval ? std::get_if<Quantity>(&*interval) : nullptr;
  if (quantity == nullptr) return error_unrecognized("whole interval");
  // Drops the fraction and keeps the unit: 5.6 weeks become 5 weeks.
  return Quantity{quantity->value.truncated(), quantity->unit};
}

constexpr Sentence kSentences[] = {{"whole", whole_interval}};

/// "hours in 2024-03-10": every day has 24, also when the clocks change.
Reading<CalcValue> units_in_date(ParserContext& context) {
  if (!context.peek_word_is(1, "in") || !context.peek_as<token::NumericDate>(2)) return not_mine;
  const std::optional<UnitRow> unit = context.unit_word_at(1);
  if (!unit || unit_at(*unit).type != UnitType::Duration) return not_mine;
  Attempt attempt(context);
  // Steps over the unit and "in". Until keep() is called, each return lets the attempt put the
  // position back.
  context.position += 2;
  const std::optional<DateValue> date = TRY(only_date(evaluate_date_expression(context)));
  // A date that begins a range is left to other rules, since only a single day is answered here.
  if (!date || parse_date_range_to(context, *date)) return not_mine;
  attempt.keep();
  ++context.operation_count;
  // The date itself no longer matters: one day is converted, so "hours in 2024-03-10" gives 24.
  return convert_to_unit(Quantity{1, {"days"_unit}}, {*unit},
                         context.config().conversion_settings());
}

/// "year %": how much of it is over.
Reading<CalcValue> period_progress(ParserContext& context) {
  constexpr std::pair<UnitRow, std::string_view> kPeriods[] = {
      {"days"_unit, "day"},
      {"weeks"_unit, "week"},
      {"months"_unit, "month"},
      {"years"_unit, "year"},
  };
  // The percent sign has to end the line, or "year % ..." would be cut short.
  if (!context.peek_is(Symbol::Percent, 1) || !context.is_last(1)) return not_mine;
  const std::optional<UnitRow> unit = context.unit_word_at(1);
  const auto* period =
      std::ranges::find_if(kPeriods, [&](const auto& row) { return row.first == unit; });
  // An empty unit equals no row of the table, so this also covers a word that is no unit.
  if (period == std::end(kPeriods)) return not_mine;
  context.position += 2;
  ++context.operation_count;
  return elapsed_part(context, period->second);
}

}  // namespace

RuleOutcome rule_periods(ParserContext& context, LookAhead words) {
  if (auto outcome = TRY(read_sentence(kSentences, context, words))) return outcome;
  if (auto value = TRY(units_in_date(context))) return *std::move(value);
  return period_progress(context);
}

}  // namespace calculator
