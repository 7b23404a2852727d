/*
 * Checks that locales map to the engine's language names, also where script or region decides.
 */
#include "docminer/recognition/engine.h"

#include <gtest/gtest.h>

namespace docminer {
namespace {

TEST(Engine, HasNamesForLanguages) {
  // Serbian without a script counts as Cyrillic, hence plain "srp".
  constexpr std::pair<const char*, std::string_view> kRows[] = {
      {"en_US_POSIX", "eng"}, {"de_AT", "deu"}, {"zh_CN", "chi_sim"},       {"zh_TW", "chi_tra"},
      {"nb_NO", "nor"},       {"sr_RS", "srp"}, {"sr_Latn_RS", "srp_latn"},
  };
  for (const auto& [locale, language] : kRows) EXPECT_EQ(engine_language(locale), language);
}

}  // namespace
}  // namespace docminer
