/*
 * Checks that a reading given up leaves no trace in position, notes or annotations, that words are
 * joined as written but compared in lower case, and that unmatched tokens are recorded once and
 * only on request.
 */
#include "parser/parser_context.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

Tokens words(std::initializer_list<const char*> texts) {
  Tokens tokens;
  for (const char* text : texts) tokens.push_back({token::Word{text}, 0, 0, false});
  return tokens;
}

TEST(ParserContext, RestoreForgetsWhatCameAfterTheCheckpoint) {
  const CalculatorConfig config;
  const Tokens tokens = words({"a", "b", "c", "d", "e", "f"});
  ParserContext context(tokens, config);
  context.position = 3;
  context.edit_notes().dms_total = 1;
  {
    const Attempt given_up(context);
    context.position = 5;
    context.operation_count = 7;
    // The attempt's checkpoint shares the notes, so this write has to clone them for the 1 to
    // survive.
    context.edit_notes().dms_total = 2;
    // The tokens lie on both sides of position 3: only the annotation of token 2 may stay, behind
    // two blank entries.
    for (const std::uint32_t token : {2, 3, 5}) context.annotate_token(token, "unit");
  }
  EXPECT_EQ(context.position, 3U);
  EXPECT_EQ(context.operation_count, 0U);
  EXPECT_EQ(context.notes().dms_total, Decimal(1));
  ASSERT_EQ(context.annotations().size(), 3U);
  EXPECT_EQ(context.annotations()[2].type, "unit");
}

TEST(ParserContext, WordsAreJoinedAsWrittenAndComparedWithoutCase) {
  const CalculatorConfig config;
  Tokens tokens = words({"New", "York", "City"});
  tokens.push_back({token::Number{5}, 0, 0, false});
  ParserContext context(tokens, config);
  // Asks for more than there is: the number ends the run after three words.
  const WordRun ahead = context.words_ahead(6);
  ASSERT_EQ(ahead.count(), 3U);
  EXPECT_EQ(ahead.first(2), "New York");
  EXPECT_EQ(context.lower_words_ahead(2).first(2), "new york");
  EXPECT_TRUE(context.peek_words_are(1, {"york", "city"}));
  EXPECT_FALSE(context.peek_words_are(2, {"city", "hall"}));
}

TEST(ParserContext, UnmatchedTokensAreListedOnce) {
  const CalculatorConfig config;
  Tokens tokens = words({"here"});
  tokens.push_back({Symbol::Plus, 0, 0, false});
  ParserContext context(tokens, config);
  // Without a list to write to, the call does nothing.
  context.record_unmatched_token();
  EXPECT_FALSE(context.unmatched_tokens);
  context.unmatched_tokens.emplace();
  // The repeated 0 tries a duplicate, and token 1 is a plus sign, which is neither word nor
  // number.
  for (const std::uint32_t token : {0, 0, 1}) {
    context.position = token;
    context.record_unmatched_token();
  }
  EXPECT_EQ(*context.unmatched_tokens, std::vector<std::uint32_t>{0});
}

}  // namespace
}  // namespace calculator
