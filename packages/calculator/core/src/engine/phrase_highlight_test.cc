/*
 * Checks the pieces made from weather and time phrases, with each list flattened into one string
 * so that order, type and white space are compared together.
 */
#include "engine/phrase_highlight.h"

#include <gtest/gtest.h>

#include "engine/engine.h"
#include "text/json.h"

namespace calculator {
namespace {

/// "type:text|type:text"
std::string join(const HighlightList& tokens) {
  std::string joined;
  for (const Json& token : highlights_to_json(tokens)) {
    if (!joined.empty()) joined += '|';
    joined += token["type"].get<std::string>() + ':' + token["text"].get<std::string>();
  }
  return joined;
}

TEST(PhraseHighlight, MarksThePlaceWhereItIsNamedLast) {
  // The first "Bath" is a weather word because the last one is the place. "At" is recognized
  // despite its capital, and the double space gives two pieces.
  EXPECT_EQ(join(weather_phrase_tokens("Bath  weather At Bath", "Bath")),
            "weatherFunction:Bath|whitespace: |whitespace: |weatherFunction:weather|whitespace: |"
            "wordComment:At|whitespace: |timezone:Bath");
  // The place isn't in the phrase, so no piece is marked as one.
  EXPECT_EQ(join(weather_phrase_tokens("rain tomorrow", "here")),
            "weatherFunction:rain|whitespace: |weatherFunction:tomorrow");
  EXPECT_EQ(join(time_at_place_tokens("time in Foo Bar ", "Foo Bar")),
            "dateWord:time|whitespace: |wordComment:in|whitespace: |dynamicPlace:Foo Bar|"
            "whitespace: ");
}

}  // namespace
}  // namespace calculator
