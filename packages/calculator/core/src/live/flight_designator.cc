// Flights as people write them: "BA 117", "baw117", "flight LH 400".

#include <algorithm>

#include "live/live.h"
#include "locale/locale_profile.h"
#include "text/ascii.h"
#include "text/unicode.h"
#include "time/zone_abbreviation.h"
#include "units/catalog.h"
#include "units/money.h"

namespace calculator {
namespace {

// Recognises flight designators and returns them in capitals without spaces: "ba 117" becomes
// "BA117". The parser takes an optional "FLIGHT", the airline's code, the number and at most one
// letter from the front in turn, and returns nothing at the first part that doesn't fit. The
// prefix lifts the checks for known airlines and other meanings; without it the code must be in
// the table, and the accepted FlightText decides which further meanings rule a text out.
struct AirlineCode {
  std::string_view code;
};
// The entries must be sorted by code, digits before letters, because they are looked up by binary
// search.
constexpr AirlineCode kAirlineCodes[] = {
#include "tables/airline_codes.inc"
};

// "MAY 12" and "LOG100" are no flights, whatever airlines are called.
constexpr std::string_view kOtherBeginnings[] = {"JAN", "MAR", "MAY", "SEP", "NOV", "DEC",
                                                 "TAN", "CSC", "LOG", "ABS", "LN",  "PI"};

// Compared with the capital letters of a code once its digit is gone, so entries are in capitals,
// and single letters count: "X3" leaves "X".
constexpr std::string_view kCalculatorWords[] = {
    "LOG", "ABS", "SIN", "COS", "TAN", "SEC", "CSC", "COT", "EXP", "SUM", "AVG", "MIN", "MAX",
    "GCD", "GCF", "LCM", "MOD", "HEX", "BIN", "OCT", "NOW", "AND", "NOT", "PI",  "LN",  "AM",
    "PM",  "IS",  "IN",  "AS",  "AT",  "ON",  "TO",  "OF",  "OR",  "E",   "X"};

// Symbols of units that rather begin a flight: "PA 100" is no pressure.
constexpr std::string_view kRarerUnits[] = {"MA", "pa", "ah", "A", "w", "n", "mah"};

// Split the way the parser splits: "A320" gives the code "A3" and the number "20".
struct Product {
  std::string_view code;
  std::string_view number;
};
constexpr Product kProducts[] = {{"MP", "3"},  {"MP", "4"},  {"PS", "2"},  {"PS", "3"},
                                 {"PS", "4"},  {"PS", "5"},  {"A3", "18"}, {"A3", "19"},
                                 {"A3", "20"}, {"A3", "21"}, {"A3", "30"}, {"A3", "40"},
                                 {"A3", "50"}, {"A3", "80"}};

// The exception goes by exact spelling: "pa" is exempt, but "PA" is still looked up. Callers try
// both spellings.
bool is_unit(std::string_view text) {
  return std::ranges::find(kRarerUnits, text) == std::end(kRarerUnits) &&
         find_unit(text, MeasurementSystem::Metric);
}

/// Whether the text rather is a thing: "A320".
bool is_product(std::string_view code, std::string_view number) {
  return std::ranges::any_of(kProducts, [&](const Product& product) {
    return product.code == code && product.number == number;
  });
}

/// Whether the code can be a unit or a word: "AM12", "SIN30".
bool has_other_meaning(std::string_view code) {
  std::string_view letters = code;
  // A code from airline_code_size has at least one letter, so something is left for the second
  // look.
  if (is_ascii_digit(letters.front())) letters.remove_prefix(1);
  if (is_ascii_digit(letters.back())) letters.remove_suffix(1);
  const std::string lower = to_ascii_lower(letters);
  return std::ranges::find(kCalculatorWords, letters) != std::end(kCalculatorWords) ||
         is_unit(letters) || is_unit(lower) || currency_alias_lookup(letters) ||
         month_from_english_name(lower) || lookup_zone_abbreviation(letters);
}

/// Bytes of the airline's code that the text begins with: 2, 3, or 0 without one.
std::size_t airline_code_size(std::string_view text) {
  if (text.size() < 2) return 0;
  if (is_ascii_digit(text[0])) return is_ascii_letter(text[1]) ? 2 : 0;
  if (!is_ascii_letter(text[0])) return 0;
  // A digit in second place ends the code, whatever follows: "U28051" begins with "U2".
  if (is_ascii_digit(text[1])) return 2;
  if (!is_ascii_letter(text[1])) return 0;
  // Three letters are taken where there are three: "BAW117" gives 3, "BA117" gives 2.
  return text.size() > 2 && is_ascii_letter(text[2]) ? 3 : 2;
}

}  // namespace

std::optional<std::string> parse_flight_designator(std::string_view text, FlightText accepted) {
  constexpr std::string_view kPrefix = "FLIGHT";
  constexpr std::size_t kFewestBytes = 3;
  constexpr std::size_t kMostDigits = 4;

  // The views below all point into this string, so it has to live until the result is put
  // together.
  const std::string upper = to_ascii_upper(trim_white_space(text));
  std::string_view rest = upper;
  // White space must follow directly. "FLIGHTBA117" has no prefix and later fails, as no digit
  // follows "FLI".
  const bool has_prefix =
      rest.starts_with(kPrefix) && find_white_space(rest.substr(kPrefix.size())) == 0;
  if (has_prefix) rest = trim_leading_white_space(rest.substr(kPrefix.size()));
  if (rest.size() < kFewestBytes) return std::nullopt;
  if (!has_prefix) {
    if (accepted != FlightText::Any && find_white_space(rest) != rest.npos) return std::nullopt;
    // One letter and two digits, such as "A12", would otherwise read as the code "A1" with the
    // number 2.
    const bool is_grid_cell = rest.size() == kFewestBytes && is_ascii_letter(rest[0]) &&
                              is_ascii_digit(rest[1]) && is_ascii_digit(rest[2]);
    if (is_grid_cell || std::ranges::any_of(kOtherBeginnings, [&](std::string_view beginning) {
          return rest.starts_with(beginning);
        })) {
      return std::nullopt;
    }
  }

  const std::string_view code = rest.substr(0, airline_code_size(rest));
  if (code.empty()) return std::nullopt;
  if (!has_prefix && !std::ranges::binary_search(kAirlineCodes, code, {}, &AirlineCode::code)) {
    return std::nullopt;
  }

  rest = trim_leading_white_space(rest.substr(code.size()));
  // When only digits are left the search gives npos, which the minimum turns into the full length.
  // Leading zeros stay and count towards the four digits.
  const std::string_view number =
      rest.substr(0, std::min(rest.find_first_not_of("0123456789"), rest.size()));
  if (number.empty() || number.size() > kMostDigits) return std::nullopt;

  const std::string_view suffix = trim_leading_white_space(rest.substr(number.size()));
  // Sizes are in bytes, so a lone "é" is already too long.
  if (suffix.size() > 1 || (suffix.size() == 1 && !is_ascii_letter(suffix[0]))) return std::nullopt;
  if (!has_prefix) {
    // With FlightText::Any "A320" can still be flight 20 of "A3".
    if (accepted != FlightText::Any && is_product(code, number)) return std::nullopt;
    if (accepted == FlightText::Certain && has_other_meaning(code)) return std::nullopt;
  }
  return std::string(code).append(number).append(suffix);
}

}  // namespace calculator
