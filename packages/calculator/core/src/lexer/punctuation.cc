// Signs, quotes, fractions and exponents that are characters of their own.
#include <algorithm>
#include <array>
#include <iterator>
#include <variant>

#include "lexer/line_scan.h"
#include "text/unicode.h"

namespace calculator {
namespace {

/// A word's text, where the sign stands for one.
using Meaning = std::variant<Symbol, std::string_view>;
// A row matches on its characters alone; `meaning` then decides whether a Symbol or a Word token
// comes out.
struct Sign {
  std::u32string_view text;
  Meaning meaning;
};
/// One or two characters. Of two signs that begin alike, the longer one comes first.
constexpr Sign kSigns[] = {
    {U"+", Symbol::Plus},
    {U"-", Symbol::Minus},
    {U"−", Symbol::Minus},
    {U"–", Symbol::Minus},
    {U"**", Symbol::Power},
    {U"*", Symbol::Multiply},
    {U"×", Symbol::Multiply},
    {U"·", Symbol::Multiply},
    {U"⋅", Symbol::Multiply},
    {U"✕", Symbol::Multiply},
    {U"✖", Symbol::Multiply},
    {U"∗", Symbol::Multiply},
    {U"∙", Symbol::Multiply},
    {U"⨯", Symbol::Multiply},
    {U"/", Symbol::Slash},
    {U"÷", Symbol::Slash},
    {U"∕", Symbol::Slash},
    {U"⁄", Symbol::Slash},
    {U"^", Symbol::Power},
    {U"!=", Symbol::NotEqual},
    {U"!", Symbol::Exclamation},
    {U"≠", Symbol::NotEqual},
    {U"%", Symbol::Percent},
    {U"٪", Symbol::Percent},
    {U"?", Symbol::Question},
    {U"@", Symbol::At},
    {U",", Symbol::Comma},
    {U"(", Symbol::OpenParen},
    {U")", Symbol::CloseParen},
    {U"&&", "and"},
    {U"&", Symbol::Ampersand},
    {U"||", "or"},
    {U"|", Symbol::Pipe},
    {U"<<", Symbol::ShiftLeft},
    {U"<=", Symbol::LessEqual},
    {U"<", Symbol::Less},
    {U"≤", Symbol::LessEqual},
    {U">>", Symbol::ShiftRight},
    {U">=", Symbol::GreaterEqual},
    {U">", Symbol::Greater},
    {U"≥", Symbol::GreaterEqual},
    {U"==", Symbol::EqualEqual},
    {U"=", Symbol::Equals},
    {U"''", Symbol::DoublePrime},
    {U"'", Symbol::Prime},
    {U"’’", Symbol::DoublePrime},
    {U"’", Symbol::Prime},
    {U"′′", Symbol::DoublePrime},
    {U"′", Symbol::Prime},
    {U"″", Symbol::DoublePrime},
    {U"”", Symbol::DoublePrime},
    {U"℃", "°C"},
    {U"℉", "°F"},
    {U"√", "√"},
    {U"∛", "∛"},
    {U"∜", "∜"},
    {U"∞", "∞"},
};

/// The first row for each character of ASCII.
constexpr auto kFirstRows = [] {
  std::array<std::uint8_t, 128> rows{};
  // The size of the table means "no row": a search that starts there is at its end already and
  // finds nothing.
  rows.fill(std::size(kSigns));
  // Going backwards lets the earliest row win. "*" is written with row 5 first and then with row
  // 4, the row of "**", so the search meets the longer sign before the shorter one.
  for (std::size_t row = std::size(kSigns); row > 0; --row) {
    const char32_t character = kSigns[row - 1].text.front();
    if (character < rows.size()) rows[character] = static_cast<std::uint8_t>(row - 1);
  }
  return rows;
}();

struct Fraction {
  char32_t character;
  std::uint8_t numerator;
  std::uint8_t denominator;
};
constexpr Fraction kFractions[] = {
    {U'¼', 1, 4}, {U'½', 1, 2}, {U'¾', 3, 4}, {U'⅐', 1, 7}, {U'⅑', 1, 9}, {U'⅒', 1, 10},
    {U'⅓', 1, 3}, {U'⅔', 2, 3}, {U'⅕', 1, 5}, {U'⅖', 2, 5}, {U'⅗', 3, 5}, {U'⅘', 4, 5},
    {U'⅙', 1, 6}, {U'⅚', 5, 6}, {U'⅛', 1, 8}, {U'⅜', 3, 8}, {U'⅝', 5, 8}, {U'⅞', 7, 8},
};

// The index of a character is the value of its digit, so the order must stay as it is.
constexpr std::u32string_view kSuperscriptDigits = U"⁰¹²³⁴⁵⁶⁷⁸⁹";

}  // namespace

// Reads a string, or the sign for inches when the quote follows a number. False means that there
// is no opening quote here and nothing was consumed, so the caller can try other readers.
Result<bool> read_quote(LineScan& scan) {
  const std::size_t start = scan.position;
  const char32_t quote = scan.at(start);
  if (quote != U'"' && quote != U'“') return false;
  if (scan.after_number()) {
    // Only the straight quote can stand for inches; an opening curly one after a number, as in
    // 5“x”, is an error.
    if (quote == U'“') return error_unrecognized(scan.line);
    scan.emit(Symbol::DoublePrime, start + 1);
    return true;
  }
  // Either closing quote ends the string, whichever one opened it. The literal's text leaves out
  // both quotes, while the token's end lies after the closing one.
  const std::size_t end = scan.characters.find_first_of(U"\"”", start + 1);
  if (end == std::u32string_view::npos) return error_unrecognized("unterminated string");
  scan.emit(token::StringLiteral{scan.text(start + 1, end)}, end + 1);
  return true;
}

/// "½", also as the end of the whole number before it: "2½", "2 ½".
Result<bool> read_fraction(LineScan& scan) {
  const std::size_t start = scan.position;
  const auto* fraction = std::ranges::find(kFractions, scan.at(start), &Fraction::character);
  if (fraction == std::end(kFractions)) return false;
  const Decimal value = TRY(checked_divide(fraction->numerator, fraction->denominator));

  const auto* whole = scan.last_as<token::Number>();
  // Only an integer takes the fraction in: "2½" becomes 2.5, but "3.2½" stays two numbers, 3.2 and
  // 0.5.
  if (whole != nullptr && whole->value.is_integer()) {
    Token& last = scan.tokens.back();
    const auto between = scan.characters.substr(last.end, start - last.end);
    // The range is empty for "2½" and one space for "2 ½"; both pass. Anything else between the
    // two keeps them apart.
    if (std::ranges::all_of(between, is_white_space)) {
      // `whole` points into `last.kind`, so the new Number is complete, with its sum and its
      // `grouped` flag, before the assignment replaces what `whole` points to.
      last.kind = token::Number{TRY(checked_add(whole->value, value)), whole->grouped};
      // The number before grows instead of a new token being emitted, so its end, the scan
      // position and the glued flag for the next token are set by hand. For "2 ½" the one token
      // covers characters 0 to 3.
      last.end = static_cast<std::uint32_t>(start + 1);
      scan.position = start + 1;
      scan.glued = true;
      return true;
    }
  }
  scan.emit(token::Number{value}, start + 1);
  return true;
}

/// "⁻³"
Result<bool> read_superscript(LineScan& scan) {
  std::size_t end = scan.position;
  const bool negative = scan.at(end) == U'⁻';
  const bool has_sign = negative || scan.at(end) == U'⁺';
  if (has_sign) ++end;
  const std::size_t digits_start = end;
  std::int64_t exponent = 0;
  for (;; ++end) {
    const std::size_t digit = kSuperscriptDigits.find(scan.at(end));
    if (digit == std::u32string_view::npos) break;
    // The sign goes into each digit rather than onto the finished number, so the lowest 64-bit
    // value can be reached without overflow. "⁻¹²" runs through -1 and then -1 * 10 - 2 = -12.
    const auto signed_digit =
        negative ? -static_cast<std::int64_t>(digit) : static_cast<std::int64_t>(digit);
    if (__builtin_mul_overflow(exponent, 10, &exponent) ||
        __builtin_add_overflow(exponent, signed_digit, &exponent)) {
      return error_out_of_range();
    }
  }
  // A sign without digits is an error, as nothing else reads it. Without a sign the character is
  // simply not a superscript, and the next reader may try it.
  if (end == digits_start) {
    if (has_sign) return error_unrecognized(scan.line);
    return false;
  }
  scan.emit(token::SuperscriptExponent{exponent}, end);
  return true;
}

// Reads per mille signs first and then the longest sign of the table that fits. False leaves the
// scan untouched.
bool read_sign(LineScan& scan) {
  const std::size_t start = scan.position;
  const char32_t character = scan.at(start);
  if (character == U'‰' || character == U'‱') {
    scan.emit(token::PerMille{character == U'‰' ? 1000u : 10000u}, start + 1);
    return true;
  }
  const char32_t next = scan.at(start + 1);
  // ASCII characters jump to their first row. The others have no entry there and search the table
  // from the top.
  const Sign* first_row = kSigns + (character < kFirstRows.size() ? kFirstRows[character] : 0);
  const Sign* sign = std::ranges::find_if(first_row, std::end(kSigns), [&](const Sign& candidate) {
    const std::u32string_view text = candidate.text;
    // The first row that fits is taken, which is why longer signs must come first. For "<=" the
    // row "<<" fails on its second character and "<=" is met before "<".
    return text[0] == character && (text.size() == 1 || text[1] == next);
  });
  if (sign == std::end(kSigns)) return false;
  const std::size_t end = start + sign->text.size();
  if (const auto* word = std::get_if<std::string_view>(&sign->meaning)) {
    scan.emit(token::Word{std::string(*word)}, end);
    return true;
  }
  const Symbol symbol = std::get<Symbol>(sign->meaning);
  if (symbol == Symbol::OpenParen) {
    // Keeps the index that the parenthesis is about to get in `tokens`, so this must run before
    // emit adds it.
    scan.open_brackets.push_back(static_cast<std::uint32_t>(scan.tokens.size()));
  } else if (symbol == Symbol::CloseParen && !scan.open_brackets.empty()) {
    scan.open_brackets.pop_back();
  }
  scan.emit(symbol, end);
  return true;
}

}  // namespace calculator
