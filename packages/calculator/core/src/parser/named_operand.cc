// Operands that begin with a word: functions, units, constants, dates, spelled numbers, currencies.
#include <algorithm>
#include <cmath>
#include <limits>

#include "facts/facts.h"
#include "parser/parser.h"
#include "units/musical_note.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

constexpr std::uint32_t kMostUnitWords = 3;  // of a unit without a number

// Color functions can stand inside each other, so their depth is limited. Too deep, or with color
// detection off, the word is left to the later forms.
Reading<CalcValue> parse_color_function(ParserContext& context, std::string_view word) {
  constexpr std::uint32_t kDeepest = 31;
  if (!context.config().color_detection || context.nesting_depth > kDeepest) return not_mine;
  // The result is stored and not passed on at once, so the depth is counted down again after an
  // error too.
  ++context.nesting_depth;
  Reading<CalcValue> value = evaluate_color_function(context, word);
  --context.nesting_depth;
  return value;
}

/// "sin(0.5)". Without a bracket a function's name may also be a unit's, as that of the secant.
Reading<CalcValue> parse_bracketed_call(ParserContext& context, std::string_view word) {
  // Without the bracket the word goes on to units and constants. The same function reader stands
  // further down in kForms and gets its turn after them.
  if (!context.peek_is(Symbol::OpenParen, 1)) return not_mine;
  return evaluate_function_call(context, word);
}

/// "A4 in hz" and "A4 to midi".
Reading<CalcValue> parse_musical_note(ParserContext& context, std::string_view word) {
  constexpr int kConcertPitch = 69;  // A4, 440 Hz
  const std::optional<int> semitone = note_name_semitone(word);
  const std::string_view conversion = context.token_source_text(1);
  const auto* target = context.peek_as<token::Word>(2);
  // Note, conversion word and target must all be there. A note name alone is left to the other
  // forms, as it may mean something else.
  if (!semitone || !is_conversion_word(conversion) || target == nullptr) return not_mine;
  std::optional<CalcValue> value;
  if (context.peek_word_is(2, "midi")) {
    // The semitone number is already counted the MIDI way, with A4 at 69.
    value = Number{*semitone};
  } else if (find_unit(target->text, context.measurement_system()) == "hertz"_unit) {
    // Twelve semitones double the frequency: A4 gives 440 Hz, and A5, at 81, gives 440 * 2 = 880
    // Hz.
    const double frequency = 440 * std::exp2((*semitone - kConcertPitch) / 12.0);
    value = Quantity{TRY(decimal_from_f64(frequency)), {"hertz"_unit}};
  } else {
    return not_mine;
  }
  // Must come before the position moves, as the place of the converter is counted from the note.
  annotate_converter_word(context, context.position + 1, conversion);
  context.position += 3;
  // The conversion is done here and its words are used up, so the context has to be told that one
  // was asked for.
  context.conversion_requested = true;
  context.named_constant = true;
  return value;
}

/// "speed of light".
Reading<CalcValue> parse_physical_constant(ParserContext& context) {
  // The first word limits how many words are worth looking at.
  const WordRun words =
      context.lower_words_ahead(constant_name_max_words(context.token_source_text()));
  // Longest run first, so that a name is not cut short by another one that begins with the same
  // words.
  for (std::uint32_t count = words.count(); count > 0; --count) {
    if (auto value = find_physical_constant(words.first(count))) {
      context.position += count;
      context.named_constant = true;
      return value;
    }
  }
  return not_mine;
}

/// "week 12 of 2025".
Reading<CalcValue> parse_week(ParserContext& context) {
  // An error in the week ends the reading, while an empty result only means that this is no week.
  const std::optional<DatePeriod> week = TRY(parse_week_number(context));
  if (!week) return not_mine;
  ++context.operation_count;
  Datespan span;
  span.start.date = week->first;
  span.end.date = week->last;
  return span;
}

/// A unit without a number is one of it. "in" alone is no unit, nor "kgs" beside a currency.
Reading<CalcValue> parse_bare_unit(ParserContext& context, std::string_view word) {
  if (word == "in" || is_converted_som(context, word)) return not_mine;
  const WordRun words = context.unit_words_ahead(kMostUnitWords);
  // Longer names win over shorter ones, as for the constants. The value is one of the unit.
  for (std::uint32_t count = words.count(); count > 0; --count) {
    if (const auto unit = find_unit(words.first(count), context.measurement_system())) {
      context.position += count;
      return context.implicit_unit(Quantity{1, {*unit}});
    }
  }
  // Reached only when none of the word runs is a unit.
  auto power = TRY(parse_superscript_unit(context, 1));  // in "5 kg/s²"
  if (!power) return not_mine;
  return context.implicit_unit(*std::move(power));
}

// With takes_unit a unit right after the constant belongs to it, so "pi m" is a length. After "e"
// no unit is looked for and the value stays a plain number.
struct ConstantWord {
  std::string_view word;
  Decimal value;
  bool takes_unit = true;
};
// Words are compared exactly, so each spelling needs its own row, even the two forms of the small
// phi.
constexpr ConstantWord kConstantWords[] = {
    {"e", 2.7182818284590452353602874714_dec, false},
    {"ℯ", 2.7182818284590452353602874714_dec, false},
    {"pi", 3.1415926535897932384626433833_dec},
    {"π", 3.1415926535897932384626433833_dec},
    {"tau", 6.2831853071795864769252867666_dec},
    {"τ", 6.2831853071795864769252867666_dec},
    {"phi", 1.6180339887498948482045868344_dec},
    {"φ", 1.6180339887498948482045868344_dec},
    {"ϕ", 1.6180339887498948482045868344_dec},
};

// Stands after parse_bare_unit in kForms, so a word that is also a unit is read as the unit.
Reading<CalcValue> parse_constant_word(ParserContext& context, std::string_view word) {
  const auto* constant = std::ranges::find(kConstantWords, word, &ConstantWord::word);
  if (constant == std::end(kConstantWords)) return not_mine;
  ++context.position;
  context.named_constant = true;
  if (!constant->takes_unit) return Number{constant->value};
  return parse_unit_after_number(context, constant->value);
}

Reading<CalcValue> parse_truth_or_infinity(ParserContext& context, std::string_view word) {
  if (word == "∞") {
    ++context.position;
    context.named_constant = true;
    // A Float holds a double, which has a value for infinity.
    return Float{std::numeric_limits<double>::infinity()};
  }
  if (word != "true" && word != "false") return not_mine;
  const bool value = word == "true";
  context.annotate_token(context.position++, "boolean", value ? "`true`" : "`false`");
  return Boolean{value};
}

Reading<CalcValue> parse_spelled_number(ParserContext& context) {
  // The order is that of the line: number words, then a suffix that scales them, then the unit.
  const std::optional<Decimal> number = TRY(parse_number_words(context));
  if (!number) return not_mine;
  return parse_unit_after_number(context, TRY(parse_number_suffix(context, *number)));
}

/// "euro 5", and "euro" before "in", "to" or "as".
Reading<CalcValue> parse_currency_name(ParserContext& context) {
  // At least one word is tried, even when the list of currency names has none that begins with it,
  // because currency_named may still know the word.
  const WordRun words =
      context.words_ahead(std::max(1U, max_currency_name_words(context.token_source_text())));
  for (std::uint32_t count = words.count(); count > 0; --count) {
    const auto code = currency_named(context, words.first(count));
    if (!code) continue;
    // One attempt for each length: if no amount can be made with this name, the position goes back
    // and a shorter name is tried.
    Attempt attempt(context);
    context.position += count;
    if (auto amount = TRY(parse_amount_in_currency(context, *code))) return attempt.keep(amount);
  }
  return not_mine;
}

/// A form that does not look at the word itself.
template <Reading<CalcValue> (*reader)(ParserContext&)>
Reading<CalcValue> form(ParserContext& context, std::string_view) {
  // Drops the word, so that readers with one parameter fit into the same table of function
  // pointers.
  return reader(context);
}

/// The first form that gives a value or an error decides.
constexpr Reading<CalcValue> (*kForms[])(ParserContext&, std::string_view) = {
    parse_color_function,
    parse_bracketed_call,
    form<parse_aggregate>,
    parse_musical_note,
    form<parse_physical_constant>,
    form<parse_week>,
    parse_bare_unit,
    parse_constant_word,
    parse_truth_or_infinity,
    evaluate_function_call,
    form<parse_the_day_ordinal>,
    form<parse_special_day>,
    parse_month_first_date,
    form<parse_period_boundary>,
    form<parse_in_duration_date>,
    form<parse_unix_timestamp_phrase>,
    parse_relative_day,
    form<parse_spelled_number>,
    form<parse_currency_name>,
};

}  // namespace

// Asks the same table as parse_constant_word, so the two can't disagree about what a constant is.
bool is_constant_word(std::string_view word) {
  return std::ranges::find(kConstantWords, word, &ConstantWord::word) != std::end(kConstantWords);
}

// The caller must stand on a word token, since the error at the end reads its text without a
// check. The word is fetched once for all forms, so a form that answers not_mine has to leave the
// position where it was.
CalcResult parse_named_operand(ParserContext& context) {
  const std::string_view word = context.token_source_text();
  for (const auto form : kForms) {
    Reading<CalcValue> value = form(context, word);
    // An error is no invitation to go on: later forms are tried only after not_mine.
    if (!value) return std::unexpected(std::move(value).error());
    if (*value) return **std::move(value);
  }
  return error_unrecognized(context.peek_as<token::Word>()->text);
}

}  // namespace calculator
