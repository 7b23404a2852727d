/*
 * Matches the first one or two words of a phrase against fixed lists and yields a unit together
 * with the number of words it took. Work days are tried first because they alone can take two
 * words; the plain units look at the first word only. Comparisons are exact, so the words must
 * already be in lower case.
 */
#include "parser/dates/counting_unit.h"

#include <algorithm>
#include <utility>

#include "units/catalog.h"
#include "units/unit_literal.h"

namespace calculator {

int count_workday_words(std::string_view word, std::string_view next) {
  constexpr std::string_view kWhole[] = {"workday",     "weekday",     "workdays",
                                         "weekdays",    "workingday",  "businessday",
                                         "workingdays", "businessdays"};
  // The one-word forms return before `next` is looked at, so "workdays" counts 1 whatever follows
  // it.
  if (std::ranges::find(kWhole, word) != std::end(kWhole)) return 1;
  if (next != "day" && next != "days") return 0;
  return word == "work" || word == "week" || word == "working" || word == "business" ? 2 : 0;
}

std::optional<CountingUnit> counting_unit(std::span<const std::string_view> words) {
  if (words.empty()) return std::nullopt;
  const int workday_words = count_workday_words(words[0], words.size() > 1 ? words[1] : "");
  if (workday_words > 0) return CountingUnit{"weekdays"_unit, workday_words};
  // Plurals only: "month" falls through to nullopt.
  constexpr std::pair<std::string_view, UnitRow> kUnits[] = {{"days", "days"_unit},
                                                             {"weeks", "weeks"_unit},
                                                             {"years", "years"_unit},
                                                             {"hours", "hours"_unit},
                                                             {"months", "months"_unit}};
  for (const auto& [word, unit] : kUnits) {
    if (words[0] == word) return CountingUnit{unit, 1};
  }
  return std::nullopt;
}

}  // namespace calculator
