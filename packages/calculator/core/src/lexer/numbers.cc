/*
 * Turns the number at the scan position into one token, or passes on an error when its separators
 * make no sense. read_number first tries read_plain_number, which emits simple literals itself and
 * leaves the scan untouched when it declines. Otherwise comma_ends_number judges from the earlier
 * tokens and open brackets whether a comma separates values, and scan_number reads the literal
 * with that answer. It tries a radix prefix first, then collects digit groups and decides what
 * their separators mean. Decimal paths there end in finish_decimal, which adds an exponent and
 * builds the value.
 */
#include "lexer/numbers.h"

#include <algorithm>
#include <charconv>
#include <span>
#include <string>
#include <vector>

#include "evaluator/evaluator.h"
#include "lexer/line_scan.h"
#include "text/ascii.h"
#include "text/unicode.h"

namespace calculator {
namespace {

// Collecting stops after this many groups, and what follows stays in the line for the next token.
constexpr std::size_t kMaxGroups = 16;
// Bounds the loops in decimal_from_literal, which move the decimal point one place per step.
constexpr std::int64_t kMaxExponent = 60;

void append_digits(std::string& text, std::u32string_view digits) {
  // The narrowing cast loses nothing because callers pass only runs found by end_of_digits, which
  // are ASCII digits.
  for (const char32_t digit : digits) text += static_cast<char>(digit);
}

bool is_apostrophe(char32_t character) { return character == U'\'' || character == U'’'; }

/// A number may begin behind it: "1 23", "5'10".
bool is_gap(char32_t character) { return is_apostrophe(character) || is_white_space(character); }

/// What may stand between thousands: in every locale "1_200" and the Swiss "1'200", too.
bool is_grouping_separator(char32_t character, const LocaleProfile& locale) {
  return character == U'_' || is_apostrophe(character) ||
         locale.input_grouping_separators.contains(character);
}

bool is_number_separator(char32_t character, const LocaleProfile& locale) {
  // Comma and point count in every locale, so that a number written in another convention is
  // collected whole and scan_grouped_number can judge it.
  return character == U',' || character == U'.' || character == locale.decimal_separator ||
         is_grouping_separator(character, locale);
}

/// -1 for anything but a digit.
int hexadecimal_digit(char32_t character) {
  if (is_ascii_digit(character)) return static_cast<int>(character - U'0');
  if (character >= U'a' && character <= U'f') return static_cast<int>(character - U'a') + 10;
  if (character >= U'A' && character <= U'F') return static_cast<int>(character - U'A') + 10;
  return -1;
}

struct Prefix {
  char32_t letter;
  Radix radix;
  int base;
};
// The letters are lower case because the character is lowered before the lookup, so "0B10" is
// found too.
constexpr Prefix kPrefixes[] = {
    {U'b', Radix::Binary, 2},
    {U'o', Radix::Octal, 8},
    {U'x', Radix::Hexadecimal, 16},
};

/// "0x1F"
Reading<NumberLiteral> scan_based_integer(std::u32string_view characters) {
  // Needs at least one character. Answering not_mine lets scan_number go on to read the zero as a
  // decimal number.
  if (characters.front() != U'0') return not_mine;
  const auto* prefix =
      std::ranges::find(kPrefixes, to_lower(character_at(characters, 1)), &Prefix::letter);
  if (prefix == std::end(kPrefixes)) return not_mine;
  constexpr std::size_t kStart = 2;
  std::size_t end = kStart;
  int128 value = 0;
  for (;; ++end) {
    const int digit = hexadecimal_digit(character_at(characters, end));
    // A digit too large for the base ends the literal without an error: "0b102" gives 2 and leaves
    // "2" behind.
    if (digit < 0 || digit >= prefix->base) break;
    // The value is signed, so the largest literal is 2^127 - 1; one more is reported as out of
    // range instead of wrapping.
    if (__builtin_mul_overflow(value, prefix->base, &value) ||
        __builtin_add_overflow(value, digit, &value)) {
      return error_out_of_range();
    }
  }
  // Without a digit behind the prefix only the zero is a number: "0xg" is 0 and then "xg".
  if (end == kStart) return not_mine;
  return NumberLiteral{BasedInteger{value, prefix->radix}, end};
}

Result<Decimal> decimal_from_literal(const std::string& text) {
  const std::size_t mark = text.find('e');
  // Without an exponent the mark is npos, and substr then takes the whole text.
  const std::optional<Decimal> mantissa = Decimal::parse(std::string_view(text).substr(0, mark));
  if (!mantissa) return error_unrecognized(text);
  if (mark == std::string::npos) return mantissa->normalized();

  const char* digits = text.data() + mark + 1;
  const char* end = text.data() + text.size();
  // from_chars accepts a leading minus but no plus.
  if (*digits == '+') ++digits;
  std::int64_t exponent = 0;
  // An exponent too long for 64 bits fails here, before the value of the mantissa is looked at.
  if (std::from_chars(digits, end, exponent).ec != std::errc()) return error_unrecognized(text);
  // Zero is tested before the upper limit, so "0e99" is 0 and not out of range.
  if (mantissa->is_zero() || exponent < -kMaxExponent) return Decimal();
  if (exponent > kMaxExponent) return error_out_of_range();
  Decimal value = *mantissa;
  // Every step is checked, so an exponent within the limit can still fail: "9e28" overflows while
  // it is multiplied.
  for (; exponent > 0; --exponent) value = TRY(checked_multiply(value, 10));
  for (; exponent < 0; ++exponent) value = TRY(checked_divide(value, 10));
  if (value.is_zero()) return error_out_of_range();
  return value.normalized();
}

/// The literal of this mantissa, with the exponent that may stand at `end`. "2e3m" has none: it is
/// 2 and a word.
Result<NumberLiteral> finish_decimal(std::u32string_view characters, std::size_t end,
                                     std::string mantissa, bool grouped) {
  if (to_lower(character_at(characters, end)) == U'e') {
    const char32_t sign = character_at(characters, end + 1);
    const bool has_sign = sign == U'+' || sign == U'-';
    const std::size_t digits = end + 1 + (has_sign ? 1 : 0);
    const std::size_t digits_end = end_of_digits(characters, digits);
    // A sign makes the exponent certain, so "2e+3m" is 2000 and "m". Without digits there is none,
    // and "1e+" leaves "e+" in the line.
    if (digits_end > digits && (has_sign || !is_letter(character_at(characters, digits_end)))) {
      // Written in lower case whatever the source had, because decimal_from_literal looks for 'e'
      // only.
      mantissa += 'e';
      if (has_sign) mantissa += static_cast<char>(sign);
      append_digits(mantissa, characters.substr(digits, digits_end - digits));
      end = digits_end;
    }
  }
  return NumberLiteral{token::Number{TRY(decimal_from_literal(mantissa)), grouped}, end};
}

/// Digits between separators: always one group more than separators.
struct DigitGroups {
  // These are views into the scanned characters, not copies; scan_grouped_number uses the end of
  // one to cut the input.
  std::vector<std::u32string_view> groups;
  std::u32string separators;
  // Just behind the last group, where an exponent may stand.
  std::size_t end = 0;

  std::string joined(std::size_t count) const {
    std::string digits;
    for (const std::u32string_view group : std::span(groups).first(count)) {
      append_digits(digits, group);
    }
    return digits;
  }
};

DigitGroups collect_groups(std::u32string_view characters, const LocaleProfile& locale,
                           bool comma_ends_number) {
  DigitGroups result;
  for (std::size_t start = 0;;) {
    const std::size_t end = end_of_digits(characters, start);
    result.groups.push_back(characters.substr(start, end - start));
    result.end = end;
    const char32_t separator = character_at(characters, end);
    // Once a comma or point was taken, a blank or apostrophe can't group any more. The French "9,5
    // 14" therefore stops after 9 and 5, while "1 234.5" goes on, as its blank comes first.
    const bool begins_another =  // "9,5 14" and "1,200'6"
        is_gap(separator) && result.separators.find_first_of(U",.") != std::u32string::npos;
    // A separator is taken only with a digit right behind it, so no later group is empty: "5, 6"
    // and "1__0" both end after their first digit.
    if (result.groups.size() == kMaxGroups || (separator == U',' && comma_ends_number) ||
        begins_another || !is_number_separator(separator, locale) ||
        !is_ascii_digit(character_at(characters, end + 1))) {
      return result;
    }
    result.separators += separator;
    start = end + 1;
  }
}

/// The digits of one whole number, grouped as the locale does it or by thousands: "500,000" in
/// India, "1,500,000" in Germany.
bool is_valid_grouping(std::span<const std::u32string_view> groups, std::u32string_view separators,
                       const LocaleProfile& locale) {
  // Past this check there are at least two groups, which the subtraction in sizes_are depends on.
  if (separators.empty()) return false;
  const std::u32string_view first = groups.front();
  // Nobody groups behind a zero, so "0,500" is left to be read as the fraction 0.5.
  if (std::ranges::all_of(first, [](char32_t digit) { return digit == U'0'; })) return false;

  // The first group may be shorter than the secondary size, the others must fit exactly. With
  // sizes 3 and 2, "12,34,567" passes: 12 has at most two digits, 34 exactly two and 567 exactly
  // three.
  const auto sizes_are = [groups, first](std::size_t primary, std::size_t secondary) {
    const auto between = groups.subspan(1, groups.size() - 2);
    return first.size() <= secondary && groups.back().size() == primary &&
           std::ranges::all_of(between, [secondary](std::u32string_view group) {
             return group.size() == secondary;
           });
  };
  // The separators need not be alike: "1’234'567" mixes two apostrophes and is still grouped.
  const bool own_separators = std::ranges::all_of(
      separators, [&locale](char32_t each) { return is_grouping_separator(each, locale); });
  if (own_separators) {
    return sizes_are(locale.primary_grouping_size, locale.secondary_grouping_size) ||
           sizes_are(3, 3);
  }
  // Where the comma is the decimal separator or blanks group, commas group only if there are two
  // or more. One alone would be ambiguous: the German "1,000" is 1, but "1,000,000" is a million.
  const bool commas_may_group =
      locale.decimal_separator == U',' ||
      std::ranges::any_of(locale.input_grouping_separators, is_white_space);
  return commas_may_group && separators.size() >= 2 &&
         separators.find_first_not_of(U',') == std::u32string_view::npos && sizes_are(3, 3);
}

/// Decides what the separators of a literal mean.
Result<NumberLiteral> scan_grouped_number(std::u32string_view characters,
                                          const LocaleProfile& locale, bool comma_ends_number) {
  const DigitGroups literal = collect_groups(characters, locale, comma_ends_number);
  const std::span groups(literal.groups);
  const std::u32string_view separators = literal.separators;
  const auto ends_in_fraction = [&](char32_t decimal_separator) {
    // Finding the first occurrence at the last place proves that the separator occurs once and
    // ends the whole part. "1.000.000" fails, as its first point isn't the last separator.
    if (separators.empty() || separators.find(decimal_separator) != separators.size() - 1) {
      return false;
    }
    return separators.size() == 1 ||
           is_valid_grouping(groups.first(groups.size() - 1),
                             separators.substr(0, separators.size() - 1), locale);
  };
  const auto with_fraction = [&](bool grouped) {
    std::string mantissa = literal.joined(groups.size() - 1) + '.';
    append_digits(mantissa, groups.back());
    return finish_decimal(characters, literal.end, std::move(mantissa), grouped);
  };

  // The order of the readings matters: the locale's own decimal separator wins, then its grouping,
  // then a foreign comma or point. So the English "1,500" is 1500, while "1,5" is no valid
  // grouping and becomes 1.5.
  if (ends_in_fraction(locale.decimal_separator)) return with_fraction(separators.size() > 1);
  // Underscores may stand between groups of any size, as in "1_000_00". Plain digits without
  // separators pass here, too.
  if (separators.find_first_not_of(U'_') == std::u32string_view::npos ||
      is_valid_grouping(groups, separators, locale)) {
    return finish_decimal(characters, literal.end, literal.joined(groups.size()),
                          !separators.empty());
  }
  // As others write it. In a list this comma still separates.
  if (ends_in_fraction(U',') || ends_in_fraction(U'.')) return with_fraction(false);

  // "1 23" and "14 9,5" are two numbers.
  const auto gap = std::ranges::find_if(separators, is_gap);
  if (gap == separators.end()) return error_unrecognized("number");
  // Group i stands before separator i, so this is the group that ends at the first gap. The text
  // up to there holds no gap, so the call below doesn't come back here: "14 9,5" is read again as
  // "14".
  const std::u32string_view before = groups[static_cast<std::size_t>(gap - separators.begin())];
  return scan_grouped_number({characters.begin(), before.end()}, locale, comma_ends_number);
}

/// "March 21,2025"
bool is_day_before_year(const LineScan& scan) {
  constexpr std::size_t kYearDigits = 4;
  // The comma must have exactly four digits behind it and a month name as the last token before
  // the day; otherwise it is judged by the other rules.
  const std::size_t comma = end_of_digits(scan.characters, scan.position);
  if (scan.at(comma) != U',' ||
      end_of_digits(scan.characters, comma + 1) != comma + 1 + kYearDigits) {
    return false;
  }
  const auto* word = scan.last_as<token::Word>();
  return word != nullptr && parse_month_name(scan.config.locale, word->text);
}

/// Of the list's name that ends before the token: "max", "standard deviation". `end` when none
/// does.
std::size_t start_of_list_name(std::span<const Token> tokens, std::size_t end) {
  constexpr std::size_t kMaxWords = 3;
  std::string name;
  // Words are put in front one by one, so "deviation" is tried before "standard deviation" and the
  // shortest name that matches wins. The limit also keeps the index inside the tokens.
  for (std::size_t words = 1; words <= std::min(end, kMaxWords); ++words) {
    const auto* word = tokens[end - words].as<token::Word>();
    if (word == nullptr) break;
    name = name.empty() ? to_lower(word->text) : to_lower(word->text) + ' ' + name;
    if (aggregate_kind_from_word(name)) return end - words;
  }
  return end;
}

/// The token of the innermost open bracket; 0 when none is open.
std::size_t open_bracket(const LineScan& scan) {
  // A bracket that is the line's first token gives 0 as well, which does no harm to the callers
  // that look for a name before it.
  return scan.open_brackets.empty() ? 0 : scan.open_brackets.back();
}

/// Whether these are the arguments of the function.
bool is_called(const LineScan& scan, std::string_view function) {
  const std::size_t bracket = open_bracket(scan);
  const auto* name = bracket > 0 ? scan.tokens[bracket - 1].as<token::Word>() : nullptr;
  return name != nullptr && equal_ignoring_case(name->text, function);
}

/// "round(1,5)" and "max(1,5)" have two arguments, "sin(1,5)" has one.
bool is_in_argument_list(const LineScan& scan) {
  const std::size_t bracket = open_bracket(scan);
  // With no bracket the search starts at 0 and returns 0, so the comparison is false.
  return is_called(scan, "round") || start_of_list_name(scan.tokens, bracket) < bracket;
}

std::vector<bool> find_spaced_arguments(std::u32string_view line) {
  std::vector<bool> found(line.size());
  // The 0 at the bottom stands for the line outside all brackets and is never popped, so back() is
  // valid even after a stray closing bracket.
  std::vector<std::size_t> open = {0};
  for (std::size_t at = 0; at < line.size(); ++at) {
    if (line[at] == U'(') open.push_back(at);
    if (line[at] == U')' && open.size() > 1) open.pop_back();
    if (line[at] == U',' && is_white_space(character_at(line, at + 1))) found[open.back()] = true;
  }
  return found;
}

/// "max(1,200, 900)", but not "max(1,500)".
bool are_arguments_spaced(LineScan& scan) {
  auto& spaced = scan.opens_spaced_arguments;
  if (spaced.empty()) spaced = find_spaced_arguments(scan.characters);
  // Token starts are positions in the characters, so they index this table. Ask only after
  // is_in_argument_list, which guarantees an open bracket.
  return spaced[scan.tokens[open_bracket(scan)].start];
}

/// "1,500"
bool is_grouped(const Result<NumberLiteral>& literal) {
  const auto* number = literal ? std::get_if<token::Number>(&literal->kind) : nullptr;
  return number != nullptr && number->grouped;
}

/// Whether a list begins at the token, after one of its names: "min of 3,4" and "std dev 1,5", but
/// not "5 min 1,5", "total interest on 1,5" or "max(1,5)".
bool list_begins_at(std::span<const Token> tokens, std::size_t end) {
  const auto* last = tokens[end - 1].as<token::Word>();
  if (last == nullptr) return false;
  if (equal_ignoring_case(last->text, "of") || equal_ignoring_case(last->text, "between")) {
    // The name is looked for before the connecting word.
    --end;
  } else if (end < tokens.size() &&
             (tokens[end].is(Symbol::OpenParen) || tokens[end].as<token::Word>())) {
    return false;
  }
  const std::size_t start = start_of_list_name(tokens, end);
  // A number before the name makes it a unit, as in "5 min 1,5".
  return start < end && (start == 0 || tokens[start - 1].as<token::Number>() == nullptr);
}

/// Whether this is such a list, or "atan2(1,5)" or "log(8,2)".
bool is_in_open_list(LineScan& scan) {
  // The search resumes where it stopped, so each token is examined once per line.
  while (scan.searched_for_lists < scan.tokens.size()) {
    const std::size_t token = ++scan.searched_for_lists;
    if (list_begins_at(scan.tokens, token)) scan.last_list = token;
  }
  return is_called(scan, "atan2") || is_called(scan, "log") ||
         (scan.last_list > 0 && scan.last_list >= open_bracket(scan));
}

/// Whether a comma separates the number from the next, and groups no thousands.
bool comma_ends_number(LineScan& scan) {
  const LocaleProfile& locale = scan.config.locale;
  if (!is_ascii_digit(scan.at(scan.position)) || locale.decimal_separator == U',') return false;
  if (is_day_before_year(scan)) return true;
  if (is_in_argument_list(scan)) {
    // In "max(85,90,100, 95)" the 85 is followed by a separating comma, since 85,90,100 is no
    // grouping. Without this test the 90 would then be read on as 90,100.
    const bool after_comma = scan.glued && scan.tokens.back().is(Symbol::Comma);  // "85,90,100, 95"
    if (after_comma || !are_arguments_spaced(scan)) return true;
  } else if (!is_in_open_list(scan)) {
    return false;
  }
  // A trial reading lets the comma group: "1,200" comes back grouped and keeps its comma, while
  // "1,2" or an error means that the comma separates.
  return !is_grouped(scan_number(scan.characters.substr(scan.position), locale, false));
}

/// "12" and "0.25", as most numbers are: at most one decimal separator and no exponent.
bool read_plain_number(LineScan& scan) {
  constexpr std::size_t kMaxLength = 19;  // the value fits into 64 bits
  const auto characters = scan.characters.substr(scan.position);
  const LocaleProfile& locale = scan.config.locale;
  std::uint64_t value = 0;
  std::size_t end = 0;
  const auto read_digits = [&] {
    for (; is_ascii_digit(character_at(characters, end)); ++end) {
      // A long run of digits may wrap the unsigned value, but the length check below then discards
      // it.
      value = value * 10 + (characters[end] - U'0');
    }
  };
  read_digits();
  int scale = 0;
  if (character_at(characters, end) == locale.decimal_separator &&
      is_ascii_digit(character_at(characters, end + 1))) {
    const std::size_t start = ++end;
    read_digits();
    scale = static_cast<int>(end - start);
  }
  const char32_t next = character_at(characters, end);
  // An exponent, a possible radix prefix or a further separator needs the full reading. This also
  // sends on any comma with a digit behind it that isn't the decimal separator, so
  // comma_ends_number gets to judge it.
  const bool goes_on =
      next == U'e' || next == U'E' || (is_ascii_letter(next) && characters.front() == U'0') ||
      (is_ascii_digit(character_at(characters, end + 1)) && is_number_separator(next, locale));
  if (end == 0 || end > kMaxLength || goes_on) return false;
  const Decimal number = Decimal::from_parts(value, scale, false);
  // "1.50" is 150 with scale 2 and is normalized to 1.5; a whole number such as 100 has scale 0
  // and needs nothing.
  const bool has_trailing_zero = scale > 0 && value % 10 == 0;
  scan.emit(token::Number{has_trailing_zero ? number.normalized() : number}, scan.position + end);
  return true;
}

}  // namespace

Result<NumberLiteral> scan_number(std::u32string_view characters, const LocaleProfile& locale,
                                  bool comma_ends_number) {
  // Must come before the decimal reading, which would take the 0 of "0x1F" as the whole number.
  if (auto based = TRY(scan_based_integer(characters))) return *std::move(based);
  if (is_ascii_digit(characters.front())) {
    return scan_grouped_number(characters, locale, comma_ends_number);
  }
  const std::size_t end = end_of_digits(characters, 1);  // ".5"
  // Decimal text is built with a point whatever the locale, so the German ",5" becomes "0.5".
  std::string mantissa = "0.";
  append_digits(mantissa, characters.substr(1, end - 1));
  return finish_decimal(characters, end, std::move(mantissa), false);
}

/// The position is at a digit, or at a decimal separator before one.
Result<bool> read_number(LineScan& scan) {
  if (read_plain_number(scan)) return true;
  const auto characters = scan.characters.substr(scan.position);
  auto literal = TRY(scan_number(characters, scan.config.locale, comma_ends_number(scan)));
  // The length counts from the position, and emit expects the end within the line.
  scan.emit(std::move(literal.kind), scan.position + literal.length);
  return true;
}

}  // namespace calculator
