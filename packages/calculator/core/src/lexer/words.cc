// Words, and where they end: "sin30", "5m2", "10kUSD", "7 a.m.", "N·m", "foot-pounds", "m/s^2".
#include <algorithm>
#include <optional>
#include <string>

#include "evaluator/evaluator.h"
#include "facts/facts.h"
#include "lexer/line_scan.h"
#include "text/ascii.h"
#include "text/unicode.h"
#include "units/money.h"

namespace calculator {
namespace {

bool is_subscript_digit(char32_t character) { return character >= U'₀' && character <= U'₉'; }

bool is_unit(const LineScan& scan, const std::string& text) {
  return find_unit(text, scan.config.locale.measurement_system).has_value();
}

std::optional<std::string> currency_at(const LineScan& scan, std::size_t start, std::size_t end) {
  return currency_code_from_text(scan.text(start, end), scan.config.currency_rates);
}

std::size_t end_of_letters(const LineScan& scan, std::size_t start) {
  while (is_letter(scan.at(start))) ++start;
  return start;
}

/// Whether the digits that end here are only the beginning of a number: "2.5", "2,500".
bool number_goes_on(const LineScan& scan, std::size_t end) {
  return (scan.at(end) == U',' || scan.at(end) == U'.') && is_ascii_digit(scan.at(end + 1));
}

/// The end of a function's name that stands before its argument or has digits itself: "sin30",
/// "log10", "log5(125)".
std::optional<std::size_t> end_of_function_name(const LineScan& scan) {
  std::size_t end = scan.position;
  while (is_ascii_letter(scan.at(end))) ++end;
  std::size_t digits_end = end;
  while (is_ascii_digit(scan.at(digits_end))) ++digits_end;
  if (end == scan.position || digits_end == end || is_letter(scan.at(digits_end))) {
    return std::nullopt;
  }
  const std::string name = to_ascii_lower(scan.text(scan.position, end));
  const std::string with_digits = to_ascii_lower(scan.text(scan.position, digits_end));
  const bool takes_argument = name == "fact" || name == "abs" ||
                              lookup_math_function(name) != nullptr ||
                              lookup_inverse_trig_function(name) != nullptr;
  if (!takes_argument || name == "sec") return std::nullopt;
  // "log3 81" and "10log2(8)" have an argument; "log3" and "10log2" are logarithms of 3 and 2.
  std::size_t next = digits_end;
  while (is_white_space(scan.at(next))) ++next;
  const bool argument_follows = scan.at(next) == U'(' || is_ascii_digit(scan.at(next));
  const bool has_digits = with_digits == "atan2" || lookup_math_function(with_digits) != nullptr ||
                          (name == "log" && argument_follows);
  if (!has_digits || number_goes_on(scan, digits_end)) return end;
  return argument_follows || !scan.after_number() ? digits_end : end;
}

/// After a number a digit ends the word, unless it is the exponent of a unit: "5m2".
bool is_unit_exponent(const LineScan& scan, std::size_t digit) {
  if (scan.at(digit) != U'2' && scan.at(digit) != U'3') return false;
  if (is_letter_or_digit(scan.at(digit + 1)) || number_goes_on(scan, digit + 1)) return false;
  return is_unit(scan, scan.text(scan.position, digit + 1));
}

std::size_t end_of_word(const LineScan& scan, std::size_t letters_end) {
  const bool after_number = scan.after_number();
  for (std::size_t end = letters_end;; ++end) {
    const char32_t character = scan.at(end);
    if (is_ascii_digit(character)) {
      if (is_subscript_digit(scan.at(end - 1))) return end;
      if (after_number) return is_unit_exponent(scan, end) ? end + 1 : end;
    } else if (character == U'\'' || character == U'’') {
      if (!is_letter(scan.at(end - 1)) || !is_letter(scan.at(end + 1))) return end;
    } else if (!is_letter_or_digit(character) && character != U'°' && !is_sign_in_word(character)) {
      return end;
    }
  }
}

/// The end of a day's or month's name that goes on behind the word: "segunda-feira", "ม.ค.".
std::size_t end_of_calendar_name(const LineScan& scan, std::size_t word_end) {
  const CalendarNames& names = scan.config.locale.names;
  if (!names.signs.contains(scan.at(word_end))) return word_end;
  std::size_t end = word_end;
  for (const std::u32string& name : names.with_signs) {
    const std::size_t name_end = scan.position + name.size();
    const auto stands_here = [&] {
      return std::ranges::equal(name, scan.characters.substr(scan.position, name.size()), {}, {},
                                [](char32_t character) { return to_lower(character); });
    };
    if (name_end > end && !is_letter(scan.at(name_end)) && stands_here()) end = name_end;
  }
  return end;
}

/// The capitals are distributed as in "CrO3", and not as in "CRO3".
bool is_formula(const std::string& word) {
  return std::ranges::any_of(word, [](char c) { return ascii_upper(c) != c; }) &&
         parse_chemical_formula(word).has_value();
}

/// "usd100": a code, or a short name that is its own code.
bool read_code_before_digits(LineScan& scan) {
  const std::size_t end = end_of_letters(scan, scan.position);
  if (!is_ascii_digit(scan.at(end))) return false;
  const std::string word = scan.text(scan.position, end);
  std::optional<std::string> code = currency_code_from_text(word, scan.config.currency_rates);
  if (!code || (word.size() != 3 && !equal_ignoring_case(word, *code))) return false;
  if (is_formula(scan.text(scan.position, end_of_word(scan, end)))) return false;
  scan.emit(token::CurrencyCode{*std::move(code)}, end);
  return true;
}

/// "k" and "m" before a unit or currency are thousands and millions: "10kUSD", "5kkm".
std::size_t end_of_multiplier(const LineScan& scan, std::size_t end) {
  constexpr std::u32string_view kMultipliers = U"KkMm";
  const std::size_t start = scan.position;
  const char32_t multiplier = scan.at(start);
  if (end - start < 2 || kMultipliers.find(multiplier) == std::u32string_view::npos) return end;
  if (end_of_letters(scan, start + 1) < end) return end;
  if (is_unit(scan, scan.text(start, end)) || currency_at(scan, start, end)) return end;

  if (const std::optional<std::string> code = currency_at(scan, start + 1, end)) {
    return multiplier == U'm' && is_crypto_currency(*code) ? end : start + 1;
  }
  const bool unit_follows =
      multiplier != U'm' && end - start > 2 && is_unit(scan, scan.text(start + 1, end));
  return unit_follows ? start + 1 : end;
}

/// "7 a.m."
bool read_day_period(LineScan& scan, std::size_t word_end) {
  const std::size_t start = scan.position;
  if (word_end != start + 1 || scan.at(word_end) != U'.') return false;
  const char32_t letter = to_lower(scan.at(start));
  if ((letter != U'a' && letter != U'p') || to_lower(scan.at(start + 2)) != U'm') return false;
  if (scan.last_as<token::Number>() == nullptr && scan.last_as<token::ClockTime>() == nullptr) {
    return false;
  }
  const std::size_t end = start + 3;
  if (is_letter_or_digit(scan.at(end))) return false;
  scan.emit(token::Word{letter == U'a' ? "am" : "pm"}, scan.at(end) == U'.' ? end + 1 : end);
  return true;
}

/// "Jan.", "Mon." and the "St." of "St. Louis" keep their stop.
bool has_abbreviation_stop(const LineScan& scan, std::size_t end) {
  if (scan.at(end) != U'.') return false;
  const std::string word = scan.text(scan.position, end);
  const LocaleProfile& locale = scan.config.locale;
  if (parse_month_name(locale, word) || parse_weekday_name(locale, word)) return true;
  if (!equal_ignoring_case(word, "st")) return false;
  std::size_t next = end + 1;
  while (is_white_space(scan.at(next))) ++next;
  return is_letter(scan.at(next));
}

/// "N·m": the longest unit of up to three parts. The catalogue writes it with U+22C5.
bool read_unit_product(LineScan& scan, std::size_t word_end) {
  constexpr int kMostDots = 2;
  std::string unit;
  std::size_t unit_end = word_end;
  std::string text;
  for (int dots = 0; dots < kMostDots; ++dots) {
    const char32_t dot = scan.at(unit_end);
    if (dot != U'⋅' && dot != U'·') break;
    const std::size_t end = end_of_letters(scan, unit_end + 1);
    if (end == unit_end + 1) break;
    if (text.empty()) text = scan.text(scan.position, word_end);
    text += "⋅" + scan.text(unit_end + 1, end);
    if (!is_unit(scan, text)) break;
    unit = text;
    unit_end = end;
  }
  if (unit.empty()) return false;
  scan.emit(token::Word{std::move(unit)}, unit_end);
  return true;
}

/// "foot-pound", "g-force"; "light-years" and "N-m" are otherwise written with a space.
bool read_hyphenated_unit(LineScan& scan, std::size_t word_end) {
  if (scan.at(word_end) != U'-') return false;
  const std::size_t end = end_of_letters(scan, word_end + 1);
  if (end == word_end + 1) return false;
  std::string name = scan.text(scan.position, end);
  if (!is_unit(scan, name)) {
    name[name.find('-')] = ' ';
    if (!is_unit(scan, name)) return false;
  }
  scan.emit(token::Word{std::move(name)}, end);
  return true;
}

/// "C#4" and "A#10", musical notes.
bool read_sharp_note(LineScan& scan) {
  const std::size_t octave = scan.position + 2;
  const std::size_t end = octave + (is_ascii_digit(scan.at(octave + 1)) ? 2 : 1);
  const char32_t letter = to_lower(scan.at(scan.position));
  if (scan.at(octave - 1) != U'#' || letter < U'a' || letter > U'g' ||
      !is_ascii_digit(scan.at(octave)) || is_letter_or_digit(scan.at(end))) {
    return false;
  }
  scan.emit(token::Word{scan.text(scan.position, end)}, end);
  return true;
}

/// "Washington, D.C." is "Washington, dc", and "U.S. cups" are "us cups".
bool read_initials(LineScan& scan, std::size_t word_end) {
  if (word_end != scan.position + 1) return false;  // "C.A." is Thursday in Azerbaijan
  std::size_t end = scan.position;
  std::string letters;
  for (; is_ascii_letter(scan.at(end)) && scan.at(end + 1) == U'.'; end += 2) {
    letters += scan.text(end, end + 1);
  }
  if (letters.size() < 2) return false;
  // "L.A. time" has a word behind it; "H.M. M" is the beginning of a name, and no length.
  if (scan.tokens.empty() && !is_letter(scan.at(end + 2))) return false;
  scan.emit(token::Word{to_ascii_lower(letters)}, end);
  return true;
}

/// "m^2" is "m²" where that is a unit; "6/pi^2" has none.
bool read_unit_power(LineScan& scan, std::size_t word_end) {
  const char32_t digit = scan.at(word_end + 1);
  if (scan.at(word_end) != U'^' || (digit != U'2' && digit != U'3')) return false;
  const std::size_t end = word_end + 2;
  if (scan.at(end) == U'.' || is_letter_or_digit(scan.at(end))) return false;
  const std::string word = scan.text(scan.position, word_end);
  std::string power = word + (digit == U'2' ? "²" : "³");
  const bool after_glued_slash =
      scan.glued && scan.tokens.back().is(Symbol::Slash) && scan.tokens.back().glued;
  const bool after_amount = after_glued_slash || scan.last_as<token::Number>() != nullptr;
  const bool means_unit = is_unit(scan, power) || (after_amount && is_unit(scan, word));
  if (!means_unit) return false;
  scan.emit(token::Word{std::move(power)}, end);
  return true;
}

}  // namespace

bool read_word(LineScan& scan) {
  const char32_t first = scan.at(scan.position);
  if (!is_letter(first) && first != U'°' && first != U'℧') return false;
  if (read_sharp_note(scan)) return true;

  const std::size_t letters_end = end_of_letters(scan, scan.position + 1);
  std::optional<std::size_t> function_end;
  if (is_ascii_digit(scan.at(letters_end))) {
    function_end = end_of_function_name(scan);
    if (!function_end && !scan.after_number() && read_code_before_digits(scan)) return true;
  }
  std::size_t end =
      function_end ? *function_end : end_of_calendar_name(scan, end_of_word(scan, letters_end));
  if (scan.after_number()) end = end_of_multiplier(scan, end);
  if (read_day_period(scan, end) || read_initials(scan, end)) return true;
  if (has_abbreviation_stop(scan, end)) ++end;
  if (read_unit_product(scan, end) || read_hyphenated_unit(scan, end) ||
      read_unit_power(scan, end)) {
    return true;
  }
  scan.emit(token::Word{scan.text(scan.position, end)}, end);
  return true;
}

}  // namespace calculator
