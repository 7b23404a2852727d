/*
 * Checks how a line of text is cut into highlighted pieces. Each case tokenizes a line, hands the
 * tokens to highlight_tokens and looks at the result through its JSON form. Fixed lines are
 * compared with a flattened summary of text and kind, while random lines must give back their own
 * text when the pieces are joined. The configuration has a clock fixed at the Unix epoch, so
 * outcomes don't depend on the present time.
 */
#include <random>

#include <gtest/gtest.h>

#include "engine/engine.h"
#include "lexer/tokenizer.h"
#include "text/json.h"

namespace calculator {
namespace {

CalculatorConfig english_config() {
  CalculatorConfig config;
  config.locale = parse_locale_tag("en-US");
  config.clock = std::make_shared<FixedClock>(absl::UnixEpoch(), TimeZone());
  config.currency_rates = {{"USD", 1}, {"XTS", 2}};
  return config;
}

HighlightList highlight(std::string_view line, const std::vector<Annotation>& annotations = {}) {
  // Built on the first call and shared by later ones. The result of tokenize is unwrapped without
  // a check, so pass only lines that are known to tokenize.
  static const CalculatorConfig kConfig = english_config();
  return highlight_tokens(line, tokenize(line, kConfig).value(), kConfig, annotations);
}

/// "3:decimalNumber| :whitespace": each text with its subtype, or its type where it has none.
std::string summary(const HighlightList& entries) {
  std::string text;
  for (const Json& entry : highlights_to_json(entries)) {
    if (!text.empty()) text += '|';
    text += entry["text"].get<std::string>() + ':';
    text += entry.value("subtype", entry["type"]);
  }
  return text;
}

TEST(Highlight, EveryPieceHasItsKind) {
  struct Row {
    std::string_view line, expected;
  };
  // Several rows come in pairs that pin down one rule. The minus joins the 5 after another
  // operator but subtracts after a number, "km/h" is one unit until spaces split it, and "std dev"
  // is one piece with a single space but two words with a double one.
  for (const Row& row : {
           Row{"3+4 ", "3:decimalNumber|+:additionOperator|4:decimalNumber| :whitespace"},
           Row{"2*-5", "2:decimalNumber|*:multiplicationOperator|-5:decimalNumber"},
           Row{"2-5", "2:decimalNumber|-:subtractionOperator|5:decimalNumber"},
           Row{"21th", "21th:ordinalNumber"},
           Row{"km/h", "km/h:unit"},
           Row{"km / h", "km:unit| :whitespace|/:divisionOperator| :whitespace|h:unit"},
           Row{"5/6/2024",
               "5:decimalNumber|/:divisionOperator|6:decimalNumber|"
               "/:divisionOperator|2024:decimalNumber"},
           Row{"5.6.2024", "5.6.2024:dateComponents"},
           Row{"10:30pm", "10:decimalNumber|::colon|30:decimalNumber|pm:dateWordPm"},
           Row{"\"ab\"", "\":wordComment|ab:wordComment|\":wordComment"},
           Row{"0x1F", "0x1F:hexadecimalNumber"},
           Row{"std dev", "std dev:statisticWordStandardDeviation"},
           Row{"std  dev", "std:wordComment|  :whitespace|dev:wordComment"},
           Row{"new york time", "new york:timezone| :whitespace|time:dateWordTime"},
           Row{"lap time", "lap:wordComment| :whitespace|time:wordComment"},
           Row{"nautical miles per day",
               "nautical miles:unit| :whitespace|per:divisionOperator| :whitespace|day:unit"},
           Row{"xts", "xts:unit"},
       }) {
    EXPECT_EQ(summary(highlight(row.line)), row.expected) << row.line;
  }
  // Compares the exact JSON text, so key order and the absence of spaces count too.
  EXPECT_EQ(highlights_to_json(highlight("2+")).dump(),
            R"([{"subtype":"decimalNumber","text":"2","type":"number"},)"
            R"({"subtype":"additionOperator","text":"+","type":"operator"}])");
}

TEST(Highlight, AnAnnotatedTokenBeginsNoLongerPieceButMayBelongToOne) {
  constexpr Annotation kNone;
  constexpr Annotation kNoted{"noted"};
  constexpr std::string_view kMiles = "nautical miles";
  // The note is on the word that opens the phrase, so "nautical" stands alone with the note as its
  // kind and "miles" is read as a unit by itself.
  EXPECT_EQ(summary(highlight(kMiles, {kNoted, kNone})), "nautical:noted| :whitespace|miles:unit");
  // Here the piece has begun before the noted word, so it still takes that word in and the note
  // doesn't show.
  EXPECT_EQ(summary(highlight(kMiles, {kNone, kNoted})), "nautical miles:unit");
  EXPECT_EQ(summary(highlight("-5", {kNone, kNoted})), "-5:decimalNumber");
}

TEST(Highlight, ThePiecesJoinUpToTheLine) {
  constexpr std::string_view kFragments[] = {
      " ",  "  ",  "-",     "/",      "5",     "1,234.5", "½",    "²",     "km",        "°C",
      "in", "per", "a.m.",  "\"x\"",  "10:30", "5/6/24",  "5. ",  "March", "new york",  "１２",
      "$",  "kr",  "time ", "\u200E", "x^2",   "(",       "max(", ")",     "euro cent", "\u00A0",
  };
  std::mt19937 random(1);  // NOLINT: the same lines each time
  const CalculatorConfig config = english_config();
  int read = 0;
  for (int i = 0; i < 5000; ++i) {
    std::string line;
    // Takes zero to seven fragments, so empty lines are tried as well.
    for (auto count = random() % 8; count > 0; --count) {
      line += kFragments[random() % std::size(kFragments)];
    }
    const Result<Tokens> tokens = tokenize(line, config);
    // Random fragments needn't make a line that tokenizes; those that don't say nothing about the
    // pieces.
    if (!tokens) continue;
    ++read;
    std::string joined;
    for (const Json& entry : highlights_to_json(highlight_tokens(line, *tokens, config, {}))) {
      joined += entry["text"];
    }
    ASSERT_EQ(joined, line);
  }
  // Without this lower limit the test could pass by skipping nearly every line.
  EXPECT_GT(read, 1000);
}

}  // namespace
}  // namespace calculator
