// The kinds of things that the host colours, by what stands in the line.
#pragma once

#include <algorithm>
#include <optional>
#include <span>
#include <string_view>

#include "lexer/token.h"
#include "parser/notes.h"
#include "text/words.h"

namespace calculator {

// The first string is the type and the second, where given, a subtype that narrows it. Constants
// are named here when more than one place uses them, so that equal things get equal styles.
inline constexpr Annotation kNumber{"number", "decimalNumber"};
inline constexpr Annotation kOrdinal{"number", "ordinalNumber"};
inline constexpr Annotation kUnit{"unit"};
// Zone abbreviations share this style with places, hence the type's name.
inline constexpr Annotation kPlace{"timezone"};
// Serves whole dates with dots, the less common signs inside dates and times, and words such as
// "today" or "noon".
inline constexpr Annotation kDateComponents{"dateComponents"};
// For datestamp tokens, weekdays and special days. Month names take a "dateWord" style instead.
inline constexpr Annotation kDate{"datestamp"};
// The fallback when nothing else is recognized. Commas, quotation marks and the text between them
// use it as well.
inline constexpr Annotation kPlainWord{"wordComment"};
inline constexpr Annotation kWhiteSpace{"whitespace"};
// Also given to a dash inside a date, just as a slash there gets the division style.
inline constexpr Annotation kSubtraction{"operator", "subtractionOperator"};
inline constexpr Annotation kDivision{"operator", "divisionOperator"};
inline constexpr Annotation kMultiplication{"operator", "multiplicationOperator"};
// Shared by the power sign and superscript exponents.
inline constexpr Annotation kPower{"operator", "powerOperator"};
// Per mille signs get this style too.
inline constexpr Annotation kPercentage{"percentageSymbol"};

/// By `Symbol`.
inline constexpr Annotation kSymbolStyles[] = {
    {"operator", "additionOperator"},           // Plus
    kSubtraction,                               // Minus
    kMultiplication,                            // Multiply
    kDivision,                                  // Slash
    kPower,                                     // Power
    {"operator"},                               // Exclamation
    kPercentage,                                // Percent
    {"other"},                                  // Question
    {"bracket", "openBracket"},                 // OpenParen
    {"bracket", "closeBracket"},                // CloseParen
    kPlainWord,                                 // Comma
    {"operator", "bitwiseAndOperator"},         // Ampersand
    {"operator", "bitwiseOrOperator"},          // Pipe
    {"operator", "bitwiseLeftShiftOperator"},   // ShiftLeft
    {"operator", "bitwiseRightShiftOperator"},  // ShiftRight
    {"operator", "lessThan"},                   // Less
    {"operator", "greaterThan"},                // Greater
    {"operator", "lessThanOrEqualTo"},          // LessEqual
    {"operator", "greaterThanOrEqualTo"},       // GreaterEqual
    {"operator", "equalTo"},                    // EqualEqual
    {"operator", "notEqualTo"},                 // NotEqual
    {"operator"},                               // Equals
    kUnit,                                      // Prime
    kUnit,                                      // DoublePrime
    kPlainWord,                                 // At
};
/// By `Radix`.
inline constexpr Annotation kRadixStyles[] = {
    {"number", "binaryNumber"},
    {"number", "octalNumber"},
    {"number", "hexadecimalNumber"},
};

// A row of either table below; `find_style` searches by `word` and returns `style`.
struct WordStyle {
  std::string_view word;
  Annotation style;
};
// Keys must be lower case, because `word_style` lowers the word before it looks here. Except for
// "am", "pm" and the words that separate names, a word arrives only after the search for names has
// failed, so a row for a word that is also a unit's name may have no effect.
inline constexpr WordStyle kWordStyles[] = {
    {"x", kMultiplication},
    {"in", kPlainWord},
    {"to", kPlainWord},
    {"as", kPlainWord},
    {"am", {"dateWord", "dateWordAm"}},
    {"pm", {"dateWord", "dateWordPm"}},
    {"per", kDivision},
    {"and", {"conjunctionWord", "conjunctionWordAnd"}},
    {"sum", {"statisticType", "statisticWordTotal"}},
    {"total", {"statisticType", "statisticWordTotal"}},
    {"count", {"statisticType", "statisticWordCount"}},
    {"gcd", {"statisticType", "statisticWordGCD"}},
    {"gcf", {"statisticType", "statisticWordGCD"}},
    {"lcm", {"statisticType", "statisticWordLCM"}},
    {"max", {"statisticType", "statisticWordGreater"}},
    {"greater", {"statisticType", "statisticWordGreater"}},
    {"larger", {"statisticType", "statisticWordGreater"}},
    {"lesser", {"statisticType", "statisticWordLesser"}},
    {"smaller", {"statisticType", "statisticWordLesser"}},
    {"now", kDateComponents},
    {"today", kDateComponents},
    {"midday", kDateComponents},
    {"noon", kDateComponents},
    {"next", kDateComponents},
    {"last", kDateComponents},
    {"tomorrow", kDateComponents},
    {"midnight", kDateComponents},
    {"yesterday", kDateComponents},
    {"time", {"dateWord", "dateWordTime"}},
    {"monthly", {"periodicity", "periodWordMonthly"}},
    {"timespan", {"timespanWord"}},
};
// `name_style` consults these before substances, places and units, so a phrase listed here wins
// over them. The keys are lower case and are compared with the text sliced from the line, spaces
// included.
inline constexpr WordStyle kPhraseStyles[] = {
    {"std dev", {"statisticType", "statisticWordStandardDeviation"}},
    {"standard deviation", {"statisticType", "statisticWordStandardDeviation"}},
    {"greatest common divisor", {"statisticType", "statisticWordGCD"}},
    {"greatest common factor", {"statisticType", "statisticWordGCD"}},
    {"lowest common multiple", {"statisticType", "statisticWordLCM"}},
};
// Derived from the table, so a longer phrase widens the search in `longest_name_at` by itself. The
// longest rows now have three words, such as "greatest common divisor".
inline constexpr std::size_t kMostPhraseWords = most_words(kPhraseStyles, &WordStyle::word);

// Compares exactly, so the caller must lower the word first. If a word had two rows, the first
// would win.
constexpr std::optional<Annotation> find_style(std::span<const WordStyle> styles,
                                               std::string_view word) {
  const auto row = std::ranges::find(styles, word, &WordStyle::word);
  // No row is an ordinary outcome: the callers then go on to their other lookups.
  if (row == styles.end()) return std::nullopt;
  return row->style;
}

}  // namespace calculator
