/*
 * Checks fold_place_name on two-letter foldings, an accent that is a separate character, and Greek
 * letters, which have no row and keep their accents.
 */
#include "text/fold.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

TEST(Fold, LowersAndDropsAccents) {
  const struct {
    std::string_view text;
    std::string_view folded;
  } kCases[] = {
      {"Côte d'Ivoire", "cote d'ivoire"},
      {"Straße", "strasse"},
      {"İzmir", "izmir"},
      {"Tromsø", "tromso"},
      {"e\u0301", "e"},
      {"Ηράκλειο", "ηράκλειο"},
  };
  for (const auto& [text, folded] : kCases) EXPECT_EQ(fold_place_name(text), folded);
}

}  // namespace
}  // namespace calculator
