/*
 * Checks the tokenizer from a line to its tokens. Each row pairs a line with a short text of what
 * it should give; tokens_text runs the tokenizer and writes that text, and expect_tokens compares
 * the two and then checks where the last token ends. Errors are compared by their message in the
 * same way. The tests build a configuration for a locale with config_for and change single fields
 * of it, so neighbouring rows show what a setting or a locale alters.
 */
#include "lexer/tokenizer.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "text/unicode.h"

namespace calculator {
namespace {

/// The payload in short: 5 is a number, 'km' a word, <USD> a currency.
std::string payload_text(const Token& token) {
  // Indexed by the value of the Symbol, so the order must be that of the enum. A symbol inserted
  // there needs its text at the same place here, or the later ones are shown wrongly.
  constexpr std::string_view kSymbols[] = {
      "+",  "-",  "*", "/", "^",  "!",  "%",  "?",  "(", ")",    ",",      "&", "|",
      "<<", ">>", "<", ">", "<=", ">=", "==", "!=", "=", "feet", "inches", "@"};
  // visit_token unpacks boxed payloads, so the stock and colour cases take the plain types. A kind
  // without a case of its own falls to the last one and shows as "?".
  return visit_token(
      Overloaded{
          [&](Symbol symbol) { return std::string(kSymbols[static_cast<std::size_t>(symbol)]); },
          [](const token::Number& number) { return number.value.to_string(); },
          [](const token::Word& word) { return "'" + word.text + "'"; },
          [](const token::StringLiteral& literal) { return "\"" + literal.text + "\""; },
          [](const token::CurrencyCode& currency) { return "<" + currency.code + ">"; },
          [](const token::StockTicker& stock) {
            return (stock.search ? "search:" : "stock:") + stock.symbol;
          },
          [](const token::SuperscriptExponent& exponent) {
            return fmt::format("^{}", exponent.exponent);
          },
          [](const token::PerMille& per_mille) { return fmt::format("1/{}", per_mille.divisor); },
          [](const token::Datestamp& stamp) { return fmt::format("{}ms", stamp.milliseconds); },
          [](const token::ClockTime& time) {
            // Seconds, then the number of groups, then the flags: "1:30" is 5400s/2:clock, and
            // "1:30.5" is 90.5s/2:fraction.
            return fmt::format("{}s/{}{}{}", time.seconds.to_string(), time.groups,
                               time.has_fraction ? ":fraction" : "",
                               time.valid_clock ? ":clock" : "");
          },
          [](const token::NumericDate& date) {
            const NumericDateParts& parts = date.parts;
            // Keeps the parts in the order of the line with its own separator, so no order of day
            // and month is implied: "12/05/24" gives 12/5/24short.
            return fmt::format("{}{}{}{}{}{}", parts.first, parts.separator, parts.second,
                               parts.separator, parts.third, parts.two_digit_year ? "short" : "");
          },
          [](const token::Timecode& code) {
            return fmt::format("{}s+{}", code.seconds, code.frames);
          },
          [](const Color& color) {
            return fmt::format("color({} {} {} {})", color.red, color.green, color.blue,
                               color.alpha);
          },
          [](const auto&) { return std::string("?"); },
      },
      token);
}

/// The tokens with "~" before those that are glued to the one before, or the error's message.
std::string tokens_text(std::string_view line, const CalculatorConfig& config) {
  const Result<Tokens> tokens = tokenize(line, config);
  if (!tokens) return tokens.error().message();
  std::string text;
  for (const Token& token : *tokens) {
    if (!text.empty()) text += ' ';
    // "2**3" gives "2 ~^ ~3", while "2 ** 3" would have no "~", so a row also pins the white space
    // between tokens.
    text += (token.glued ? "~" : "") + payload_text(token);
  }
  return text;
}

CalculatorConfig config_for(std::string_view locale) {
  CalculatorConfig config;
  config.locale = parse_locale_tag(locale);
  // A clock fixed at the start of 1970 keeps the rows from depending on the day they run.
  config.clock = std::make_shared<FixedClock>(absl::UnixEpoch(), TimeZone());
  return config;
}

// `expected` holds either the tokens or the message of the error.
struct Row {
  std::string_view line;
  std::string_view expected;
};
// Taking the array by reference lets the compiler count the rows, so a test can pass them as a
// plain braced list.
template <std::size_t count>
void expect_tokens(const CalculatorConfig& config, const Row (&rows)[count]) {
  for (const Row& row : rows) {
    EXPECT_EQ(tokens_text(row.line, config), row.expected) << row.line;
    const Result<Tokens> tokens = tokenize(row.line, config);
    // A failed line has no tokens whose end could be checked; its message was compared above.
    if (!tokens) continue;
    // Ends count characters of the line, not bytes and not the text of the token. "7 a.m." must
    // end at 6 although its word is "am", and "2½" at 2 although the sign takes two bytes.
    EXPECT_EQ(tokens->back().end, count_characters(row.line)) << row.line;
  }
}

// A quote that touches a number means inches, while one after a space opens a string. "3.2½" stays
// two numbers because 3.2 is not whole. The long exponent does not fit into 64 bits and is out of
// range. "#fff" fails because this configuration does not ask for colours, and a line of blanks
// gives the same error as an empty one.
TEST(Tokenizer, SignsQuotesAndFractions) {
  expect_tokens(config_for("en-US"),
                {
                    {"2**3", "2 ~^ ~3"},
                    {"a&&b", "'a' ~'and' ~'b'"},
                    {"1<=2", "1 ~<= ~2"},
                    {"5\"", "5 ~inches"},
                    {"5''", "5 ~inches"},
                    {"5 \"x y\"", "5 \"x y\""},
                    {"5“x”", "Unrecognized expression near '5“x”'"},
                    {"\"x", "Unrecognized expression near 'unterminated string'"},
                    {"2½", "2.5"},
                    {"2 ½", "2.5"},
                    {"3.2½", "3.2 ~0.5"},
                    {"10⁻³", "10 ~^-3"},
                    {"10⁻", "Unrecognized expression near '10⁻'"},
                    {"2⁹⁹⁹⁹⁹⁹⁹⁹⁹⁹⁹⁹⁹⁹⁹⁹⁹⁹⁹⁹", "The result is out of range"},
                    {"１２＋３", "12 ~+ ~3"},
                    {"20℃", "20 ~'°C'"},
                    {"5‱", "5 ~1/10000"},
                    {"1 : 2", "Unrecognized expression near '1 : 2'"},
                    {"#fff", "Unrecognized expression near '#fff'"},
                    {" \u200E", "The provided expression was empty"},
                    {"", "The provided expression was empty"},
                });
}

// The function around a comma decides what it means. In round and standard deviation it separates
// arguments, while in sin "1,5" is the number 1.5, even in an English locale. The inner
// parentheses of "max((1,5),2)" belong to no function, so their comma is decimal, and the outer
// one still separates.
TEST(Tokenizer, ACommaSeparatesTheArgumentsOfSomeFunctions) {
  expect_tokens(config_for("en-US"),
                {
                    {"round(1,5)", "'round' ~( ~1 ~, ~5 ~)"},
                    {"standard deviation(1,5)", "'standard' 'deviation' ~( ~1 ~, ~5 ~)"},
                    {"max((1,5),2)", "'max' ~( ~( ~1.5 ~) ~, ~2 ~)"},
                    {"sin(1,5)", "'sin' ~( ~1.5 ~)"},
                });
}

// The place of a digit in this string is its value, so "١٢" stands at places 1 and 2 and becomes
// 12.
TEST(Tokenizer, NativeDigitsAreDigits) {
  CalculatorConfig config = config_for("ar-EG");
  config.locale.presentation_override.emplace().digits = "٠١٢٣٤٥٦٧٨٩";
  expect_tokens(config, {{"١٢+3", "12 ~+ ~3"}});
}

// Some words end before a digit and some keep it: "sin30" splits, but "log10" and "atan2" are
// whole. "5m2" keeps the unit "m2", yet "5m2.5" splits so that 2.5 remains a number. "m^2" becomes
// one word with a superscript, whereas "x^2" stays a power. In the same way "N·m" is one unit and
// "a·b" a product. The stop in "5. March" goes because a number comes before it and a month after
// it.
TEST(Tokenizer, WhereAWordEnds) {
  expect_tokens(config_for("en-US"), {
                                         {"sin30", "'sin' ~30"},
                                         {"sec30", "'sec30'"},
                                         {"log10", "'log10'"},
                                         {"atan2", "'atan2'"},
                                         {"x²", "'x²'"},
                                         {"usd100", "<USD> ~100"},
                                         {"doge10", "<DOGE> ~10"},
                                         {"abc100", "'abc100'"},
                                         {"5m2", "5 ~'m2'"},
                                         {"5m2.5", "5 ~'m' ~2.5"},
                                         {"5m3s", "5 ~'m' ~3 ~'s'"},
                                         {"10kUSD", "10 ~'k' ~'USD'"},
                                         {"5kkm", "5 ~'k' ~'km'"},
                                         {"5Mbit", "5 ~'Mbit'"},
                                         {"2e3m", "2 ~'e' ~3 ~'m'"},
                                         {"7 a.m.", "7 'am'"},
                                         {"7:30p.m", "27000s/2:clock ~'pm'"},
                                         {"Jan. 5", "'Jan.' 5"},
                                         {"St. Louis", "'St.' 'Louis'"},
                                         {"5. March", "5 'March'"},
                                         {"xyz. 5", "Unrecognized expression near 'xyz. 5'"},
                                         {"N·m", "'N⋅m'"},
                                         {"a·b", "'a' ~* ~'b'"},
                                         {"m^2", "'m²'"},
                                         {"m/s^2", "'m' ~/ ~'s²'"},
                                         {"x^2", "'x' ~^ ~2"},
                                         {"o'clock 5'", "'o'clock' 5 ~feet"},
                                         {"मार्च 5", "'मार्च' 5"},
                                         {"אדר א׳ 5", "'אדר' 'א׳' 5"},
                                         {"m️ 5", "'m' 5"},
                                     });
  CalculatorConfig german = config_for("de-DE");
  // Month names count from 0, so this is May. It is set by hand, so the row does not depend on the
  // names that the locale tag brings.
  german.locale.month_names[4] = "Mai";
  expect_tokens(german, {{"5. Mai", "5 'Mai'"}});
  CalculatorConfig portuguese = config_for("pt-BR");
  portuguese.locale.weekday_names[0] = "segunda-feira";
  // Has to follow the change of the name, so that the patterns are built with the new one.
  build_locale_patterns(portuguese.locale);
  // The weekday matches in either case and keeps the spelling of the line; 9:00 is 9 * 3600 =
  // 32400 seconds. One more letter, as in "segunda-feiras", breaks the match, and the hyphen
  // becomes a minus.
  expect_tokens(portuguese, {{"Segunda-feira 9:00", "'Segunda-feira' 32400s/2:clock"},
                             {"segunda-feiras", "'segunda' ~- ~'feiras'"}});
  CalculatorConfig azerbaijani = config_for("az-AZ");
  // Full stops inside a weekday name must not end the word or count as unknown characters.
  azerbaijani.locale.weekday_names[3] = "C.A.";
  build_locale_patterns(azerbaijani.locale);
  expect_tokens(azerbaijani, {{"C.A. 5", "'C.A.' 5"}});
}

// The same sign or word can mean different currencies, and the locale settles it: "kr" is DKK in
// the first list and SEK in the Swedish row. Case matters for it, as "KR" stays a word. Longer
// names may be in capitals, have two spaces between words or write an accent as a combining mark.
// "$aud" shows that a code after the sign overrides the sign.
TEST(Tokenizer, CurrenciesFollowTheLocale) {
  expect_tokens(config_for("en-US"), {
                                         {"$5", "<USD> ~5"},
                                         {"5 kr", "5 <DKK>"},
                                         {"5 KR", "5 'KR'"},
                                         {"5 krone", "5 'krone'"},
                                         {"US$5", "<USD> ~5"},
                                         {"$aud", "<AUD>"},
                                         {"¥abc", "<JPY> ~'abc'"},
                                         {"5 AUSTRALIAN  DOLLARS", "5 <AUD>"},
                                         {"5 do\u0301lar  canadiense", "5 <CAD>"},
                                         {"5 euro cents", "5 'euro' 'cents'"},
                                         {"5 euro cent", "5 <euro cents>"},
                                     });
  expect_tokens(config_for("sv-SE"), {{"5 kr", "5 <SEK>"}});
  expect_tokens(config_for("en-ZA"), {{"R 20", "<ZAR> 20"}});
  // Without a locale that uses the rand, "R" is an ordinary word.
  expect_tokens(config_for("de-DE"), {{"R 20", "'R' 20"}});
  expect_tokens(config_for("fr-SN"), {{"20 F CFA", "20 <XOF>"}});
  expect_tokens(config_for("fr-GQ"), {{"20 FCFA", "20 <XAF>"}});
  expect_tokens(config_for("zh-CN"), {{"¥100", "<CNY> ~100"}});
  // The "-u-cu-mxn" part of the tag names a currency and wins over that of the region.
  expect_tokens(config_for("en-US-u-cu-mxn"), {{"$5", "<MXN> ~5"}});

  CalculatorConfig canadian = config_for("en-CA");
  expect_tokens(canadian, {{"$5", "<CAD> ~5"}});
  // "$" follows the currency of the configuration before the region, so Canada with USD reads US
  // dollars.
  canadian.locale.currency_code = "USD";
  expect_tokens(canadian, {{"$5", "<USD> ~5"}});
}

// A timestamp needs padded digits and a real date: "2024-02-30T10" falls apart into numbers, words
// and minus signs, as "2024-3-5" does without its zeros. An offset is taken off, so
// 14:30:15.25+02:00 is 12:30:15.25 in UTC, and 24:00 is midnight of the next day. A fraction turns
// "1:30.5" into minutes and seconds, 60 + 30.5 = 90.5. "25:00" is a duration of 90000 seconds but
// no time of day, and four groups are a timecode with frames at the end.
TEST(Tokenizer, DatesAndTimesInDigits) {
  expect_tokens(config_for("en-GB"), {
                                         {"2024-03-05T14:30", "1709649000000ms"},
                                         {"2024-03-05T14:30:15.25+02:00", "1709641815250ms"},
                                         {"2024-03-05T24:00", "1709683200000ms"},
                                         {"2024-03-05t14", "2024-3-5 ~'t14'"},
                                         {"2024-02-30T10", "2024 ~- ~2 ~- ~30 ~'T' ~10"},
                                         {"2024-03-05", "2024-3-5"},
                                         {"2024-3-5", "2024 ~- ~3 ~- ~5"},
                                         {"5.3.24", "5.3.24short"},
                                         {"12/05/24", "12/5/24short"},
                                         {"12/10", "12 ~/ ~10"},
                                         {"1.2.3.4", "Unrecognized expression near 'number'"},
                                         {"1:30", "5400s/2:clock"},
                                         {"1:30.5", "90.5s/2:fraction"},
                                         {"1:02:03.25", "3723.25s/3:fraction"},
                                         {"25:00", "90000s/2"},
                                         {"01:02:03:04", "3723s+4"},
                                         {"9h30", "34200s/2:clock"},
                                         {"9h3", "9 ~'h' ~3"},
                                     });
  CalculatorConfig config = config_for("en-GB");
  // Turns off only the dates with a two-digit year, which then are divisions; "12/05/2024" is
  // still a date.
  config.slash_dates = false;
  expect_tokens(config, {{"12/05/24", "12 ~/ ~5 ~/ ~24"}, {"12/05/2024", "12/5/2024"}});
}

TEST(Tokenizer, StocksWhenThereIsSomeoneToAsk) {
  CalculatorConfig config = config_for("en-US");
  // Without stock lookup the "$" is a currency and the letters are a word.
  expect_tokens(config, {{"$AAPL", "<USD> ~'AAPL'"}});
  config.stock_lookup = true;
  // A symbol gives "stock:", while the keyword or an accented letter gives a name to search. "$ 5"
  // has no letter after the sign and stays dollars.
  expect_tokens(config, {
                            {"$AAPL", "stock:AAPL"},
                            {"stock apple in eur", "search:APPLE 'in' 'eur'"},
                            {"$nestlé", "search:NESTLÉ"},
                            {"$ 5", "<USD> 5"},
                        });

  // Bit 0 asks for the other reading at the first ambiguous place. "$apple inc" can be the symbol
  // APPLE followed by a word or the name APPLE INC, and the mask picks the name.
  AmbiguityChoices choices{.mask = 1};
  const Tokens tokens = tokenize("$apple inc", config, choices).value();
  EXPECT_EQ(payload_text(tokens.front()), "search:APPLE INC");
  // The counter shows how many places had two readings, so a caller can tell which further masks
  // are worth a try.
  EXPECT_EQ(choices.counter, 1u);
}

TEST(Tokenizer, ColorsWhenTheyAreWanted) {
  CalculatorConfig config = config_for("en-US");
  // Colours are tried before words and the "(" sign, so with this flag "rgb(100% 0% 0%)" is one
  // token instead of a word, parentheses and percentages.
  config.color_detection = true;
  // The fourth digit of "#ff00" is the alpha, here 0, while rgb without an alpha gives 1.
  expect_tokens(config, {{"#ff00", "color(1 1 0 0)"}, {"rgb(100% 0% 0%)", "color(1 0 0 1)"}});
}

}  // namespace
}  // namespace calculator
